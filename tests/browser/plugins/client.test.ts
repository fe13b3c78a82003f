import { expect, onTestFinished, test, vi } from "vitest";
import type { ScreenDefinition } from "../../../src/container/ui/SettingsScreen";
import {
  type AppConfig,
  findMissingKey,
  type StartContext,
} from "../../../src/plugins/dortex-plugin-nuvraclient/www/configuration/appConfig";
import { openApp } from "./app";

const SAVED = { appID: "app", nuvraURL: "https://h/p", nuvraURLIsKorv: true, skipShowFirstUseTips: true };

interface Device {
  platform?: string;
  builtIn?: AppConfig;
  saved?: AppConfig;
  hasVault?: boolean;
  plugins?: string[];
  version?: string;
}

/** Starts the client with preferences in memory. Texts are their keys. */
async function start({ platform, builtIn, saved = {}, hasVault = true, plugins = [], version }: Device) {
  const app = await openApp(["nuvraclient", "logon", "logger", "authproxy", "toolbar", ...plugins], platform);
  const { vek, page } = app;
  if (version) page.device.version = version;
  const stored: AppConfig = { ...saved };
  const settings = {} as { definition: ScreenDefinition; report(result: string): void };
  Object.assign(vek.AppPreferences, {
    getPreferenceValue: (key, success) => success((stored[key] ?? null) as never),
    getPreferenceValues(keys, success, failure) {
      const found = Object.entries(stored).filter(([key]) => keys.includes(key));
      if (found.length) success(Object.fromEntries(found));
      else failure?.("nothing");
    },
    setPreferenceValue: (key, value, done) => Object.assign(stored, { [key]: value }) && done?.(),
    setPreferenceValues: (values, done) => Object.assign(stored, structuredClone(values)) && done?.(),
    configurePreferencesScreen: (definition, done) => Object.assign(settings, { definition }) && done?.(),
    showPreferencesScreen: (report, _, definition = settings.definition) =>
      void Object.assign(settings, { report, definition }),
  } satisfies typeof vek.AppPreferences);
  vi.spyOn(vek.AuthProxy, "setAutoSelectCertificateConfig").mockImplementation((done) => (done as () => void)());
  vi.spyOn(page.container, "isStartPage").mockImplementation((address) => !address && Boolean(builtIn));
  for (const name of ["isRegistered", "hasSecureStore"] as const)
    vi.spyOn(vek.logon.Core, name).mockImplementation((answer: (exists: boolean) => void) => answer(hasVault));
  const load = vi.spyOn(vek.Logon, "loadConfiguration");
  Object.assign(page, { nuvra_client_appConfig: builtIn });
  app.take("getMessages").succeed({});
  const context = load.mock.calls[0][1] as StartContext;
  const next = async (action: string) => {
    await expect.poll(() => app.sent(action).length).toBeGreaterThan(0);
    return app.take(action);
  };
  const isComplete = () => expect.poll(() => context.operation.currentConfigState).toBe("complete");
  return { ...app, client: vek.NuvraClient, context, stored, settings, next, isComplete };
}

test.each([
  ["https://h:8443/p?q=a:b#f", { https: true, serverHost: "h", serverPort: "8443" }, "/p?q=a:b#f"],
  ["HTTP://h:80", { https: false, serverHost: "h", serverPort: "80" }, "/"],
  ["https://h?q=a:b", { serverHost: "h", serverPort: "" }, "?q=a:b"],
  ["http://[::1]:8080/p", { serverHost: "[::1]", serverPort: "8080" }, "/p"],
])("the registration context of %s", async (nuvraURL, server, endpointSuffix) => {
  const { context } = await start({ saved: { ...SAVED, nuvraURL, multiUser: true } });
  expect(context.korvConfig).toMatchObject({ ...server, communicatorId: "REST", multiUser: false });
  expect(context.appConfig.endpointSuffix).toBe(endpointSuffix);
});

test("the stored launchpad URL names the registered server", async () => {
  const builtIn = { ...SAVED, nuvraURL: "https://h/p?q=1#f" };
  const { client, stored, isComplete } = await start({ builtIn });
  await isComplete();
  client.onRegistrationSuccess({ registrationContext: { https: false, serverHost: "127.0.0.1", serverPort: 9 } });
  expect(stored).toMatchObject({ nuvraURL: "http://127.0.0.1:9/p?q=1#f" });
});

test.each([
  [{ nuvraURL: "https://h/new?region=north" }, false],
  [{ nuvraURL: "" }, false],
  [{ nuvraURL: "htps://other/p" }, false],
  [{ nuvraURL: "https://ohter/p" }, false, -110],
  // A server whose certificate isn't trusted has answered.
  [{ nuvraURL: "https://other/p" }, true, -109],
  [{ appID: "other" }, true],
])(
  "after the company's change to %j, the user is asked for a reset once the vault is open: %s",
  async (change, isAsked, errorCode?: number) => {
    const { client, dialogs, next, take, sent, isComplete, stored } = await start({
      builtIn: { ...SAVED, ...change },
      saved: SAVED,
    });
    await isComplete();
    expect([sent("deleteRegistration"), dialogs.confirm.mock.calls]).toEqual([[], []]);
    const [https, serverHost] = [true, "h"];
    client.onRegistrationSuccess({ registrationContext: { https, serverHost } });
    (await next("getMDMConfiguration")).succeed(null);
    if (errorCode) take("sendRequest2").fail({ errorCode });
    expect(dialogs.confirm).toHaveBeenCalledTimes(Number(isAsked));
    if (!isAsked) return expect(stored.nuvraURL).toMatch(/^https:\/\/h\/(p|new\?region=north)$/);
    const [message, answer, , buttons] = dialogs.confirm.mock.calls[0];
    expect(message).toBe("configuration_change_app_reset_required");
    // An Enter too many must delete nothing.
    expect(buttons).toEqual(["later", "clear_all_app_settings"]);
    answer?.(2);
    take("deleteRegistration").succeed();
    expect(JSON.parse(take("reset").args[1] as string)).toEqual({ keepsViews: true });
  },
);

test("a sign-on that lacks a key is told by the key's name, and never takes a complete one's place", async () => {
  const complete = { authorizationEndpoint: "a", tokenEndpoint: "t", clientID: "c", grantType: "authorization_code" };
  const authOf = (settings: object) => [
    {
      type: "oauth2",
      config: Object.fromEntries(Object.entries(settings).map(([key, value]) => [`oauth2.${key}`, value])),
    },
  ];
  const { clientID, ...others } = complete;
  const builtIn = { ...SAVED, auth: authOf({ ...others, clientId: clientID }) };
  const { dialogs } = await start({ builtIn });
  await expect.poll(() => dialogs.alert.mock.calls[0]?.[0]).toContain('"oauth2.clientID"');
  const { context, isComplete } = await start({ builtIn, saved: { ...SAVED, auth: authOf(complete) } });
  await isComplete();
  expect(context.korvConfig.auth).toEqual(authOf(complete));
});

test.each([
  [{}, true],
  [{ nuvraURLIsKorv: false }, true],
  [{ multiUser: true }, false],
])("a saved configuration with %j whose vault is gone finishes the reset: %s", async (change, resets) => {
  const { sent } = await start({ platform: "ios", saved: { ...SAVED, ...change }, hasVault: false });
  expect(sent("deleteRegistration")).toHaveLength(Number(resets));
});

test("a later registration uses the saved server and sign-on settings", async () => {
  const auth = [{ type: "saml2.web.post" }];
  const { context } = await start({ saved: { ...SAVED, telvarroute: "/saml", farmId: "f", auth } });
  expect(context.korvConfig).toMatchObject({ resourcePath: "/saml", farmId: "f", auth });
});

test.each([
  [true, false, true],
  [false, false, false],
  [false, true, true],
])(
  "with users on the device: %s, `multiUser` as it was: %s, there may be several: %s",
  async (hasVault, multiUser, several) => {
    const companyConfig = JSON.stringify({ ...SAVED, multiUser: true });
    const saved = { ...SAVED, multiUser: true, companyConfig };
    // The change arrives while there are users.
    const before = await start({ platform: "ios", builtIn: { ...SAVED, multiUser }, saved });
    await before.isComplete();
    const { context, isComplete } = await start({
      platform: "ios",
      builtIn: { ...SAVED, multiUser },
      saved: { ...saved, companyConfig: before.context.appConfig.companyConfig },
      hasVault,
    });
    await isComplete();
    expect([context.appConfig.multiUser, context.korvConfig.multiUser]).toEqual([several, several]);
  },
);

test("a start tells in one line of the log what is mistyped in the company's file", async () => {
  const nuvra_client_appConfig = { nuvraUrl: "https://h/p", multiUser: "false" };
  const { output } = await openApp(["nuvraclient", "logon", "logger"], "ios", (page) =>
    Object.assign(page, { nuvra_client_appConfig }),
  );
  const line = 'Error: appConfig.js: the client knows no "nuvraUrl"; "multiUser" has to be true or false';
  expect(output.filter(([method]) => method === "error")).toEqual([["error", line]]);
});

test("a saved demo is passed over, and leaves no demo mode to the configuration that follows", async () => {
  const { context, isComplete } = await start({ builtIn: SAVED, saved: { ...SAVED, appID: "demo", demoMode: true } });
  await isComplete();
  expect(context.appConfig).toMatchObject({ appID: "app", demoMode: false });
});

test("after the demo, the user is asked for what the company's file leaves open, and gets none of it from the demo", async () => {
  const demo = { appID: "nuvraDemoMode", nuvraURL: "https://demo/p", nuvraURLIsKorv: false, demoMode: true };
  const { context, next } = await start({ builtIn: { appID: "app", nuvraURLIsKorv: true }, saved: demo });
  (await next("getMDMConfiguration")).succeed(null);
  await expect.poll(() => context.operation.currentScreenID).toBe("chooseDemoMode");
  expect(findMissingKey(context.appConfig)).toBe("nuvraURL");
});

test("an invalid record of device management is told, and the user is asked instead", async () => {
  const { next, dialogs, browsers, context, client } = await start({
    builtIn: { appID: "app", nuvraURLIsKorv: false },
  });
  const record = '{"nuvraURL":"ftp://h","appID":"managed"}';
  (await next("getMDMConfiguration")).succeed(record);
  expect(dialogs.alert.mock.calls[0][0]).toBe("mdm_config_invalid");
  dialogs.alert.mock.calls[0][1]();
  await expect.poll(() => browsers.length).toBe(1);
  expect(context.appConfig.appID).toBe("app");
  // Nor does it reset the app after each logon.
  client.onRegistrationSuccess({});
  (await next("getMDMConfiguration")).succeed(record);
  expect(dialogs.alert).toHaveBeenCalledOnce();
});

test.each([
  [{ nuvraURL: "https://h/p/?q", nuvraURLIsKorv: "true" }, false],
  [{ ...SAVED, appID: "other", deleteClientCertificatesOption: false }, true],
])("device management with %j resets the app: %s", async (managed, resets) => {
  const saved = { ...SAVED, nuvraURL: "https://h/p/?x", urlWithFakeParameters: "B", previous_nuvra_urls: "A^B" };
  const { client, next, take, dialogs, stored } = await start({ saved: { ...saved, deleteClientCertificates: true } });
  client.onRegistrationSuccess({});
  (await next("getMDMConfiguration")).succeed(JSON.stringify(managed));
  expect(stored.isMDMConfig).toBe(resets ? undefined : true);
  if (!resets) return;
  dialogs.confirm.mock.calls[0][1]?.(2);
  take("deleteRegistration").fail({});
  take("lockSecureStore").fail({});
  const [kept, options] = take("reset").args.map((json) => JSON.parse(json as string));
  expect([kept, options]).toEqual([
    { previous_nuvra_urls: "B^A" },
    { deleteClientCertificates: false, keepsViews: true },
  ]);
});

test.each([
  ["android", {}, "ManagePasscode LogLevel+ClearLog ClearBrowserCache ResetSettings ClearCertificateSelections"],
  ["ios", {}, "ManagePasscode LogLevel ClearLog ClearBrowserCache ResetSettings deleteClientCertificates"],
  ["ios", { useLocalStorage: true }, "LogLevel ClearLog ClearBrowserCache ResetSettings deleteClientCertificates"],
  ["windows", { multiUser: true }, "ManagePasscode LogLevel+ClearLog ResetSettings User Logout DeleteUser"],
])("the settings on %s", async (platform, config, keys) => {
  const userList = [
    { deviceUserId: "7", displayName: "Ines" },
    { deviceUserId: "8", displayName: "Lars" },
  ];
  const { next, take, settings } = await start({ platform, saved: { ...SAVED, ...config } });
  take("clear").succeed();
  (await next("add")).succeed();
  if ("multiUser" in config || "useLocalStorage" in config)
    take("getState").succeed({ multiUser: { userList, currentUser: 7 } });
  const groups = settings.definition.preferences.map((group) =>
    Object.values(group)[0]
      .map(({ key }) => key)
      .join("+"),
  );
  expect(groups.join(" ")).toBe(`nuvraURL nuvraURLIsKorv appID ${keys}`);
  if (!("multiUser" in config)) return;
  const entries = settings.definition.preferences.flatMap((group) => Object.values(group)[0]);
  expect(entries.find(({ key }) => key === "ResetSettings")?.confirmMessage).toContain("Ines, Lars");
  settings.report("deleteUser");
  expect(take("removeDeviceUser").args).toEqual(["7"]);
});

test("the button for screen sharing switches the privacy screen, which is on at first, for the next start", async () => {
  const { page, settings, stored, take, next } = await start({ saved: SAVED });
  const exit = vi.spyOn(page.container, "exitApp").mockImplementation(() => {});
  take("clear").succeed();
  const opener = await next("add");
  for (const isOn of [false, true]) {
    opener.succeed();
    settings.report("PrivacyScreenEnabled");
    expect(stored["dortex-plugin-privacyscreen/PrivacyScreenEnabled"]).toBe(isOn);
  }
  expect(exit).toHaveBeenCalledTimes(2);
});

test("who deletes the own user from a device leaves no views behind, and those of others stay", async () => {
  const { vek, take, next, settings } = await start({ platform: "ios", saved: { ...SAVED, multiUser: true } });
  const keyOf = (user: string) => `vek.ui.comp.variants.${JSON.stringify([user, "app", "filterBar"])}`;
  for (const user of ["ben", "ben2"]) localStorage.setItem(keyOf(user), "{}");
  onTestFinished(() => localStorage.clear());
  Object.assign(vek, { brelm: { Container: { getUser: () => ({ getId: () => "ben" }) } } });
  take("clear").succeed();
  (await next("add")).succeed();
  take("getState").succeed({ multiUser: { userList: [{ deviceUserId: "7" }], currentUser: "7" } });
  settings.report("deleteUser");
  take("removeDeviceUser").succeed();
  expect(["ben", "ben2"].filter((user) => keyOf(user) in localStorage)).toEqual(["ben2"]);
});

test("on Windows the launchpad opens for one of several users also when its server hasn't answered", async () => {
  const { client, page, next } = await start({ platform: "windows", saved: { ...SAVED, multiUser: true } });
  const fireEvent = vi.fn();
  Object.assign(page, { fireEvent });
  Object.assign(client, { loadByIndexPage: true });
  const registrationContext = { user: "ines", password: "secret" };
  client.onRegistrationSuccess({ registrationContext });
  (await next("getContext")).succeed({ context: { registrationContext } });
  const request = await next("sendRequest");
  expect(request.args).toEqual(expect.arrayContaining(["HEAD", "ines", "secret"]));
  // Without a limit the page would stay empty for as long as the server keeps silent.
  expect(request.args[6]).toBeGreaterThan(0);
  request.fail({ errorCode: -110 });
  expect(fireEvent).toHaveBeenCalledWith("nuvraurl_initial_set", expect.objectContaining({ url: expect.anything() }));
});

test("the permissions screen shows the consents, and writes back only what was changed", async () => {
  const { vek, take, calls, settings, stored } = await start({ saved: SAVED, plugins: ["consent"], version: "5.1" });
  vi.spyOn(vek.Consent, "listConsents").mockImplementation((done) =>
    done({ Location: "unset", Contacts: "allow", Calendar: "deny" }),
  );
  const setConsent = vi.spyOn(vek.Consent, "setConsentValue").mockReturnValue();
  take("clear").succeed();
  calls.find(({ action, args }) => action === "add" && Object(args[0]).id === "permissions")?.succeed();
  const boxes = settings.definition.preferences[0].permissions;
  expect(boxes.map(({ title, key }) => `${title} ${stored[key]}`)).toEqual([
    "Calendar false",
    "Contacts true",
    "Location false",
  ]);
  Object.assign(stored, { permissionScreenCalendar: true, permissionScreenContacts: false });
  settings.report("closed");
  expect(setConsent.mock.calls.map((call) => call.slice(0, 2).join())).toEqual(["Calendar,allow", "Contacts,deny"]);
});

test.each([
  [{}, 1],
  [{ isMDMConfig: true }, 0],
  [{ nuvraURLIsKorv: true }, 0],
])("with %j the built-in passcode policy replaces another %i times", async (change, times) => {
  const config = { ...SAVED, nuvraURLIsKorv: false, ...change };
  const passcodePolicy = { minLength: "12" };
  const { client, next, sent, isComplete } = await start({ builtIn: { ...config, passcodePolicy }, saved: config });
  await isComplete();
  client.onRegistrationSuccess({ policyContext: { minLength: 8 } });
  (await next("getMDMConfiguration")).succeed(null);
  expect(sent("applyLocalPasscodePolicy")).toEqual(Array(times).fill([{ passcodePolicy }]));
});

test("a launchpad shell that loads later gets the client's logout, which tells where the vault stays open", async () => {
  const { vek, take, sent, dialogs } = await start({ saved: { ...SAVED, nuvraURLIsKorv: false } });
  const shell: { Container?: { logout?(): void } } = {};
  Reflect.set(vek, "brelm", shell);
  shell.Container = {};
  shell.Container.logout?.();
  take("lockSecureStore").fail("This device has no such action");
  expect(sent("reset")).toEqual([]);
  const [message, tryAgain] = dialogs.alert.mock.calls[0];
  expect(message).toBe("removal_failed_message");
  tryAgain();
  take("lockSecureStore").succeed(true);
  expect(take("reset").args).toEqual([null, '{"resetCredential":true}']);
});

test.each([
  [
    "a listener that keeps the page",
    (page) => page.addEventListener("beforeunload", (event) => event.preventDefault()),
  ],
  [
    "a listener with a text",
    (page) =>
      page.addEventListener("beforeunload", (event) => {
        event.returnValue = "Stay?";
      }),
  ],
  ["the handler's text", (page) => Object.assign(page, { onbeforeunload: () => "Stay?" })],
  ["nothing", () => {}],
] as [string, (page: Window) => void][])(
  "whoever takes another user's place is asked before unsaved work goes, guarded by %s",
  async (guard, guardPage) => {
    const { vek, page, dialogs } = await start({ platform: "windows", saved: { ...SAVED, multiUser: true } });
    guardPage(page);
    const events = { onsubmit: vi.fn() };
    const submit = events.onsubmit;
    const [owner, other] = ["7", "8"].map((deviceUserId) => ({ deviceUserId, displayName: deviceUserId }));
    const multiUserInfo = { currentUser: "7", userList: [owner, other] };
    vek.logon.LogonJsView.onShowScreen?.("SCR_UNLOCK", events, { registrationContext: { multiUserInfo } });
    events.onsubmit({ currentSelectedUser: other });
    expect([dialogs.confirm.mock.calls.length, submit.mock.calls.length]).toEqual(
      guard === "nothing" ? [0, 1] : [1, 0],
    );
  },
);
