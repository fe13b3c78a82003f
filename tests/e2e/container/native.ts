import type { Page } from "playwright-core";
import type { UncheckedExec } from "../../../src/container/calls";
import { newPage, server } from "../page";

export { PASSCODE } from "../client/steps";

export const APP = "com.example.app";

/** An empty page of the app with the container and, unless others are named, no plugins. It may be a user's further window. */
export async function openContainer(config: typeof containerConfig = {}, beside?: Page) {
  const page = await (beside?.context().newPage() ?? newPage());
  await page.addInitScript((settings) => {
    globalThis.containerConfig = { plugins: [], ...settings };
  }, config);
  const body =
    '<!doctype html><meta name="viewport" content="width=device-width"><script src="/container.js"></script>';
  await page.route(/^http:\/\/[^/]+\/index\.html/, (route) => route.fulfill({ contentType: "text/html", body }));
  // A page that no server has sent counts as a public one, which may not reach this machine's other ports.
  await page.context().grantPermissions(["local-network-access"]);
  await page.goto("/index.html");
  return { page, core: service(page, "ZundLogonCorePluginJS") };
}

// biome-ignore lint/suspicious/noExplicitAny: each action answers with a value of its own
export type Native = (action: string, ...args: unknown[]) => Promise<any>;

/** Calls a native service. A failure comes back as `{ error }`. */
export function service(page: Page, name: string): Native {
  return (action, ...args) =>
    page.evaluate(
      (call) =>
        new Promise((done) =>
          (container.exec as UncheckedExec)(done, (error) => done({ error }), call.name, call.action, call.args),
        ),
      { name, action, args },
    );
}

export function registration(changes: object = {}): string {
  const { hostname, port } = new URL(server.url);
  return JSON.stringify({ serverHost: hostname, serverPort: port, user: "demo", password: "Demo-4711!", ...changes });
}

/** Registers with the local server and opens a vault with the default passcode. */
export async function register(core: Native, changes?: object): Promise<string> {
  await core("initWithApplicationId", APP, null, null, null, {});
  await core("registerWithContext", registration(changes));
  return (await core("persistRegistration", "{}")).context.applicationConnectionId;
}

export async function createVault(core: Native, passcode: string | null, policyContext: object = {}) {
  await core("initWithSecureStoreId", APP, null, null, null, {});
  return core("createSecureStore", JSON.stringify({ passcode, policyContext }));
}

/** Runs in a page, which can then store nothing more until it is loaded anew or calls what this answers. */
export function fillStorage(): () => void {
  const { add, put } = IDBObjectStore.prototype;
  IDBObjectStore.prototype.add = IDBObjectStore.prototype.put = function () {
    this.transaction.abort();
    throw new DOMException("The disk is full", "QuotaExceededError");
  };
  return () => void Object.assign(IDBObjectStore.prototype, { add, put });
}

/** Everything that the page has put on the disk, as one text. */
export function storedData(page: Page): Promise<string> {
  return page.evaluate(async () => {
    const result = <Value>(request: IDBRequest<Value>) =>
      new Promise<Value>((done) => request.addEventListener("success", () => done(request.result)));
    const database = await result(indexedDB.open("container"));
    const tables = [...database.objectStoreNames].map((name) =>
      result(database.transaction(name).objectStore(name).getAll()),
    );
    const everything = [await Promise.all(tables), { ...localStorage }, { ...sessionStorage }, document.cookie];
    return JSON.stringify(everything, (_, value) =>
      value instanceof Uint8Array ? new TextDecoder().decode(value) : value,
    );
  });
}
