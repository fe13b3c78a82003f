import { expect, test } from "vitest";
import type { ScreenEvents } from "../../../src/plugins/dortex-plugin-logon/www/common/modules/screens/types";
import { APP } from "../container/native";
import { server } from "../page";
import { openDevice } from "./device";

const WAIT = { timeout: 20_000 };

async function register(resourcePath: string, ...plugins: string[]) {
  const device = await openDevice(
    "android",
    ["logger", "settings", ...plugins].map((name) => `dortex-plugin-${name}`),
  );
  await device.page.evaluate(() => {
    Object.assign(vek.logon.LogonJsView, {
      showScreen: (id: string, events: ScreenEvents, data: object) => bench.view.showScreen(id, events, { ...data }),
      close: bench.view.close,
    });
    for (const name of ["settingsDone", "onUsageInitialized"]) {
      document.addEventListener(name, (event) => bench.hear(name)((event as CustomEvent).detail.args));
    }
  });
  await device.start({ resourcePath });
  const [{ applicationConnectionId }] = await device.register();
  await device.hears("settingsDone");
  return { ...device, connection: server.company.platform.connections.get(applicationConnectionId) };
}

test("the server's settings arrive after a logon and each resume, and its policy disables features", async () => {
  const device = await register("");
  const enabled = () =>
    device.page.evaluate(() =>
      Promise.all(["a", "b", "c"].map((name) => new Promise((done) => vek.Settings.isFeatureEnabled(name, done)))),
    );
  expect(await enabled()).toEqual([true, true, true]);

  Object.assign(device.connection, {
    FeatureVectorPolicyAllEnabled: false,
    FeatureVectorPolicy: {
      results: [
        { PluginName: "p", JSModule: "x,b" },
        { PluginName: "p", JSModule: "c" },
      ],
    },
  });
  await device.page.evaluate(() => container.fireDocumentEvent("onVekResumeSuccess"));
  await device.hears("settingsDone");
  await expect.poll(enabled, WAIT).toEqual([true, false, false]);
});

test("push registers the device, delivers a notification and reports that it was received", async () => {
  const device = await register("", "push");
  await expect.poll(() => device.connection.FormFactor, WAIT).toMatch(/phone|tablet/);
  await device.page.evaluate(() =>
    vek.Push.registerForNotificationTypes(7, bench.hear("registered"), bench.hear("refused"), bench.hear("push")),
  );
  await device.hears("registered");

  const url = `${server.url}/mobileservices/push/v1/backend/applications/${APP}/notifications`;
  const headers = { authorization: `Basic ${btoa("demo:Demo-4711!")}` };
  await fetch(url, { method: "POST", headers, body: JSON.stringify({ alert: "Hello" }) });
  const [{ alert, additionalData }] = await device.hears("push");
  expect(alert).toBe("Hello");
  await expect
    .poll(() => String(server.company.push.statuses.get(additionalData.notificationId)), WAIT)
    .toBe("received");
});

test("usage starts only with consent, which a new policy ends; declining deletes the records", async () => {
  const device = await register("/usage", "usage");
  const { page } = device;
  const CONSENT = "SCR_ASK_USAGE_COLLECTION_PERMISSION";
  const exists = () => page.evaluate(() => new Promise((done) => vek.Usage.checkExistence(done)));
  await device.screen(CONSENT);
  expect(await exists()).toBe(false);
  await device.answer(CONSENT, { isPermissionGranted: true });
  expect(await device.hears("onUsageInitialized")).toEqual([true]);
  await expect.poll(exists, WAIT).toBe(true);

  await page.evaluate(() => {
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
  await expect.poll(exists, WAIT).toBe(false);
});
