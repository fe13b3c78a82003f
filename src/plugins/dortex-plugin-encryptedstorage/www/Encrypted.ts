import callsTo from "../../common/callsTo";

type Callback<T = unknown> = ((value: T) => void) | null;
/** Gets one of the store's error codes. */
type Failure = Callback<number>;
type Expectations = Parameters<typeof container.checkArguments>[1];

const call = callsTo("EncryptedStorage");

/**
 * A named store of texts that the native side keeps encrypted, shaped like web storage. It can be used while the
 * logon's data vault is unlocked, and is deleted with it.
 */
export default class EncryptedStorage {
  readonly ERROR_UNKNOWN = 0;
  readonly ERROR_INVALID_PARAMETER = 1;
  readonly ERROR_BAD_PASSWORD = 2;
  readonly ERROR_DATAVAULT_LOCKED = 4;
  readonly ERROR_DB_ERROR = 5;
  readonly ERROR_DATAVAULT_ACCESS_ERROR = 6;
  readonly #storeName: string;
  readonly #password: string | null;

  constructor(storeName?: string | null, password?: string | null) {
    this.#storeName = storeName || "";
    this.#password = password || null;
  }

  length(success?: Callback<number>, error?: Failure): void {
    if (this.#accepts("length", {}, success, error)) call(success, error, "length", [this.#storeName, this.#password]);
  }

  /** Success gets null for an index out of range. */
  key(index: number, success?: Callback<string | null>, error?: Failure): void {
    if (!this.#accepts("key", { index: [index, "number?"] }, success, error)) return;
    call(createCallbackHandler(success), error, "key", [this.#storeName, index ?? null, this.#password]);
  }

  /** Success gets null when no item has the key. */
  getItem(key: string, success?: Callback<string | null>, error?: Failure): void {
    if (!this.#accepts("getItem", { key: [key, "string?"] }, success, error)) return;
    call(createCallbackHandler(success), error, "getItem", [this.#storeName, key ?? null, this.#password]);
  }

  setItem(key: string, value?: string | null, success?: Callback, error?: Failure): void {
    if (!this.#accepts("setItem", { key: [key, "string?"], value: [value, "string?"] }, success, error)) return;
    call(success, error, "setItem", [this.#storeName, key ?? null, value ?? null, this.#password]);
  }

  removeItem(key: string, success?: Callback, error?: Failure): void {
    if (!this.#accepts("removeItem", { key: [key, "string?"] }, success, error)) return;
    call(success, error, "removeItem", [this.#storeName, key ?? null, this.#password]);
  }

  clear(success?: Callback, error?: Failure): void {
    if (this.#accepts("clear", {}, success, error)) call(success, error, "clear", [this.#storeName, this.#password]);
  }

  /** Has the effect of `clear`: the store stays usable. */
  deleteStore(success?: Callback, error?: Failure): void {
    if (this.#accepts("deleteStore", {}, success, error))
      call(success, error, "deleteStore", [this.#storeName, this.#password]);
  }

  /** Writes the encrypted file beside the plain one, with ".encr" appended, and answers with its path. */
  encryptFile(path: string, encryptionKey: string, success?: Callback<string>, error?: Failure): void {
    this.#onFile("encryptFile", path, encryptionKey, success, error);
  }

  /** Writes the plain file beside the encrypted one and answers with its path. */
  decryptFile(path: string, encryptionKey: string, success?: Callback<string>, error?: Failure): void {
    this.#onFile("decryptFile", path, encryptionKey, success, error);
  }

  #onFile(
    action: "encryptFile" | "decryptFile",
    path: string,
    key: string,
    success?: Callback<string>,
    error?: Failure,
  ): void {
    if (!this.#accepts(action, { path: [path, "string?"], encryptionKey: [key, "string?"] }, success, error)) return;
    call(success, error, action, [path, key]);
  }

  /** Tells the error callback of a wrong argument; throws where there is none to tell. */
  #accepts(action: string, expectations: Expectations, success: unknown, error?: Failure): boolean {
    try {
      container.checkArguments(`EncryptedStorage.${action}`, {
        ...expectations,
        successCallback: [success, "function?"],
        errorCallback: [error, "function?"],
      });
      return true;
    } catch (failure) {
      if (typeof error !== "function") throw failure;
      error(this.ERROR_INVALID_PARAMETER);
      return false;
    }
  }
}

/** Some bridges turn a bare null into an empty text, so the native side may wrap its answer as `{ result }`. */
function createCallbackHandler(
  success?: Callback<string | null>,
): (answer: string | null | { result: string | null }) => void {
  return (answer) => {
    const isWrapped = answer && typeof answer === "object" && Object.hasOwn(answer, "result");
    success?.(isWrapped ? answer.result : (answer as string | null));
  };
}

declare global {
  interface Vek {
    EncryptedStorage: typeof EncryptedStorage;
  }
}

vek.EncryptedStorage = EncryptedStorage;
