import { expect, test, vi } from "vitest";
import { openApp } from "./app";

const [NEVER, DENY, ALLOW] = [1, 2, 3];

async function start(version = "5.1") {
  const app = await openApp(["consent"]);
  const { page, vek } = app;
  const stored = new Map<string, unknown>();
  vek.AppPreferences.getPreferenceValue = (key, success) => success((stored.get(key) ?? null) as null);
  vek.AppPreferences.setPreferenceValue = (key, value, success) => {
    stored.set(key, value);
    success?.();
  };
  const geolocation = { getCurrentPosition: vi.fn(), watchPosition: vi.fn(() => 7), clearWatch: vi.fn() };
  Object.assign(page.navigator.geolocation, geolocation);
  Object.assign(page.container.plugins, { "dortex-plugin-calendar": "1", "container-plugin-geolocation": "1" });
  page.device.version = version;
  vek.Consent.init();
  const press = (button: number) => app.dialogs.confirm.mock.lastCall?.[1](button);
  return { ...app, stored, geolocation, press };
}

test.each([
  ["5.1.1", { Calendar: "unset", Location: "unset" }],
  ["6.0", {}],
  ["12", {}],
])("the services monitored on Android %s", async (version, consents) => {
  const listed = vi.fn();
  (await start(version)).vek.Consent.listConsents(listed);
  expect(listed.mock.calls).toEqual([[consents]]);
});

test.each([
  { button: ALLOW, value: "allow", prompts: 1, passed: 2 },
  { button: DENY, value: "unset", prompts: 2, passed: 0 },
  { button: NEVER, value: "deny", prompts: 1, passed: 0 },
])("two calendar calls after button $button", async ({ button, value, prompts, passed }) => {
  const { page, take, sent, dialogs, stored, press } = await start();
  const error = vi.fn();
  page.container.exec(null, error, "Calendar", "findEvent", [{}]);
  take("getMessages").succeed({ en: "allow_access=Use {0}?\nCalendar=dates" });
  press(button);
  expect(error).toHaveBeenCalledTimes(passed ? 0 : 1);
  page.container.exec(null, error, "Calendar", "findEvent", [{}]);
  expect(dialogs.confirm.mock.calls.map(([message]) => message)).toEqual(Array(prompts).fill("Use dates?\n"));
  expect([stored.get("CalendarPermissionGranted"), sent("findEvent").length]).toEqual([value, passed]);
});

test("a watch needs consent even before a value is stored, and can always be cleared", async () => {
  const { page, take, stored, geolocation, press } = await start();
  take("getMessages").fail();
  stored.clear();
  const gated = page.navigator.geolocation;
  gated.clearWatch(gated.watchPosition(() => {}));
  press(ALLOW);
  expect(geolocation.watchPosition).not.toHaveBeenCalled();

  const id = gated.watchPosition(() => {});
  stored.set("LocationPermissionGranted", "deny");
  gated.clearWatch(id);
  expect(geolocation.clearWatch.mock.calls).toEqual([[7]]);
});

test("the log file gets each change once, also after a failed write", async () => {
  const { vek, page } = await start("9");
  const written: string[] = [];
  const append = vi.fn(async (_path: string, text: string) => written.push(text)).mockRejectedValueOnce({ code: 10 });
  Object.assign(page.container.files, { append, readText: async () => "" });
  const show = () => new Promise((resolve) => vek.Consent.showConsentValues(resolve, resolve));
  vek.Consent.setConsentValue("Contacts", "deny");
  expect(await show()).toBe('{"code":10}');
  await Promise.all([show(), show()]);
  expect(written.join("")).toMatch(/^\w{3} \w{3} .* Consents Updated: Serivce--Contacts, Value--deny\n$/);
});
