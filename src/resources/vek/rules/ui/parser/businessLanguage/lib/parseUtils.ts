import argumentChecks from "../services/argumentChecks";
import classOf from "../services/classOf";
import dateLiterals from "../services/dateLiterals";
import errors from "../services/errors";
import expressionTypes from "../services/expressionTypes";
import reporters from "../services/reporters";
import rootObject from "../services/rootObject";
import tokenOutput from "../services/tokenOutput";
import valueLists from "../services/valueLists";
import words from "../services/words";

const texts = {
  isBlank: (text: string): boolean => !text.trim(),
  isEmptyString: (text: string): boolean => !text,
  endsWith: (text: string, suffix: string): boolean => text.endsWith(suffix),

  /** The text form of a list of model objects or names. */
  getStringArray: (list: unknown[]): string =>
    `[${list.map((item) => (item as { getString?(): string } | null)?.getString?.() ?? String(item)).join(", ")}]`,
};

/** What lexer, parser, model and suggestions share. The state of a parse lies in its model manager. */
const parseUtilsLib = classOf({
  ...argumentChecks,
  ...dateLiterals,
  ...errors,
  ...expressionTypes,
  ...reporters,
  ...rootObject,
  ...texts,
  ...tokenOutput,
  ...valueLists,
  ...words,
});

export default { lib: { parseUtilsLib } };
