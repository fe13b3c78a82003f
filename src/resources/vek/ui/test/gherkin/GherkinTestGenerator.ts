import readFeature, { type Step } from "./readFeature";
import type StepDefinitions from "./StepDefinitions";
import type { StepFunction } from "./StepDefinitions";

export interface TestStep {
  text: string;
  isMatch: boolean;
  regex?: RegExp;
  parameters?: unknown[];
  /** A made-up step brings its function. That of a definition is looked up by its expression, for each scenario anew. */
  func?: StepFunction;
}

export interface TestScenario {
  name: string;
  wip: boolean;
  testSteps: TestStep[];
}

export interface FeatureTest {
  name: string;
  testScenarios: TestScenario[];
}

/** Matches the steps of a feature file with their definitions, and runs them. */
export default class GherkinTestGenerator {
  private running: StepDefinitions | undefined;
  private hasMissedStep = false;

  /**
   * @param featurePath The address or resource name of a file that ends in ".feature", or else its dotted name.
   * @param makeUp Gives a step that has no definition.
   */
  constructor(
    private readonly featurePath: string,
    private readonly Steps: new () => StepDefinitions,
    private readonly makeUp?: (step: Step) => TestStep,
  ) {}

  generate(): FeatureTest {
    const { featurePath } = this;
    const path = featurePath.endsWith(".feature") ? featurePath : vek.util.getResourceName(featurePath, ".feature");
    const { name, scenarios } = readFeature(vek.util.loadResource<string>(path, { dataType: "text" }), path);
    const expressions = new this.Steps()._aDefinitions.map(({ regex }) => regex);
    const testScenarios = scenarios.map(({ steps, ...scenario }) => ({
      ...scenario,
      testSteps: steps.map((step) => this.match(step, expressions)),
    }));
    return { name, testScenarios };
  }

  private match(step: Step, expressions: RegExp[]): TestStep {
    const { text, data } = step;
    // A global expression would remember where it has stopped.
    const groupsOf = (regex: RegExp) => new RegExp(regex).exec(text)?.slice(1);
    const [regex, rival] = expressions.filter(groupsOf);
    if (rival) throw new Error(`The step "${text}" matches both ${regex} and ${rival}`);
    if (!regex) return this.makeUp?.(step) ?? { text, isMatch: false };
    return {
      text,
      isMatch: true,
      regex,
      parameters: [...(groupsOf(regex) ?? []), ...(data === undefined ? [] : [data])],
    };
  }

  setUp(assert: Assert): void {
    this.running = Object.assign(new this.Steps(), { assert });
    this.hasMissedStep = false;
  }

  /** From a step without definition on, the scenario's steps are left out: they would fail for that reason only. */
  execute({ isMatch, func, regex, parameters = [] }: TestStep): unknown {
    if (!this.running) throw new Error("A step runs between setUp and tearDown");
    this.hasMissedStep ||= !isMatch;
    if (this.hasMissedStep) return undefined;
    const run =
      func ?? this.running._aDefinitions.find((definition) => String(definition.regex) === String(regex))?.func;
    return run?.apply(this.running, parameters as never[]);
  }

  tearDown(): void {
    this.running?.closeApplication();
    this.running = undefined;
  }
}
