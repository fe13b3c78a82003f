// What is left of a launchpad's former version in a browser that may keep its files for a year.
import { expect, onTestFinished, test } from "vitest";
import { Exchange, listen } from "../../../server/Exchange.js";
import { serve } from "../../../tools/serve.js";
import { newPage } from "../page";
import { service, storedData } from "./native";

const PARTS = ["list.js", "details.js", "details.view.xml"];
const PAGE = `<!doctype html><link rel="icon" href="data:,">
  <script>globalThis.containerConfig = { plugins: [] };</script><script src="/container.js"></script>`;

/** An app whose parts each tell their version. Those with a number in their names never change. */
async function installApp(manifestCaching = "max-age=31536000") {
  // Raising the version is how a test publishes an update. The list collects what reaches the
  // server, so what the browser answers from its own cache doesn't appear in it.
  const company = { version: 1, asked: [] as [name: string, status: number][] };
  const own = await listen(0, async (request: never, response: never) => {
    const exchange = new Exchange(request, response);
    const name = exchange.path.split("/").at(-1) ?? "";
    // A digit in the name fixes the tag: library.1.js keeps "1" in every version, while list.js
    // goes from "1" to "2" with the update.
    const etag = `"${name.match(/\d/) ?? company.version}"`;
    const status = exchange.headers["if-none-match"] === etag ? 304 : 200;
    const headers = { "cache-control": name === "manifest.json" ? manifestCaching : "max-age=31536000", etag };
    // The start page is answered before the list is written, so it never counts among the requests
    // that the tests compare.
    if (name === "index.html") return exchange.html(200, PAGE);
    company.asked.push([name, status]);
    // A 304 has no body. A script carries the current version in its code, and all else tells it
    // as JSON.
    if (status === 304) exchange.send(status, undefined, headers);
    else if (name.endsWith(".js")) exchange.send(status, `shown["${name}"] = ${company.version}`, headers);
    else exchange.json(status, { version: company.version }, headers);
  });
  const server = await serve(0, { ownServices: [new URL(`${own.url}/launchpad/own/`)] });
  onTestFinished(() => [server, own].forEach((each) => void each.close()));
  const context = (await newPage()).context();

  /** Starts it anew. */
  const open = async (parts = PARTS) => {
    // The pages share one context and with it the browser's cache and storage, so a new page is a
    // further start of the same app and not a first one.
    const page = await context.newPage();
    await page.goto(`${server.url}/launchpad/own/index.html`);
    const cache = service(page, "CacheManager");
    await cache("setUrl", page.url());
    // The wait is set up together with the navigation, as the load could otherwise be over before
    // anyone listens.
    await Promise.all([page.waitForEvent("load"), page.evaluate("container.navigate(location.href + '?next')")]);
    const shown = await page.evaluate(async (names) => {
      // The same object is the global "shown" that the scripts write to, so running list.js adds
      // its version here.
      const versions: Record<string, number> = Object.assign(globalThis, { shown: {} }).shown;
      // Resolves when the script has run, since onload comes after that. The scripts thus run one
      // after the other.
      const run = (src: string) =>
        new Promise((onload) => document.head.append(Object.assign(document.createElement("script"), { src, onload })));
      const read = async (name: string) => (await (await fetch(name)).json()).version;
      for (const name of names) {
        if (name.endsWith(".js")) await run(name);
        else versions[name] = await read(name);
      }
      await read("manifest.json");
      return versions;
    }, parts);
    // The container reads it after the app.
    await page.waitForFunction(() => performance.getEntriesByName(new URL("manifest.json", location.href).href)[1]);
    // Until the version is in the stored data, a closed page could leave the next start without
    // it.
    await expect.poll(() => storedData(page)).toContain("version");
    return { page, shown, check: () => cache("checkForUpdates") };
  };
  return { company, open };
}

/**
 * For 2 it gives { "list.js": 2, "details.js": 2, "details.view.xml": 2 }, so one part left at the
 * old version fails the comparison.
 */
const all = (version: number) => Object.fromEntries(PARTS.map((part) => [part, version]));

test("who has the app open is told of an update, and the next start has all of it, also what wasn't opened last", async () => {
  const { company, open } = await installApp();
  // Uses every part once, so that those which the second start leaves out are known too and have
  // to come with the update.
  await (await open()).page.close();
  const { shown, check } = await open(["list.js"]);
  company.version++;
  // The page that is open goes on with version 1. The update is announced by the first check, and
  // the second has nothing more to tell.
  expect([shown, await check(), await check()]).toEqual([{ "list.js": 1 }, { type: "cacheinvalidated" }, undefined]);
  expect((await open()).shown).toEqual(all(2));
});

test("an update that came while the app was closed is there after the next check, where the browser kept all but the manifest", async () => {
  // The browser asks again for the manifest alone. The other parts may come from its cache for a
  // year, so a plain request would bring their old version back.
  const { company, open } = await installApp("no-cache");
  await (await open()).page.close();
  company.version++;
  await (await open()).check();
  expect((await open()).shown).toEqual(all(2));
});

test("an update sends only what has changed, and what was last used long ago follows when it is used again", async () => {
  const { company, open } = await installApp();
  const { page, check } = await open(["list.js", "library.1.js", "details.js"]);
  // Sets the time noted for details.js back by 40 days, as if it had last been used then. The
  // other entries keep the time of this start.
  await page.evaluate(`new Promise((done) => {
    indexedDB.open("container").onsuccess = ({ target: { result } }) => {
      const store = result.transaction("cache", "readwrite").objectStore("cache");
      store.put(String(Date.now() - 40 * 24 * 60 * 60 * 1000), new URL("details.js", location.href).href).onsuccess = done;
    };
  }).then(() => {})`);
  company.version++;
  // Forgets what the start has asked for, so that what follows are the requests of the check.
  company.asked = [];
  await check();
  const manifest = ["manifest.json", 200];
  // library.1.js is asked for with its tag "1", which still fits, and comes as a 304. list.js has
  // "2" now and is sent whole. details.js is missing here because of its old date.
  expect(company.asked.sort()).toEqual([["library.1.js", 304], ["list.js", 200], manifest, manifest]);
  await open();
  // The start doesn't wait for this request, hence the poll. The start after it has the new
  // version.
  await expect.poll(() => company.asked).toContainEqual(["details.js", 200]);
  expect((await open()).shown).toEqual(all(2));
});

// The second text is code that becomes the return value of fetch in the page: one request fails,
// the other never ends.
test.each([
  ["a file is lost", "Promise.reject(new TypeError('Failed to fetch'))"],
  ["the app is closed", "new Promise(() => {})"],
])("an update in the midst of which %s goes on with the next check", async (_, end) => {
  const { company, open } = await installApp();
  const { page, check } = await open();
  company.version++;
  // Cuts off details.js alone, so the update has begun and other files may have arrived. The flag
  // tells the test that this point is reached.
  await page.evaluate(`{
    const { fetch } = globalThis;
    globalThis.fetch = (url, options) => {
      if (!url.endsWith("details.js")) return fetch(url, options);
      globalThis.isCut = true;
      return ${end};
    };
  }`);
  // Closing the page makes the pending call fail, which is caught here and counts as no answer.
  const answer = check().catch(() => undefined);
  // With a lost file the check may end by itself. With a request that never ends, the flag is what
  // lets the test go on.
  await Promise.race([answer, page.waitForFunction("globalThis.isCut")]);
  await page.close();
  expect(await answer).toBeUndefined();
  // The half-finished update must not count as done, or this check would have nothing to announce
  // and old parts would stay.
  expect(await (await open()).check()).toEqual({ type: "cacheinvalidated" });
  expect((await open()).shown).toEqual(all(2));
});
