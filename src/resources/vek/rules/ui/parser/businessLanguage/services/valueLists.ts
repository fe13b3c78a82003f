// Literals that are values of the list of the attribute with which they are compared.
import constants from "../lib/constants";
import type { Parser } from "../lib/UlqParser";
import type { VocabularyService } from "../vocabulary/types";
import errors from "./errors";
import literals from "./literals";
import type ModelManager from "./ModelManager";
import type { TokenInfo } from "./tokenOutput";

const { conversionOutputEnum, tokenTypesEnum } = constants.lib;

export default {
  /** Marks the literal that begins at a character, at or behind a token. */
  updateValueListTokenType(
    { input: { tokens } }: Pick<Parser, "input">,
    firstToken: number,
    start: number,
    _text: string,
    manager: ModelManager,
  ): void {
    const attribute = manager.getValueListAttribute();
    const token = attribute && tokens.find((token) => token.index >= firstToken && token.start === start);
    if (!token) return;
    token.isFromValueList = true;
    token.valueListName = attribute.attributeValueList;
  },

  /** The text with keys in place of descriptions, or the other way round, as the flags of the parse ask. */
  convertValueList(
    service: VocabularyService | null,
    vocabulary: string,
    manager: ModelManager,
    tokens: TokenInfo[],
    text: string,
  ): string {
    const wantsKeys = manager.flags.conversionOutput === conversionOutputEnum.toKeys;
    let converted = "";
    let done = 0;
    for (const { token, tokenType, info, start, end } of tokens) {
      const list = tokenType === tokenTypesEnum.valueList && info?.key;
      if (!list || !service?.IsValueListDescriptionExist(vocabulary, list)) continue;
      const fail = (key: string, params: string[]): never => {
        Object.assign(manager.parseResult, { cursorPosition: start, convertedExpression: null });
        errors.handleError(key, params, manager);
        return errors.endParse();
      };
      const written = literals.unescape(token);
      let value: unknown;
      try {
        value = wantsKeys
          ? service.GetValueFromValueListDescription(vocabulary, list, written)
          : service.GetDescriptionFromValueListValue(vocabulary, list, written);
      } catch (error) {
        fail("techincal_error", [(error as Error).message]);
      }
      value ??= fail("error_in_expression_invalid_value_from_list_message", [written.replace(/^'|'$/g, ""), list]);
      converted += text.slice(done, start) + literals.quote(String(value));
      done = end + 1;
    }
    return converted + text.slice(done);
  },
};
