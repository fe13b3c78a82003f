/*
 * Tests what the settings, push and usage plugins do once a logon has succeeded. Each test
 * registers a device through the bench, then works from both ends: it calls the plugins in the
 * page, and reads or changes the connection that the server holds for that device. Plugin screens
 * are routed to the bench, so the test answers them like those of the logon. As the server is
 * reached over the network, its state is mostly polled rather than read once.
 */
import { expect, test } from "vitest";
import type { ScreenEvents } from "../../../src/plugins/dortex-plugin-logon/www/common/modules/screens/types";
import { APP } from "../container/native";
import { server } from "../page";
import { openDevice } from "./device";

/**
 * Returns the device together with the server's own connection object, not a copy: what a test
 * assigns to it is what the device is told at its next request, and what the device sends shows up
 * in it.
 */
async function register(resourcePath: string, plugins: string[] = [], platform = "android") {
  const device = await openDevice(
    platform,
    ["logger", "settings", ...plugins].map((name) => `dortex-plugin-${name}`),
  );
  // This has to happen before the start, because the plugins show their screens and fire their
  // events as soon as the logon is through.
  await device.page.evaluate(() => {
    Object.assign(vek.logon.LogonJsView, {
      // Spreading turns missing data into an empty object, even null, which the bench's default
      // parameter would let through.
      showScreen: (id: string, events: ScreenEvents, data: object) => bench.view.showScreen(id, events, { ...data }),
      close: bench.view.close,
    });
    for (const name of ["settingsDone", "onUsageInitialized"]) {
      document.addEventListener(name, (event) => bench.hear(name)((event as CustomEvent).detail.args));
    }
  });
  await device.start({ resourcePath });
  const [{ applicationConnectionId }] = await device.register();
  // Waits for the first delivery of the settings. Otherwise a test that changes the connection
  // could not tell that delivery from the next one.
  await device.hears("settingsDone");
  return { ...device, connection: server.company.platform.connections.get(applicationConnectionId) };
}

test("the server's settings arrive after a logon and each resume, and set the log level and disable features", async () => {
  const device = await register("");
  const enabled = () =>
    device.page.evaluate(() =>
      Promise.all(["a", "b", "c"].map((name) => new Promise((done) => vek.Settings.isFeatureEnabled(name, done)))),
    );
  expect(await enabled()).toEqual([true, true, true]);

  const applied = () => device.page.evaluate(() => [typeof Reflect.get(navigator, "contacts"), vek.Logger.logLevel]);
  expect((await applied())[0]).toBe("object");

  // JSModule is a list parted by commas. "x,b" switches off b, and "c,navigator.contacts" switches
  // off c and takes the object away from navigator, while a is in no list and stays enabled.
  Object.assign(device.connection, {
    ConnectionLogLevel: "DEBUG",
    FeatureVectorPolicyAllEnabled: false,
    FeatureVectorPolicy: {
      results: [
        { PluginName: "p", JSModule: "x,b" },
        { PluginName: "p", JSModule: "c,navigator.contacts" },
      ],
    },
  });
  await device.page.evaluate(() => container.fireDocumentEvent("onVekResumeSuccess"));
  await device.hears("settingsDone");
  await expect.poll(enabled).toEqual([true, false, false]);
  await expect.poll(applied).toEqual(["undefined", "DEBUG"]);
});

test("push registers the device, delivers a notification and reports that it was received", async () => {
  const device = await register("", ["push"]);
  // The form factor is filled in by a request of the device, so the test waits for that before it
  // registers for notifications.
  await expect.poll(() => device.connection.FormFactor).toMatch(/phone|tablet/);
  await device.page.evaluate(() =>
    vek.Push.registerForNotificationTypes(7, bench.hear("registered"), bench.hear("refused"), bench.hear("push")),
  );
  await device.hears("registered");

  const url = `${server.url}/mobileservices/push/v1/backend/applications/${APP}/notifications`;
  const headers = { authorization: `Basic ${btoa("demo:Demo-4711!")}` };
  await fetch(url, { method: "POST", headers, body: JSON.stringify({ alert: "Hello" }) });
  const [{ alert, additionalData }] = await device.hears("push");
  expect(alert).toBe("Hello");
  // The device reports the receipt in a request of its own, which may end after the page has heard
  // of the notification.
  await expect.poll(() => String(server.company.push.statuses.get(additionalData.notificationId))).toBe("received");
});

test("on iOS push keeps a badge, and a device that unregisters loses its token", async () => {
  const { page, connection } = await register("", ["push"], "ios");
  // Appends the resolver as the last argument, so it suits operations whose success callback comes
  // right after their values. One that reports a failure instead leaves the promise open until the
  // test times out.
  const call = (name: string, ...args: unknown[]) =>
    page.evaluate((call) => new Promise((done) => Reflect.get(vek.Push, call.name)(...call.args, done)), {
      name,
      args,
    });
  await call("setBadgeNumber", 3);
  expect(await call("getBadgeNumber")).toEqual({ badgecount: 3 });
  await call("resetBadge");
  expect(await call("getBadgeNumber")).toEqual({ badgecount: 0 });

  await call("updateWithDeviceToken", "token");
  expect(connection.ApnsDeviceToken).toBe("token");
  await call("unregisterForNotificationTypes");
  expect(connection.ApnsDeviceToken).toBe("");
});

test("usage starts only with consent, which a new policy ends; declining deletes the records", async () => {
  const device = await register("/usage", ["usage"]);
  const { page } = device;
  const CONSENT = "SCR_ASK_USAGE_COLLECTION_PERMISSION";
  const exists = () => page.evaluate(() => new Promise((done) => vek.Usage.checkExistence(done)));
  await device.screen(CONSENT);
  expect(await exists()).toBe(false);
  await device.answer(CONSENT, { isPermissionGranted: true });
  expect(await device.hears("onUsageInitialized")).toEqual([true]);
  await expect.poll(exists).toBe(true);

  const report = await page.evaluate(async () => {
    // Shifts the page's clock instead of waiting. "by id" starts at 0 and "by key" at 100,000, and
    // both end at 200,000, which gives durations of 2 and 1 units. Rounding down absorbs the real
    // milliseconds that pass in between.
    let now = 0;
    const { now: clock } = Date;
    Date.now = () => clock() + now;
    const timer = await new Promise<string>((done) => vek.Usage.makeTimer("by id", done));
    now += 100_000;
    await new Promise((done) => vek.Usage.timeStart("by key", done));
    now += 100_000;
    await new Promise((done) => vek.Usage.timeEnd("by key", null, "timed", done));
    await new Promise((done) => vek.Usage.stopTimer(timer, null, "timed", done));
    // The clock is put back before the report is made, so the shift touches nothing later.
    Date.now = clock;
    return new Promise<string>((done) => vek.Usage.getReports(done));
  });
  const records: { key: string; type: string; duration: number }[] = JSON.parse(report).records;
  const timed = records.filter(({ type }) => type === "timed");
  expect(timed.map(({ key, duration }) => [key, Math.floor(duration / 100_000)])).toEqual([
    ["by key", 1],
    ["by id", 2],
  ]);

  await page.evaluate(() => {
    // A policy the user hasn't seen voids the consent given above: the consent reads as null, and
    // the dialog marks the new policy as ADDED.
    vek.Usage.setAdditionalPrivacyPolicies([new vek.Usage.PrivacyPolicy("own", "Own", "https://example.org", "1")]);
    vek.Usage.getUserConsent(bench.hear("consent"));
    vek.Usage.showConsentDialog(bench.hear("decided"));
  });
  expect(await device.hears("consent")).toEqual([null]);
  expect(await device.screen(CONSENT)).toMatchObject({
    currentUsagePermission: false,
    privacyPolicies: [{ change: "UNCHANGED" }, { id: "own", change: "ADDED" }],
  });
  await device.answer(CONSENT, { isPermissionGranted: false });
  await device.hears("decided");
  // Declining removes the whole store, not just the permission.
  await expect.poll(exists).toBe(false);
});

test("a server that takes no usage records doesn't have them fill the device; the user's decision stays", async () => {
  const device = await register("/usage", ["usage"]);
  const CONSENT = "SCR_ASK_USAGE_COLLECTION_PERMISSION";
  await device.screen(CONSENT);
  await device.answer(CONSENT, { isPermissionGranted: true });
  await device.hears("onUsageInitialized");
  const kept = await device.page.evaluate(async () => {
    const log = (key: string) => new Promise((done) => vek.Usage.log(key, null, "", done));
    // Resolves on success alone, so a request that fails shows as a time-out.
    const ask = <Result>(request: IDBRequest<Result>) =>
      new Promise<Result>((done) => request.addEventListener("success", () => done(request.result)));
    await log("old");
    // One transaction serves both the reading and the adding. It stays open because the code after
    // the await runs within the success event of getAll, so no other wait may be put in between.
    const store = (await ask(indexedDB.open("container"))).transaction("usage", "readwrite").objectStore("usage");
    const copy = (await ask(store.getAll())).at(-1);
    // Copies of the newest record push the count well past the limit of 2000 that the result
    // shows; logging "new" afterwards comes on top of a full store.
    await Promise.all(Array.from({ length: 2500 }, () => ask(store.add(copy))));
    await log("new");
    // Two reports are asked for at once and must be equally long, so making one doesn't use up the
    // records of the other. The oldest entry, the user's decision, outlives the trimming, and the
    // newest record is last.
    const reports = [1, 2].map(() => new Promise<string>((done) => vek.Usage.getReports(done)));
    const [first, { records }] = (await Promise.all(reports)).map((text) => JSON.parse(text));
    return [first.records.length, records.length, records[0].key, records.at(-1).key];
  });
  expect(kept).toEqual([2000, 2000, "userCollectionPermission", "new"]);
});
