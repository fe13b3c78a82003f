import { decrypt, encrypt, keyFromSecret, WrongKey } from "../cipher";
import { files } from "../files";
import { ItemStore } from "../logon/ItemStore";
import { watchHands } from "../logon/lock";
import { beginWrite, dropWrites, finishWrites } from "../logon/unfinishedWrites";
import { exclusively, Vault } from "../logon/Vault";
import { Refusal, type Service } from "../Service";
import { sealedFiles } from "../sealedFiles";

const CODES = { unknown: 0, invalidParameter: 1, badPassword: 2, tooLarge: 3, locked: 4, noFile: 7, notWritten: 8 };
const LARGEST_VALUE = 16 * 1024 * 1024;
export const ENCRYPTED_ENDING = ".encr";

/** Without a value the item goes, and without a key all do. */
interface Change {
  name: string;
  password: string | null;
  key?: string;
  value?: string;
}

export const encryptedStorage: Service<"EncryptedStorage"> = {
  describe: (error) => (error instanceof WrongKey ? CODES.badPassword : CODES.unknown),
  actions: {
    length: (name, password) => read(name, password, async (store) => (await store.keys()).length),
    key: (name, index, password) =>
      read(name, password, async (store) => ({ result: (await store.keys())[index] ?? null })),
    getItem: (name, key, password) =>
      read(name, password, async (store) => ({ result: (await store.get(String(key))) ?? null })),
    async setItem(name, key, value, password) {
      if (String(value).length > LARGEST_VALUE) throw new Refusal(CODES.tooLarge);
      await write({ name, password, key: String(key), value: String(value) });
    },
    removeItem: (name, key, password) => write({ name, password, key: String(key) }),
    clear: (name, password) => write({ name, password }),
    deleteStore: (name, password) => write({ name, password }),
    encryptFile,
    async decryptFile(path, secret) {
      if (!path?.endsWith(ENCRYPTED_ENDING)) throw new Refusal(CODES.invalidParameter);
      return convert(path, path.slice(0, -ENCRYPTED_ENDING.length), secret, decrypt);
    },
  },
};

function read<Result>(name: string, password: string | null, ask: (store: ItemStore) => Result | Promise<Result>) {
  return withVault(async (vault) => {
    // A full storage may stop this, but not the reading.
    await Promise.allSettled([finishEarlier(vault)]);
    return ask(await ItemStore.open(vault, name, password));
  });
}

function write(change: Change): Promise<void> {
  const end = beginWrite("stores", change);
  return withVault((vault) =>
    change.value === undefined ? remove(vault, change) : finishEarlier(vault).then(() => apply(vault, change)),
  ).finally(end);
}

/** Makes room, so it does not wait for earlier changes that find none. */
async function remove(vault: Vault, change: Change): Promise<void> {
  await Promise.allSettled([finishEarlier(vault)]);
  await apply(vault, change);
  const { name, key } = change;
  await dropWrites<Change>("stores", (earlier) => earlier.name === name && (key ?? earlier.key) === earlier.key);
}

function withVault<Result>(work: (vault: Vault) => Promise<Result>): Promise<Result> {
  const hasChangedHands = watchHands();
  return exclusively(async () => {
    const vault = await Vault.current();
    if (!vault?.isOpen || hasChangedHands()) throw new Refusal(CODES.locked);
    return work(vault);
  });
}

function finishEarlier(vault: Vault): Promise<void> {
  return finishWrites<Change>("stores", (change) =>
    apply(vault, change).catch((error) => {
      // The app would have been told, but its page is gone.
      if (!(error instanceof WrongKey)) throw error;
    }),
  );
}

async function apply(vault: Vault, { name, password, key, value }: Change): Promise<void> {
  const store = await ItemStore.open(vault, name, password);
  if (key === undefined) await store.clear();
  else if (value === undefined) await store.remove(key);
  else await store.set([[key, value]]);
}

export function encryptFile(path: string, secret: string): Promise<string> {
  return convert(path, path + ENCRYPTED_ENDING, secret, encrypt);
}

async function convert(from: string, to: string, secret: string, cipher: typeof encrypt | typeof decrypt) {
  if (!from || !secret) throw new Refusal(CODES.invalidParameter);
  if (!(await files.exists(from))) throw new Refusal(CODES.noFile);
  const content = await files.read(from);
  const convertedBytes = async () => cipher(await keyFromSecret(secret), new Uint8Array(await content.arrayBuffer()));
  // The recorder's files are encrypted already.
  const converted = new Blob([sealedFiles.isSealed(content) ? content : await convertedBytes()]);
  await files.write(to, converted).catch(() => Promise.reject(new Refusal(CODES.notWritten)));
  return to;
}
