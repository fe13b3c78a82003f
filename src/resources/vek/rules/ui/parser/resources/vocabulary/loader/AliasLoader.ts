/*
 * Finds the order of aliases by trying them. A failed validation lists unknown tokens; those that
 * are still pending are created first, recursively, and then the alias is validated again. Storing
 * an alias adds it to the store and to the vocabulary's view and takes it out of `pending`, which
 * is how the loader sees progress. An alias that stays invalid ends the load with an exception,
 * and those stored before it stay in the store.
 */
import zelkException from "../../../infrastructure/errorHandling/zelkException";
import responseCollector from "../../../infrastructure/messageHandling/lib/responseCollector";
import plainObjects from "../../../infrastructure/util/plainObjects";
import constants from "../lib/constants";
import runtimeServicesUtils from "../lib/runtimeServicesUtils";
import vocabularyUtils, { type AliasResult } from "../lib/utils";
import vocaObjects from "../lib/vocaObjects";
import type { Alias } from "./content";
import Load from "./Load";

const utils = new vocabularyUtils.lib.utilsLib();
const views = new runtimeServicesUtils.lib.runtimeServicesUtilsLib();

/** Validates and stores aliases, each after those that it names. */
class AliasLoader {
  /** Those not stored yet. Of two with one name the later counts. */
  private readonly pending: Map<string, Alias>;

  constructor(
    private readonly load: Load,
    aliases: Alias[],
  ) {
    // This writes into the given aliases and must come first, as the type picks the validator and
    // the form in which the content is stored.
    for (const alias of aliases) utils.autoCompleteAliasType(alias);
    this.pending = new Map(aliases.map((alias) => [alias.name, alias]));
  }

  loadAll(): void {
    views.loadAllAliases(this.load.vocabulary, this.load.store.allAliases, this.load.provider);
    // The recursion may store aliases that this loop has not reached. They leave the map, and a
    // map's iteration skips deleted entries, so none is created twice.
    for (const alias of this.pending.values()) this.create(alias, []);
  }

  /** `waiting` are the aliases that cannot be finished before this one. */
  private create(alias: Alias, waiting: string[]): void {
    const { name, content, type } = alias;
    const chain = [...waiting, name];
    const validation = [
      utils.getValidatorInstance(type),
      content,
      this.load.vocabulary.name,
      type,
      this.load.provider,
    ] as const;
    let { result, messages } = onHold(() => utils.validateAliasContent(...validation));
    let cycle: string | null = null;

    if (!utils.isAliasContentValid(result, type)) {
      const pendingBefore = this.pending.size;
      for (const token of Object.keys(result?.unknownTokens ?? {})) {
        const named = this.pending.get(token);
        // If `a` names `b`, `b` is created with the chain `a`, `b`, and `pending` shrinks from 2
        // to 1, so `a` gets its second try. If `b` also names `a`, that token is in the chain: `b`
        // fails with the cycle `a` instead of recursing forever.
        if (chain.includes(token)) cycle = token;
        else if (named) this.create(named, chain);
      }
      // If nothing was stored in between, a second try would meet the same unknown tokens, so the
      // first result stands.
      if (cycle === null && this.pending.size < pendingBefore) {
        ({ result, messages } = onHold(() => utils.reValidateAliasContent(...validation)));
      }
    }
    if (!result || !utils.isAliasContentValid(result, type)) {
      const details = utils.collectErrorMessages(type, result, messages);
      const text = utils.addErrorMessages("error_vocabulary_invalid_alias_content", details, name, cycle);
      throw new zelkException.lib.ZelkException(text, false);
    }
    this.store(alias, result);
  }

  private store(
    { name, content, type, description, externalMetadata, renderingData }: Alias,
    result: AliasResult,
  ): void {
    const { vocabulary } = this.load;
    const text = type === constants.lib.ALIAS_CONTENT_DECISION_TABLE ? JSON.stringify(content) : (content as string);
    const record = new vocaObjects.lib.AliasInfo(
      vocabulary.id,
      vocabulary.name,
      Load.newId(),
      name,
      text,
      result.businessDataType ?? null,
      result.isCollection === true,
      vocabulary.scope,
      vocabulary.isPrivate,
      type,
      description || null,
      JSON.stringify(externalMetadata),
      JSON.stringify(renderingData),
      vocabulary.isValueListConverted,
    );
    this.load.append("allAliases", record);
    vocabulary.aliases ??= {};
    plainObjects.set(vocabulary.aliases, name, record);
    this.pending.delete(name);
  }
}

/** A first try may fail for an alias that is yet to come, so its messages are kept from the user. */
function onHold(validate: () => AliasResult | null) {
  const collector = responseCollector.lib.ResponseCollector.getInstance();
  collector.hold();
  try {
    // The messages are read while the hold is still on, since `finally` runs after this
    // expression. It also lifts the hold if the validation throws.
    return { result: validate(), messages: collector.getStandByMessagesList() };
  } finally {
    collector.unHold();
  }
}

export default AliasLoader;
