import { haveSameOrigin } from "../addresses";
import type { Bytes } from "../bytes";
import { deviceKey, keyFromSecret, newSecret, seal, unseal, WrongKey } from "../cipher";
import { Table } from "../database";
import { device } from "../device";
import { isSuccess } from "../http/relay";
import { Registration } from "../logon/Registration";
import { Refusal, type Service } from "../Service";
import { withLock } from "../withLock";

/** How long a record waits for others to be uploaded with. */
const UPLOAD_DELAY = 30_000;

const records = new Table<Bytes>("usage");
/** Holds a text under the database's key: the sign that the database exists, and the test of a key. */
const marks = new Table<Bytes>("app");
const MARK = "usageDatabase";

const timers = new Map<string, { key: string; startedAt: number }>();
let database: { endpoint: string; key: CryptoKey } | undefined;
let uploadTimer: number | undefined;

export const usage: Service<"Usage"> = {
  describe: (error) => (error instanceof WrongKey ? "wrong_key" : error.message),
  actions: {
    init: (endpoint, secret) =>
      inTurn(async () => {
        if (database) throw new Refusal("already_initialized");
        if (!endpoint) throw new Refusal("invalid_parameter");
        const key = await checkedKey(secret);
        await marks.put(MARK, await seal(key, MARK));
        database = { endpoint, key };
        if ((await records.keys()).length) uploadLater(0);
      }),
    isInitialized: () => inTurn(async () => Boolean(database)),
    checkExistence: () => inTurn(async () => Boolean(await marks.get(MARK))),
    destroy: () =>
      inTurn(async () => {
        database = undefined;
        timers.clear();
        await Promise.all([records.clear(), marks.delete(MARK)]);
      }),
    changeEncryptionKey: (old, changed) =>
      inTurn(async () => {
        const [from, to] = [await checkedKey(old), await keyOf(changed)];
        const reseal = async ([id, sealed]: [string, Bytes]): Promise<[string, Bytes]> => [
          id,
          await seal(to, await unseal(from, sealed)),
        ];
        await records.putAll(await Promise.all((await records.entries()).map(reseal)));
        await marks.put(MARK, await seal(to, MARK));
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

function inTurn<Result>(work: () => Promise<Result>): Promise<Result> {
  return withLock("container-usage", work);
}

/** Nothing is collected before `init`, which is where the user's consent is checked. */
function opened() {
  if (!database) throw new Refusal("not_initialized");
  return database;
}

const keyOf = (secret: string | null) => (secret ? keyFromSecret(secret) : deviceKey());

async function checkedKey(secret: string | null): Promise<CryptoKey> {
  const [key, mark] = [await keyOf(secret), await marks.get(MARK)];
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
  await inTurn(async () => records.add(await seal(opened().key, { ...entry, time: new Date().toISOString() })));
  uploadLater(UPLOAD_DELAY);
  return "OK";
}

async function readReport(): Promise<{ ids: string[]; json: string }> {
  const { key } = opened();
  const entries = await records.entries();
  const list = await Promise.all(entries.map(([, sealed]) => unseal(key, sealed)));
  return { ids: entries.map(([id]) => id), json: JSON.stringify({ platform: device.platform, records: list }) };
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
    const { ids, json } = await inTurn(readReport);
    if (!ids.length) return;
    const url = opened().endpoint;
    const registration = await Registration.current();
    if (!registration || !haveSameOrigin(registration.baseUrl, url)) throw new Refusal("not_registered");
    if (!isSuccess(await registration.send({ method: "POST", url, body: json }))) throw new Refusal("upload_failed");
    await records.delete(...ids);
  });
}
