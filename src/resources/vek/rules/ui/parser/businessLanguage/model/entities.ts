// What the objects of a model have in common.
import log from "vek.util.log";
import parseUtils from "../lib/parseUtils";
import utils from "../lib/utils";

export interface Entity {
  getType(): string | undefined;
  /** The text form, for logs. */
  getString(): string | undefined;
  getValueType?(): string | null;
}

const parseUtilsLib = new parseUtils.lib.parseUtilsLib();

export default {
  parseUtilsLib,
  utilsLib: new utils.lib(),

  /** A template whose parts print as their text forms; what is missing prints as "null". */
  print(pieces: TemplateStringsArray, ...parts: unknown[]): string {
    return pieces.reduce((text, piece, i) => {
      const part = parts[i - 1] as Partial<Entity> | null | undefined;
      const printed = Array.isArray(part) ? parseUtilsLib.getStringArray(part) : (part?.getString?.() ?? part ?? null);
      return `${text}${printed}${piece}`;
    });
  },

  /** Whether there is something to add to a list. After a syntax error there may be nothing. */
  isPushable<Value>(owner: Entity, value: Value): value is NonNullable<Value> {
    if (value == null) parseUtilsLib.handleWarning(`${owner.getType()}: No value to push`);
    return value != null;
  },

  /** Builds an object as far as it goes. */
  build(steps: () => void): void {
    try {
      steps();
    } catch (error) {
      log.error(`entityModel failure - \n${error}`);
    }
  },
};
