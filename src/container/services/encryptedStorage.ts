import { fromBase64, toBase64 } from "../bytes";
import { decrypt, encrypt, keyFromPasscode, keyFromSecret, newDerivation, seal, unseal, WrongKey } from "../cipher";
import { files } from "../files";
import { exclusively, Vault } from "../logon/Vault";
import { Refusal, type Service } from "../Service";

const CODES = { unknown: 0, invalidParameter: 1, badPassword: 2, tooLarge: 3, locked: 4, noFile: 7, notWritten: 8 };
const LARGEST_VALUE = 16 * 1024 * 1024;
export const ENCRYPTED_ENDING = ".encr";

type Items = [key: string, value: string][];

/** A store is a section of the vault; with a password its items are encrypted once more. */
type Store = { items: Items } | { sealedItems: string; salt: string; iterations: number };

/** Making a key from a password is slow on purpose, so it is done once a page. */
const passwordKeys = new Map<string, Promise<CryptoKey>>();

export const encryptedStorage: Service<"EncryptedStorage"> = {
  describe: (error) => (error instanceof WrongKey ? CODES.badPassword : CODES.unknown),
  actions: {
    length: async (name, password) => (await access(name, password)).size,
    key: async (name, index, password) => ({ result: [...(await access(name, password)).keys()][index] ?? null }),
    getItem: async (name, key, password) => ({ result: (await access(name, password)).get(String(key)) ?? null }),
    async setItem(name, key, value, password) {
      if (String(value).length > LARGEST_VALUE) throw new Refusal(CODES.tooLarge);
      await access(name, password, (items) => items.set(String(key), String(value)));
    },
    async removeItem(name, key, password) {
      await access(name, password, (items) => items.delete(String(key)));
    },
    clear: empty,
    deleteStore: empty,
    encryptFile,
    async decryptFile(path, secret) {
      if (!path?.endsWith(ENCRYPTED_ENDING)) throw new Refusal(CODES.invalidParameter);
      return convert(path, path.slice(0, -ENCRYPTED_ENDING.length), secret, decrypt);
    },
  },
};

async function empty(name: string, password: string | null): Promise<void> {
  await access(name, password, (items) => items.clear());
}

/** Gives a store's items, after the change if there is one. */
function access(name: string, password: string | null, change?: (items: Map<string, string>) => unknown) {
  return exclusively(async () => {
    const vault = await Vault.current();
    if (!vault?.isOpen) throw new Refusal(CODES.locked);
    const section = `store:${name}`;
    const store = await vault.read<Store>(section);
    const items = new Map(store && (await unpack(store, password)));
    if (change) {
      change(items);
      await vault.write(section, await pack([...items], password, store));
    }
    return items;
  });
}

async function unpack(store: Store, password: string | null): Promise<Items> {
  if ("items" in store === Boolean(password)) throw new Refusal(CODES.badPassword);
  if ("items" in store) return store.items;
  return unseal(await keyOf(password as string, store.salt, store.iterations), fromBase64(store.sealedItems));
}

async function pack(items: Items, password: string | null, before?: Store): Promise<Store> {
  if (!password) return { items };
  const fresh = newDerivation();
  const { salt, iterations } = before && "salt" in before ? before : { ...fresh, salt: toBase64(fresh.salt) };
  return { salt, iterations, sealedItems: toBase64(await seal(await keyOf(password, salt, iterations), items)) };
}

function keyOf(password: string, salt: string, iterations: number): Promise<CryptoKey> {
  const id = `${salt} ${password}`;
  const key =
    passwordKeys.get(id) ?? keyFromPasscode(password, { ...newDerivation(), salt: fromBase64(salt), iterations });
  passwordKeys.set(id, key);
  return key;
}

export function encryptFile(path: string, secret: string): Promise<string> {
  return convert(path, path + ENCRYPTED_ENDING, secret, encrypt);
}

async function convert(from: string, to: string, secret: string, cipher: typeof encrypt | typeof decrypt) {
  if (!from || !secret) throw new Refusal(CODES.invalidParameter);
  if (!(await files.exists(from))) throw new Refusal(CODES.noFile);
  const content = new Uint8Array(await (await files.read(from)).arrayBuffer());
  const converted = new Blob([await cipher(await keyFromSecret(secret), content)]);
  await files.write(to, converted).catch(() => Promise.reject(new Refusal(CODES.notWritten)));
  return to;
}
