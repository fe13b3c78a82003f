/*
 * Carries the store, the vocabulary, the provider and the connection through the steps of a load,
 * with common ways to make IDs, add records and give up.
 */
import zelkException from "../../../infrastructure/errorHandling/zelkException";
import responseCollector from "../../../infrastructure/messageHandling/lib/responseCollector";
import utilsBase from "../../../infrastructure/util/utilsBase";
import type { DataProvider } from "../lib/vocabularyDataProvider";
import type { Store, VocaInfo } from "../lib/vocaObjects";

type Lists = Required<Omit<Store, "allVocabularies">>;

const ids = new utilsBase.lib.utilsBaseLib();

/** What the steps of one load share. */
class Load {
  constructor(
    readonly store: Store,
    readonly vocabulary: VocaInfo,
    /** The provider that is being filled. */
    readonly provider: DataProvider,
    readonly connection: unknown,
  ) {}

  static newId(): string {
    return ids.createUUID();
  }

  append<Name extends keyof Lists>(name: Name, record: NonNullable<Lists[Name]>[number]): void {
    const lists = this.store as Record<Name, unknown[] | null>;
    // A list may still be null or missing; its first record creates it, so callers need no set-up.
    lists[name] ??= [];
    lists[name].push(record);
  }

  /** Tells the user and ends the load. */
  fail(key: string, params: unknown[]): never {
    const message = responseCollector.lib.ResponseCollector.getInstance().addMessage(key, params);
    // The exception carries the reported message as JSON. As the method never returns, callers can
    // write `?? load.fail(...)` and go on with a value that is not null.
    throw new zelkException.lib.ZelkException(JSON.stringify(message), false);
  }
}

export default Load;
