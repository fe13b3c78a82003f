import type { ActionInfo, AliasInfo, OutputInfo } from "./vocaObjects";

/** Converts the keys of value lists in the records that the vocabulary service hands out. */
export interface VocaConversionUtils {
  convertOutput(connection: unknown, vocaName: string, output: OutputInfo, flags?: unknown): OutputInfo;
  convertAction(connection: unknown, vocaName: string, action: ActionInfo, flags?: unknown): ActionInfo;
  convertAlias(connection: unknown, service: object, vocaName: string, alias: AliasInfo, flags?: unknown): AliasInfo;
  isValueListConversionDefined(flags?: unknown): boolean;
}

/** On a device there is nothing to convert: records stay as they are. */
function getVocaConversionUtils(): VocaConversionUtils {
  return {
    convertOutput: (_connection, _vocaName, output) => output,
    convertAction: (_connection, _vocaName, action) => action,
    convertAlias: (_connection, _service, _vocaName, alias) => alias,
    isValueListConversionDefined: () => false,
  };
}

export default { lib: { getVocaConversionUtils } };
