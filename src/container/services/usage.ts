import { haveSameOrigin } from "../addresses";
import type { Bytes } from "../bytes";
import { deviceKey, keyFromSecret, newSecret, seal, unseal, WrongKey } from "../cipher";
import { Table } from "../database";
import { device } from "../device";
import { challenges } from "../http/challenges";
import { Registration } from "../logon/Registration";
import { beginWrite, finishWrites } from "../logon/unfinishedWrites";
import { exclusively, Vault } from "../logon/Vault";
import { Refusal, type Service } from "../Service";
import { withLock } from "../withLock";

/** How long a record waits for others to be uploaded with. */
const UPLOAD_DELAY = 30_000;
/** A server that takes none must neither fill the device nor have ever more sent to it. The oldest go. */
const MOST_RECORDS = 2_000;

/** Each user of the device has a database of their own. Its owner is the id of their vault, which holds its key. */
const records = new Table<{ owner: string; sealed: Bytes }>("usage");
/** Holds a text under the database's key: the sign that the database exists, and the test of a key. */
const marks = new Table<Bytes>("app");
const MARK = "usageDatabase:";

const timers = new Map<string, { key: string; startedAt: number }>();
let database: { owner: string; endpoint: string; key: CryptoKey } | undefined;
let uploadTimer: number | undefined;

export const usage: Service<"Usage"> = {
  describe: (error) => (error instanceof WrongKey ? "wrong_key" : error.message),
  actions: {
    init: (endpoint, secret) =>
      inTurn(async (owner) => {
        if (database) throw new Refusal("already_initialized");
        if (!endpoint) throw new Refusal("invalid_parameter");
        const key = await checkedKey(owner, secret);
        await marks.put(MARK + owner, await seal(key, MARK));
        database = { owner, endpoint, key };
        const present = [owner, ...(await Vault.ids())];
        await removeDatabases((other) => !present.includes(other));
        await finishWrites<object>("usage", (entry) => keep(owner, entry));
        if ((await recordsOf(owner)).length) uploadLater(0);
      }),
    isInitialized: () => inTurn(async () => Boolean(database)),
    checkExistence: () => inTurn(async (owner) => Boolean(await marks.get(MARK + owner))),
    destroy: () =>
      inTurn(async (owner) => {
        close();
        await finishWrites("usage", async () => {});
        await removeDatabases((other) => other === owner);
      }),
    changeEncryptionKey: (old, changed) =>
      inTurn(async (owner) => {
        const [from, to] = [await checkedKey(owner, old), await keyOf(changed)];
        const entries = await recordsOf(owner);
        for (const [, record] of entries) record.sealed = await seal(to, await unseal(from, record.sealed));
        await records.putAll(entries);
        await marks.put(MARK + owner, await seal(to, MARK));
        if (database) database.key = to;
      }),
    getRandomBytes: newSecret,

    log: (key, info, type) => record({ key, info, type }),
    makeTimer: (key) => startTimer(`timer:${key}`, key),
    stopTimer: recordTimer,
    timeStart(key) {
      startTimer(`time:${key}`, key);
      return "OK";
    },
    timeEnd(key, info, type) {
      const recorded = recordTimer(`time:${key}`, info, type);
      timers.delete(`time:${key}`);
      return recorded;
    },
    getReports: () => inTurn(async () => (await readReport()).json),
    uploadReport: upload,
  },
};

function inTurn<Result>(work: (owner: string) => Promise<Result>): Promise<Result> {
  return withLock("container-usage", async () => {
    const owner = (await Vault.current())?.header.id ?? "";
    // The next user has not agreed by the consent of the one before, and another window may have taken back this one's.
    if (database && (database.owner !== owner || !(await marks.get(MARK + owner)))) close();
    return work(owner);
  });
}

function close(): void {
  database = undefined;
  timers.clear();
}

const recordsOf = async (owner: string) => (await records.entries()).filter(([, record]) => record.owner === owner);

async function removeDatabases(isMeant: (owner: string) => boolean): Promise<void> {
  await records.delete(...(await records.entries()).filter(([, { owner }]) => isMeant(owner)).map(([id]) => id));
  await marks.delete(...(await marks.keys()).filter((key) => key.startsWith(MARK) && isMeant(key.slice(MARK.length))));
}

/** Nothing is collected before `init`, which is where the user's consent is checked. */
function opened() {
  if (!database) throw new Refusal("not_initialized");
  return database;
}

const keyOf = (secret: string | null) => (secret ? keyFromSecret(secret) : deviceKey());

async function checkedKey(owner: string, secret: string | null): Promise<CryptoKey> {
  const [key, mark] = [await keyOf(secret), await marks.get(MARK + owner)];
  if (mark) await unseal(key, mark);
  return key;
}

function startTimer(id: string, key: string): string {
  timers.set(id, { key, startedAt: Date.now() });
  return id;
}

async function recordTimer(id: string, info: object, type: string): Promise<"OK"> {
  const timer = timers.get(id);
  return timer ? record({ key: timer.key, info, type, duration: Date.now() - timer.startedAt }) : "OK";
}

async function record(entry: object): Promise<"OK"> {
  const timed = { ...entry, time: new Date().toISOString() };
  const end = database ? beginWrite("usage", timed) : () => {};
  await inTurn((owner) => keep(owner, timed)).finally(end);
  uploadLater(UPLOAD_DELAY);
  return "OK";
}

const keep = async (owner: string, entry: object) => records.add({ owner, sealed: await seal(opened().key, entry) });

async function readReport(): Promise<{ ids: string[]; json: string; url: string }> {
  const { owner, key, endpoint: url } = opened();
  const present = await Promise.all(
    (await recordsOf(owner)).map(async ([id, { sealed }]) => ({
      id,
      record: await unseal<{ type: string }>(key, sealed),
    })),
  );
  // The user's own decision is told only once.
  const others = present.filter(({ record }) => record.type !== "permission");
  const surplus = new Set(others.slice(0, Math.max(present.length - MOST_RECORDS, 0)));
  if (surplus.size) await records.delete(...Array.from(surplus, ({ id }) => id));
  const kept = present.filter((one) => !surplus.has(one));
  const json = JSON.stringify({ platform: device.platform, records: kept.map(({ record }) => record) });
  return { ids: kept.map(({ id }) => id), json, url };
}

function uploadLater(delay: number): void {
  if (uploadTimer) return;
  uploadTimer = setTimeout(() => {
    uploadTimer = undefined;
    // What the server does not take stays for the next upload.
    void Promise.allSettled([upload()]);
  }, delay);
}

/** Has a lock of its own, so that recording goes on while the server is waited for. */
async function upload(): Promise<void> {
  await withLock("container-usage-upload", async () => {
    // While the vaults stand still: a user who is just unlocking does not send the records of the one before.
    const [{ ids, json, url }, registration] = await exclusively(async () => [
      await inTurn(readReport),
      await Registration.of(await Vault.current()),
    ]);
    if (!ids.length) return;
    if (!registration || !haveSameOrigin(registration.baseUrl, url)) throw new Refusal("not_registered");
    const answer = await registration.send({ method: "POST", url, body: json });
    if (!challenges.isTaken(answer)) throw new Refusal("upload_failed");
    await records.delete(...ids);
  });
}
