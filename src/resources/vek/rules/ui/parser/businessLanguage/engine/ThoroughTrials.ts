import type ModelManager from "../services/ModelManager";
import type { Rule, RuleRun } from "./linkRules";
import type RuleParser from "./RuleParser";

interface Outcome {
  run: RuleRun;
  failed: boolean;
  /** The place of the next token. */
  end: number;
  /** What the rule has left for those behind it. */
  left: Pick<ModelManager, "allContext" | "lastValueListAttribute">;
}

/**
 * The trials of a wrong or unfinished text, in which every reading is followed. A rule that is tried again at one place
 * and in one situation would expect nothing new, and would multiply the time with each filter or bracket around it.
 */
export default class ThoroughTrials {
  private readonly outcomes = new Map<string, Outcome>();

  constructor(private readonly parser: RuleParser) {}

  /** Runs the rule by `start` the first time, and afterwards puts the parser where that run has left it. */
  once(rule: Rule, start: () => RuleRun): RuleRun {
    const { input, manager, state } = this.parser;
    const key = this.keyOf(rule);
    const known = this.outcomes.get(key);
    if (known) {
      state.failed = known.failed;
      input.seek(known.end);
      Object.assign(manager, known.left);
      return known.run;
    }
    const contexts = manager.contextQueue.length;
    const run = start();
    const { allContext, lastValueListAttribute, contextQueue } = manager;
    const outcome = { run, failed: state.failed, end: input.index(), left: { allContext, lastValueListAttribute } };
    if (contextQueue.length === contexts) this.outcomes.set(key, outcome);
    return run;
  }

  private keyOf(rule: Rule): string {
    const { input, manager, lastExpecting } = this.parser;
    const { contextQueue, isInsideWhere, disableAliases, allContext, lastValueListAttribute } = manager;
    const situation = [contextQueue.at(-1)?.index, isInsideWhere, disableAliases, allContext];
    return [
      rule.number,
      input.index(),
      lastExpecting.isNoting,
      ...situation,
      lastValueListAttribute?.attributeValueList,
    ].join();
  }
}
