// What the stand-ins cannot play: sharing hub, device management, certificate providers and fingerprints.
import { expect, test, vi } from "vitest";
import type {
  AppDelegate,
  ProvidedContext,
} from "../../../../src/plugins/dortex-plugin-logon/www/common/modules/controller/types";
import type { LogonView } from "../../../../src/plugins/dortex-plugin-logon/www/common/modules/screens/types";
import { openApp } from "../app";

const LOCKED = { status: "fullRegistered", secureStoreOpen: false, hasSecureStore: true };
const OPEN = { ...LOCKED, secureStoreOpen: true, stateTobrel: "notAvailable" };
const coreError = (errorCode: string) => ({ errorDomain: "ZundLogonCoreErrorDomain", errorCode });

async function start(platform?: string) {
  const app = await openApp(["logon", "authproxy"], platform);
  const view = {
    showScreen: vi.fn<LogonView["showScreen"]>(),
    showNotification: vi.fn((): boolean => view.showScreen.mock.calls.length > 0),
    close: vi.fn<LogonView["close"]>((onClosed) => onClosed?.()),
  };
  const [success, error] = [vi.fn(), vi.fn()];
  return {
    ...app,
    view,
    success,
    error,
    logon: app.vek.Logon,
    screen() {
      const [id, events, context] = view.showScreen.mock.lastCall ?? [];
      return { id, events, data: context?.registrationContext ?? context };
    },
    /** Initialises up to the first matching pass. */
    init(state: object, provided: ProvidedContext = {}, providerId?: string) {
      app.vek.Logon.init(success, error, "app", provided, view, providerId);
      if (providerId) app.take("isRegistered").succeed(true);
      app.take("initWithApplicationId").succeed(false);
      app.take("getState").succeed(state);
    },
  };
}

const certificate = { brennicRegistration: "certificate" };
const hub = { stateTobrel: "availableValidSSOPin" };
const managed = { stateTobrel: "notAvailable", stateBrennic: "initializationSuccessful" };

test.each<[string, object, object, string?]>([
  ["SCR_SSOPIN_SET", { stateTobrel: "availableInvalidSSOPin" }, {}],
  ["SCR_ENTER_BRENNIC_CREDENTIAL", { ...hub, stateBrennic: "initializationFailed" }, certificate],
  ["SCR_ENTER_BRENNIC_CREDENTIAL", { isBrennicCredentialsProvided: false }, certificate, "brennic"],
  ["getCertificateFromProvider", { isBrennicCredentialsProvided: false }, certificate, "other"],
  ["registerWithContext", hub, { registrationReadOnly: true, credentialsByTobrel: true }],
  ["SCR_ENTER_CREDENTIALS", hub, { registrationReadOnly: true, credentialsByTobrel: false }],
  ["registerWithContext", managed, certificate],
  ["SCR_ENTER_CREDENTIALS", managed, {}],
  ["persistRegistration", { status: "registered", secureStoreOpen: false }, { policyContext: { alwaysOff: true } }],
  [
    "SCR_SET_PASSCODE_MANDATORY",
    { status: "registered", secureStoreOpen: false, defaultPasscodeUsed: false },
    { policyContext: { alwaysOff: true, defaultAllowed: "false", allowFingerprint: "false" } },
  ],
  ["SCR_SSOPIN_CHANGE", { ...OPEN, stateTobrel: "availableInvalidSSOPin" }, {}],
  ["ERR_INVALID_STATE", { ...OPEN, stateTobrel: "error" }, {}],
])("%s follows from %j and %j", async (step, state, context, providerId) => {
  const { init, take, calls, screen, error } = await start();
  init({ status: "new" }, {}, providerId);
  take("getContext").succeed({ state: { status: "new", ...state }, context });
  expect(screen().id ?? error.mock.lastCall?.[0].errorKey ?? calls.at(-1)?.action).toBe(step);
});

test.each([
  ["-128", true, []],
  ["-25300", false, undefined],
  ["-11", false, ["", expect.any(String), expect.any(String), "ERR_FINGERPRINT_LOGIN_FAILED"]],
])("a fingerprint scan that fails with %s", async (code, staysEnabled, notification) => {
  const { init, take, calls, screen, view } = await start();
  init(LOCKED);
  take("getPasswordPolicyForUser").succeed({ allowFingerprint: true });
  take("isFingerprintAvailable").succeed({ isAvailable: true, isEnabled: true });
  screen().events?.onfingerprint?.({ ...screen().data });
  take("scanFingerprint").fail(coreError(code));
  calls.find(({ action }) => action === "getMessages")?.succeed({});
  expect(screen().data?.fingerprintScanEnabled).toBe(staysEnabled);
  expect(view.showNotification.mock.lastCall).toEqual(notification);
});

test("a fingerprint that still gives an earlier passcode is switched off, and costs no second attempt", async () => {
  const { init, take, screen, sent } = await start();
  init(LOCKED);
  take("getPasswordPolicyForUser").succeed({ allowFingerprint: true });
  take("isFingerprintAvailable").succeed({ isAvailable: true, isEnabled: true });
  const wrongPasscode = { errorDomain: "ZundSecureStoreManagerErrorDomain", errorCode: "5" };
  screen().events?.onfingerprint?.({ ...screen().data });
  take("scanFingerprint").succeed("earlier");
  take("unlockSecureStore").fail(wrongPasscode);
  expect(sent("setFingerprintEnabled")).toEqual([[{ fingerprintScanEnabled: false }]]);
  expect(screen().data).toMatchObject({ fingerprintScanEnabled: false, unlockPasscode: "" });
});

test("a callback that throws does not hold up the flows behind it", async () => {
  const { init, take, logon, sent, error } = await start();
  logon.get(vi.fn(), error, "key");
  expect(error.mock.lastCall).toMatchObject([{ errorDomain: "ZundLogon", errorCode: "2" }]);
  init(OPEN);
  error.mockImplementation(() => JSON.parse("{"));
  logon.unlock(vi.fn());
  expect(sent("getState")).toEqual([]);
  take("getSecureStoreObject").fail(coreError("1"));
  expect(sent("getState")).toHaveLength(1);
});

test("a ping that cannot be sent is repeated on request, and a sign-on that fails ends the registration", async () => {
  const { init, take, dialogs, browsers, error } = await start();
  init({ status: "new" }, { serverHost: "h", https: "false", resourcePath: "r", auth: [{ type: "saml2.web.post" }] });
  take("getContext").succeed({ state: { status: "new" }, context: {} });
  take("enableSAML2").succeed();
  take("sendRequest2").fail({ errorCode: -110 });
  take("getMessages").succeed({});
  dialogs.confirm.mock.calls[0][1](1);
  const ping = take("sendRequest2");
  ping.succeed({ status: 200, headers: { "Content-Type": "TEXT/HTML; charset=utf-8" } });
  expect([ping.args[1], browsers[0].url]).toEqual([
    "http://h/r/odata/applications/v1/app",
    "http://h/r/SAMLAuthLauncher",
  ]);
  browsers[0].close();
  expect(error.mock.calls).toMatchObject([[{ message: "SAML2 authentication failed" }]]);
});

test("a session is not refreshed when the user leaves the sign-on that its challenge has opened", async () => {
  const { init, take, browsers, logon, vek } = await start();
  const [refreshed, failed] = [vi.fn(), vi.fn()];
  init(LOCKED, { serverHost: "h", auth: [{ type: "saml2.web.post" }] });
  vek.AuthProxy.SAML2.enable({
    authorizationEndpointURL: "http://h",
    finishEndpointURLParam: "f",
    challengeHeaderName: "c",
  });
  logon.refreshSession(refreshed, failed);
  take("sendRequest2").succeed({ status: 200, headers: { c: "login" } });
  browsers[0].close();
  expect([refreshed.mock.calls, failed.mock.calls]).toMatchObject([[], [[{ message: "SAML2 authentication failed" }]]]);
});

test("the event of a resume does not tell the passcode that has opened the vault", async () => {
  const { logon, view, take, sent, screen, page, success, error } = await start();
  const heard = vi.fn();
  page.document.addEventListener("onVekResumeSuccess", (event) => heard(JSON.stringify((event as CustomEvent).detail)));
  logon.initPasscodeManager(success, error, "app", view, null, {});
  take("initWithSecureStoreId").succeed(false);
  while (sent("getState").length) take("getState").succeed(OPEN);
  page.document.dispatchEvent(new Event("resume"));
  while (sent("getState").length) take("getState").succeed(LOCKED);
  take("getPasswordPolicyForUser").succeed({});
  screen().events?.onsubmit?.({ unlockPasscode: "Secret-1" });
  take("unlockSecureStore").succeed({ context: {}, state: OPEN });
  take("onEvent").succeed("OK");
  await expect.poll(() => heard.mock.lastCall?.[0]).toContain("registrationContext");
  expect(heard.mock.lastCall?.[0]).not.toContain("Secret-1");
});

test("a certificate refresh calls back once, with a screen or without", async () => {
  const { init, take, logon, screen, view } = await start();
  init(OPEN, {}, "provider");
  const [success, error] = [vi.fn(), vi.fn()];
  logon.refreshCertificate(success, error);
  take("getCertificateFromProvider").fail(coreError("5"));

  logon.refreshCertificate(success, error);
  logon.showCertificateProviderScreen('{"title":"PIN"}');
  await expect.poll(() => screen().data).toEqual({ title: "PIN" });
  const request = take("getCertificateFromProvider");
  request.fail(coreError("6"));
  expect(view.showNotification).toHaveBeenLastCalledWith("ZundLogonCoreErrorDomain@6");
  screen().events?.oncancel?.();
  request.succeed({});
  expect(error.mock.calls).toMatchObject([[{ errorCode: "5" }], [{ errorKey: "ERR_USER_CANCELLED" }]]);
  expect(success).not.toHaveBeenCalled();
});

test("on the provider's screen a wrong PIN can be corrected, and a certificate that the server refuses replaced", async () => {
  const { init, take, sent, logon, screen } = await start();
  init({ status: "new" }, {}, "provider");
  const answer = { state: { status: "new" }, context: certificate };
  take("getContext").succeed(answer);
  const enter = (pin: string) => screen().events?.onsubmit?.({ pin });
  const ask = async () => {
    logon.showCertificateProviderScreen('{"title":"PIN"}');
    await new Promise((resolve) => setTimeout(resolve, 10));
  };
  const takeEntered = () => JSON.parse(String(take("setParametersForProvider").args[0])).pin;
  await ask();
  enter("1");
  expect(takeEntered()).toBe("1");
  take("getCertificateFromProvider").fail(coreError("5"));
  enter("2");
  expect(sent("getCertificateFromProvider")).toEqual([[false]]);
  await ask();
  expect(takeEntered()).toBe("2");

  take("getCertificateFromProvider").succeed(answer);
  take("registerWithContext").fail(coreError("-8"));
  enter("2");
  expect(sent("getCertificateFromProvider")).toEqual([[true]]);
});

test.each([
  ["ios", undefined, true, "useBrennic"],
  ["ios", { id: "brennic" }, true, "isRegistered useBrennic setUserCreationPolicy"],
  ["ios", "other", true, "useBrennic isRegistered setUserCreationPolicy provisionCertificate"],
  ["ios", "other", false, "useBrennic hasSecureStore provisionCertificate"],
  ["android", "brennic", true, "setUserCreationPolicy"],
  ["android", "other", false, "hasSecureStore provisionCertificate"],
  ["windows", "brennic", false, "isRegistered provisionCertificate"],
])("%s prepares the provider %j (server: %s) by %s", async (platform, certificate, isForKorv, actions) => {
  const { logon, calls, view } = await start(platform);
  const logOn = vi.spyOn(logon, isForKorv ? "init" : "initPasscodeManager").mockImplementation(() => {});
  calls.length = 0;
  const operation = { configSources: [], logonView: view };
  logon.startLogonInit({ operation, appConfig: { appID: "app", certificate, isForKorv }, korvConfig: {} });
  for (const call of calls) call.succeed(false);
  expect(calls.map(({ action }) => action).join(" ")).toBe(actions);
  expect(logOn).toHaveBeenCalledOnce();
});

test("the sources are walked in order, to the user and on to the discovery service", async () => {
  const { logon, take, view, screen } = await start();
  const startLogon = vi.spyOn(logon, "startLogonInit").mockImplementation(() => {});
  const seen: unknown[] = [];
  const delegate: AppDelegate = {
    onGetAppConfig(context, next, onError) {
      const { operation } = context;
      const isDiscovered = operation.currentConfigType === "plazeo";
      if (operation.currentConfigState === "begin") operation.currentConfigState = "run";
      else {
        seen.push(operation.data);
        operation.currentConfigState = isDiscovered ? "complete" : "done";
      }
      next(context, onError);
    },
    onSubmitScreen(context, { email }, onGetConfigData) {
      Object.assign(context.operation, { currentConfigType: "plazeo", currentConfigState: "begin", data: email });
      onGetConfigData(context);
    },
  };
  logon.loadConfiguration(delegate, { operation: { logonView: view }, appConfig: { appID: "app", appName: "Orders" } });
  take("getMDMConfiguration").succeed('{"from":"mdm"}');
  expect(screen()).toMatchObject({ id: "chooseDemoMode", data: { appName: "Orders" } });

  screen().events?.onsubmit?.({ email: "o'n/e#il@pilot.plazeo.example" });
  const request = take("sendRequest");
  expect(request.args[1]).toMatch(
    /^https:\/\/discovery\.pilot\..*\(AppConfigID='app:1\.0',EmailAddress='o''n%2Fe%23il@pilot\.plazeo\.example'\)$/,
  );
  request.succeed({ status: 200, headers: {}, responseText: "<html>" });
  expect(view.showNotification).toHaveBeenLastCalledWith("ERR_PLAZEO_CONFIG_INVALID");
  screen().events?.onsubmit?.({ email: "ann@example.org" });
  take("sendRequest").succeed({ status: 200, headers: {}, responseText: '{"from":"plazeo"}' });
  expect(seen).toEqual([undefined, undefined, { from: "mdm" }, { from: "plazeo" }]);
  expect(startLogon).toHaveBeenCalledOnce();
});

test("on Windows device management is no source, and the delegate hears when none is left", async () => {
  const { logon, error, sent } = await start("windows");
  logon.loadConfiguration({ onRegistrationError: error }, { operation: { configSources: ["mdm", "saved", "mdm"] } });
  await expect.poll(() => error.mock.calls).toEqual([["Unable to get valid configuration for nuvra client."]]);
  expect(sent("getMDMConfiguration")).toEqual([]);
});
