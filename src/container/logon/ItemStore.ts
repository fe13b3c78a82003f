import { fromBase64, newId, toBase64 } from "../bytes";
import { keyFromPasscode, newDerivation, seal, unseal, WrongKey } from "../cipher";
import type { Vault } from "./Vault";

type Items = [key: string, value: string][];

/** A section of the vault names the items, in their order, and where each lies: in a section of its own. */
type Contents = { ids: Items } | ({ sealedIds: string } & Derivation);

/** Earlier versions kept a store in one piece. */
type WholeContents = { items: Items } | ({ sealedItems: string } & Derivation);

interface Derivation {
  salt: string;
  iterations: number;
}

/** Encrypts all that is in a store once more. */
interface Protection extends Derivation {
  key: CryptoKey;
}

/** The start of an item's section. */
const ITEM = "item:";

/** Making a key from a password is slow on purpose, so it is done once a page. */
const passwordKeys = new Map<string, Promise<CryptoKey>>();

/** Texts by key, in a vault. A change writes no other item. */
export class ItemStore {
  private constructor(
    private readonly vault: Vault,
    private readonly section: string,
    private readonly ids: Map<string, string>,
    private readonly protection?: Protection,
    /** Of a store that is still in one piece. A tab of the earlier version can read it until something is written. */
    private whole?: Map<string, string>,
  ) {}

  /** Fails with a `WrongKey` if the store has another password, or none. */
  static async open(vault: Vault, name: string, password: string | null): Promise<ItemStore> {
    const section = `store:${name}`;
    const contents = await vault.read<Contents | WholeContents>(section);
    if (contents && "salt" in contents !== Boolean(password)) throw new WrongKey("The store has another password");
    const protection = password ? await protect(password, contents as Derivation | undefined) : undefined;
    const openStore = (ids?: Items, whole?: Items) =>
      new ItemStore(vault, section, new Map(ids), protection, whole && new Map(whole));
    if (!contents) return openStore();
    if ("ids" in contents) return openStore(contents.ids);
    if ("sealedIds" in contents) return openStore(await reveal(contents.sealedIds, protection));
    return openStore([], "items" in contents ? contents.items : await reveal(contents.sealedItems, protection));
  }

  /** In the order in which they came. */
  async keys(): Promise<string[]> {
    if (this.whole) return [...this.whole.keys()];
    const present = new Set(await this.vault.sectionsFrom(ITEM));
    return [...this.ids].filter(([, id]) => present.has(id)).map(([key]) => key);
  }

  async get(key: string): Promise<string | undefined> {
    if (this.whole) return this.whole.get(key);
    const id = this.ids.get(key);
    if (id === undefined) return;
    const value = await this.vault.read<string>(id);
    return value && (this.protection ? reveal<string>(value, this.protection) : value);
  }

  async set(given: Items): Promise<void> {
    const items = [...new Map([...(this.whole ?? []), ...given])];
    this.whole = undefined;
    const added = items.filter(([key]) => !this.ids.has(key));
    for (const [key] of added) this.ids.set(key, ITEM + newId());
    const values = items.map(
      async ([key, value]): Promise<[string, unknown]> => [this.ids.get(key) as string, await this.conceal(value)],
    );
    await this.vault.writeAll([...(await Promise.all(values)), ...(added.length ? [await this.contents()] : [])]);
  }

  async remove(...keys: string[]): Promise<void> {
    if (this.whole) await this.set([]);
    const removed = keys.flatMap((key) => this.ids.get(key) ?? []);
    if (!removed.length) return;
    for (const key of keys) this.ids.delete(key);
    await this.vault.writeAll([await this.contents()], removed).catch((error: Error) => {
      // Even the shorter list of names finds no room: the old one stays, and names some that are gone.
      if (error.name !== "QuotaExceededError") throw error;
      return this.vault.writeAll([], removed);
    });
  }

  /** With its last item a store loses its password. */
  clear(): Promise<void> {
    return this.vault.writeAll([], [this.section, ...this.ids.values()]);
  }

  private async contents(): Promise<[section: string, Contents]> {
    const ids = [...this.ids];
    if (!this.protection) return [this.section, { ids }];
    const { salt, iterations } = this.protection;
    return [this.section, { salt, iterations, sealedIds: (await this.conceal(ids)) as string }];
  }

  private async conceal(value: unknown): Promise<unknown> {
    return this.protection ? toBase64(await seal(this.protection.key, value)) : value;
  }
}

async function reveal<Value = Items>(sealed: string, protection?: Protection): Promise<Value> {
  return unseal<Value>((protection as Protection).key, fromBase64(sealed));
}

async function protect(password: string, before?: Derivation): Promise<Protection> {
  const fresh = newDerivation();
  const { salt, iterations } = before ?? { salt: toBase64(fresh.salt), iterations: fresh.iterations };
  const id = `${salt} ${password}`;
  const key = passwordKeys.get(id) ?? keyFromPasscode(password, { ...fresh, salt: fromBase64(salt), iterations });
  passwordKeys.set(id, key);
  return { salt, iterations, key: await key };
}
