// The members by which a parser's rules, predicates, follow sets and decisions are reached from outside. All are views
// of the linked rules: the engine itself needs none of them.
import choose from "./choose";
import defineLazily from "./defineLazily";
import type { Rule, RuleRun } from "./linkRules";
import type { Element } from "./production";
import type RuleParser from "./RuleParser";

type Parser = RuleParser & Record<string, unknown>;
type ParserClass = { prototype: object };

/** The numbers of the alternatives that are tried, in the order of their decisions. */
const PREDICATES = `
  1-9 15 17 44-48 56 59 60 62 66 71-92 96-101 104-109 144 145 159 169 174 185-187 195 197 203 204 217-219 221-223 229
  230 234 236 242 289-293 301 357-359 361 367 402-405 410-419 421 422 424 426 429-431 433 435`;

/** Decision 123 lies within a predicate too, where it has a number of its own. */
const COPIES = new Map([[123, 315]]);

/**
 * A follow set's name ends with the number of its element. The names of these are published, so they keep their
 * numbers: for each rule, those of its elements in order.
 */
const POSITIONS: Record<string, (number | null)[]> = {
  dummyRule: [176],
  modelBooleanPure: [893],
  ruleCollectionClause: [3764, 3800, 3806, 3808],
  collectionResultAggregationOption: [null, 4169],
  ruleRootCollection: [null, null, null, null, 5290, null, 5308, 5379],
  groupByClause: [10315],
  groupByArray: [10521, 10527],
  singleStatementBooleanWhere: [12850, 12878, 12905, 12932, 12977, 13004, 13031, 13058, 13085, 13136],
  singleStatementBoolean: [13317, 13344, 13371, 13399, 13426, 13453, 13480, 13507, 13534, 13585],
};

/** Returns the numbers of the decisions that automata make, outer ones first. */
function addParserMembers(parserClass: ParserClass, rules: Map<string, Rule>): number[] {
  const choices: [Element, Rule][] = [];
  const positions = new Map<Element, number>();
  const addFollowSets = (element: Element, owner: string) => {
    const parts = [...elementsOf(element)].filter(({ kind }) => kind !== "choice");
    for (const [i, part] of parts.entries()) {
      if (!positions.has(part)) positions.set(part, POSITIONS[owner]?.[i] ?? positions.size);
      const name = `FOLLOW_${part.kind === "set" ? "set" : part.name}_in_${owner}${positions.get(part)}`;
      defineLazily(parserClass, name, () => part.follow());
    }
  };

  for (const rule of rules.values()) {
    addRule(parserClass, rule);
    addFollowSets(rule.body, rule.name);
    for (const element of elementsOf(rule.body)) if (element.decision) choices.push([element, rule]);
  }

  const numbers = numbersOf(PREDICATES);
  for (const [choice, rule] of choices.toSorted(([a], [b]) => numberOf(a) - numberOf(b))) {
    for (const alternative of choice.decision?.tried ?? []) {
      const name = `synpred${numbers.shift()}_Ulq`;
      const elements = choice.alternatives[alternative - 1];
      addPredicate(parserClass, name, elements, rule);
      for (const element of elements) addFollowSets(element, name);
    }
  }

  const automata = choices.filter(([{ decision }]) => decision?.isAutomaton);
  for (const [choice, rule] of automata) {
    for (const number of [numberOf(choice), COPIES.get(numberOf(choice)) ?? []].flat()) {
      addDecision(parserClass, number, choice, rule);
    }
  }
  return [...automata.map(([choice]) => numberOf(choice)), ...COPIES.values()];
}

function addRule({ prototype }: ParserClass, rule: Rule): void {
  const { name } = rule;
  Object.assign(prototype, {
    /** With its flag set, a rule takes the alternative that is stored for its decision. */
    [name](this: Parser) {
      const choice =
        this[`${name}_DFAcall`] && [...elementsOf(rule.body)].find(({ decision }) => decision?.isAutomaton);
      return this.run(rule, choice ? (this[`dfa${numberOf(choice as Element)}AltNumber`] as number) : 0);
    },
    [`${name}_DFAcall`]: false,
  });
  if (rule.predicts) view(prototype, `${name}CurrentDecisionNumber`, (parser) => parser.predicted.get(rule));
}

function addPredicate({ prototype }: ParserClass, name: string, elements: Element[], rule: Rule): void {
  Object.assign(prototype, {
    [name](this: Parser) {
      return this.trial(() => (this[`${name}_fragment`] as () => void)());
    },
    [`${name}_fragment`](this: Parser) {
      this.sequence(elements, trialOf(this, rule));
    },
  });
}

function addDecision(parserClass: ParserClass, number: number, choice: Element, rule: Rule): void {
  const { prototype } = parserClass;
  class Automaton {
    readonly decisionNumber = number;

    constructor(readonly recognizer: Parser) {}

    /** The alternative for the parser's next tokens; 0 when a trial finds none. */
    predict(): number {
      return Math.max(0, choose.predict(this.recognizer, choice, trialOf(this.recognizer, rule)));
    }

    getDescription(): string {
      return choose.describe(choice);
    }
  }
  const last = (parser: Parser) => parser.predictions[number];
  Object.assign(parserClass, { [`DFA${number}`]: Automaton });
  Object.assign(prototype, { [`failedPredictDFA${number}`]: false, [`dfa${number}AltNumber`]: 1 });
  defineLazily(prototype, `dfa${number}`, (parser) => new Automaton(parser as Parser));
  view(prototype, `dfa${number}InRule`, (parser) => last(parser)?.run.rule.name ?? null);
  view(prototype, `dfa${number}Mark`, (parser) => last(parser)?.run.mark ?? 0);
  view(prototype, `dfa${number}NumberOfAlt`, (parser) => last(parser)?.remaining ?? 0);
}

function view(prototype: object, name: string, read: (parser: Parser) => unknown): void {
  Object.defineProperty(prototype, name, {
    get() {
      return read(this);
    },
  });
}

const trialOf = (parser: RuleParser, rule: Rule): RuleRun => ({ ...parser.begin(rule, 0), isTrial: true });

const numberOf = (choice: Element) => choice.decision?.number ?? 0;

function* elementsOf(element: Element): Generator<Element> {
  yield element;
  for (const part of element.alternatives.flat()) yield* elementsOf(part);
}

function numbersOf(ranges: string): number[] {
  return Array.from(ranges.matchAll(/(\d+)(?:-(\d+))?/g)).flatMap(([, first, last = first]) =>
    Array.from({ length: Number(last) - Number(first) + 1 }, (_, i) => Number(first) + i),
  );
}

export default addParserMembers;
