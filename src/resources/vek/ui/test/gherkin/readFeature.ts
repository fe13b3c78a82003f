import gherkin from "vek/ui/thirdparty/gherkin";

export interface Step {
  /** "Given", "When" or "Then" in every language; "And" and "But" count as the step before them. Otherwise "*". */
  keyword: string;
  text: string;
  /** The table, as rows of cells, or the block of text below the step. */
  data?: string[][] | string;
}

export interface Feature {
  name: string;
  scenarios: { name: string; wip: boolean; steps: Step[] }[];
}

const KEYWORDS: Record<string, string> = { Context: "Given", Action: "When", Outcome: "Then" };

/** Each scenario begins with the backgrounds that hold for it; an outline gives one for each of its examples. */
export default function readFeature(text: string, path: string): Feature {
  let count = 0;
  const newId = () => String(count++);
  const parsed = new gherkin.Parser(new gherkin.AstBuilder(newId), new gherkin.GherkinClassicTokenMatcher()).parse(
    text,
  );
  if (!parsed.feature) throw new Error(`There is no feature in ${path}`);
  const all = gherkin.compile(parsed, path, newId);
  const scenarios = all.map((scenario) => {
    const namesakes = all.filter(({ name }) => name === scenario.name);
    return {
      name: namesakes.length > 1 ? `${scenario.name} #${namesakes.indexOf(scenario) + 1}` : scenario.name,
      wip: scenario.tags.some(({ name }) => name === "@wip"),
      steps: scenario.steps.map(({ type = "", text, argument }) => ({
        keyword: KEYWORDS[type] ?? "*",
        text,
        data:
          argument?.dataTable?.rows.map(({ cells }) => cells.map(({ value }) => value)) ?? argument?.docString?.content,
      })),
    };
  });
  return { name: parsed.feature.name, scenarios };
}
