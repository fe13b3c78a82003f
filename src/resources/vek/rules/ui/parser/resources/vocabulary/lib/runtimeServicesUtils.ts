import fields from "../records/fields";
import type { VocabularyContext } from "../service/context";
import visibility from "../service/visibility";
import constants from "./constants";
import type { AliasInfo, VocaInfo } from "./vocaObjects";

const { BusinessDataType } = constants.lib;
const QUOTED_TYPES: string[] = [
  BusinessDataType.String,
  BusinessDataType.Date,
  BusinessDataType.Timestamp,
  BusinessDataType.Time,
];

type Fields = typeof fields;

// biome-ignore lint/correctness/noUnusedVariables: it adds members to the class
interface runtimeServicesUtilsLib extends Fields {}

// biome-ignore lint/suspicious/noUnsafeDeclarationMerging: the functions for fields are added below
class runtimeServicesUtilsLib {
  /** Builds a vocabulary's view of aliases anew. Its private ones give way to changes that are not stored yet. */
  loadAllAliases(
    vocabulary: VocaInfo,
    aliases: AliasInfo[] | null | undefined,
    source: Pick<VocabularyContext, "getTransientVocabulary">,
  ): void {
    const isChanged = (alias: AliasInfo) =>
      alias.vocaId === vocabulary.id && alias.isPrivate && source.getTransientVocabulary()?.isChangedAlias(alias.name);
    const seen = aliases?.filter((alias) => visibility.shared(vocabulary, alias) && !isChanged(alias));
    vocabulary.aliases = visibility.ownFirst(vocabulary, seen ?? []);
  }

  quotesAccoringToType<Value>(value: Value, type: string): Value | string {
    return QUOTED_TYPES.includes(type) ? `'${value}'` : value;
  }

  makeGlobalObjectRTName(packageName: string, name: string): string {
    return `${packageName}::${name}`;
  }
}

Object.assign(runtimeServicesUtilsLib.prototype, fields);

export default { lib: { runtimeServicesUtilsLib } };
