import { describe, expect, onTestFinished, test, vi } from "vitest";
import type { LogonState } from "../../../src/container/logon/records";
import { openApp } from "./app";

type Operations = Record<string, (...args: unknown[]) => void>;

const context = { applicationEndpointURL: "https://a.test/app", registrationContext: { user: "ann", password: "pw1" } };
const state = { status: "fullRegistered" } as LogonState;

async function start(platform?: string) {
  const app = await openApp(["logon"], platform);
  const controller = { fireEvent: vi.fn(), onDeleteRegistrationFinished: vi.fn() };
  Object.assign(app.vek, { Logon: controller });
  const core = app.vek.logon.Core;
  const [success, error] = [vi.fn(), vi.fn()];
  const run = (name: string, ...args: unknown[]) => (core as unknown as Operations)[name](success, error, ...args);
  return { ...app, controller, core, success, error, run };
}

describe("utilities", () => {
  test("logged records show no secret at any depth, and stay as they were", async () => {
    const { vek, output } = await start();
    const record = { password: "", auth: [{ data: { user: "ann", password: "pw" } }], passcode_CONFIRM: "1" };
    vek.logon.Utils.logJSON(record);
    vek.logon.Utils.debugJSON(record);
    const filtered = ">>> FILTERED <<<";
    expect(output.map(([, text]) => JSON.parse(`${text}`))).toEqual([
      { password: "", auth: [{ data: { user: "ann", password: filtered } }], passcode_CONFIRM: filtered },
    ]);
    expect(record.auth[0].data.password).toBe("pw");
  });

  test("server addresses and ports", async () => {
    const { getBaseServerURL, getPort } = (await start()).vek.logon.Utils;
    const registrations = [
      { https: true, serverPort: 8080, resourcePath: "res/", farmId: "0" },
      { https: "false", serverPort: "", farmId: "f1" },
      { https: "yes", serverPort: "0", resourcePath: "/" },
    ];
    expect(registrations.map((each) => getBaseServerURL({ serverHost: "h", ...each }))).toEqual([
      "https://h:8080/res",
      "http://h/f1",
      "https://h:0",
    ]);
    expect(["00", null, 443, "80", 81].map((port) => getPort(port, true))).toEqual(["", "", "", "", ":81"]);
    expect(getPort(443)).toBe(":443");
  });
});

describe("bridge", () => {
  const several = { oldPasscode: "a", passcode: null, multiUserInfo: { currentUser: "u" } };

  test("arguments are converted for the native actions", async () => {
    const { run, calls } = await start();
    const cases: [name: string, given: unknown[], action: string, sent: unknown[]][] = [
      ["initLogon", ["app", "", true, null, null, {}], "initWithSecureStoreId", ["app", null, null, null, {}]],
      ["initLogon", ["app", "p"], "initWithApplicationId", ["app", "p", undefined, undefined, undefined]],
      ["startRegistration", [{ user: "a" }], "registerWithContext", ['{"user":"a"}']],
      ["changePasscode", [several], "changePasscode", ["a", null]],
      ["changePasscode", [{ ...several, multiUser: true }], "changePasscode", ["a", null, "u"]],
      ["activateSecureStoreForUser", [{ unlockPasscode: "1" }], "activateSecureStoreForUser", ["1", "migration"]],
      ["setSecureStoreObject", ["k", "v"], "setSecureStoreObject", ["k", '"v"']],
      ["startProxy", ["id", "url", []], "startProxy", ["id", "url", null]],
      ["reset", [], "reset", [null]],
      ["reset", [null, { resetCredential: true }], "reset", [null, '{"resetCredential":true}']],
      ["getPasswordPolicyForUser", [null], "getPasswordPolicyForUser", []],
    ];
    for (const [name, given] of cases) run(name, ...given);
    expect(calls.map(({ action, args }) => [action, args])).toEqual(cases.map(([, , action, sent]) => [action, sent]));
  });

  test.each([
    ["getContext", [], { context, state }, [context, state]],
    ["setUserCreationPolicy", [], undefined, []],
    ["skipTobrel", [], "OK", ["OK", null]],
    ["onEvent", ["RESUME", context], { context: {} }, [context, null]],
    ["getSecureStoreObject", [], '{"a":0}', [{ a: 0 }]],
    ["getSecureStoreObject", [], undefined, [null]],
    ["getMDMConfiguration", [], "", [null]],
  ])("%s %j decodes the answer %j", async (name, given, answer, values) => {
    const { run, take, success } = await start();
    run(name, ...given);
    take(name).succeed(answer);
    expect(success.mock.calls).toEqual([values]);
  });

  test("wrong arguments throw; unreadable answers and values without a JSON form go to the error callback", async () => {
    const { run, take, error, calls } = await start();
    expect(() => run("startRegistration", "text")).toThrow(
      "Invalid parameters in startRegistration:\nsuccessCallback: function\nerrorCallback: function\ncontext: string",
    );
    expect(() => run("startProxy", "id", "")).toThrow("Invalid parameters in startProxy:\nproxyID: id\nproxyURL: ");
    expect(calls).toEqual([]);
    const record = { unlockPasscode: "1" };
    for (const name of ["getMDMConfiguration", "getSecureStoreObject", "unlockSecureStore"]) run(name, record);
    take("getMDMConfiguration").succeed("{");
    take("getSecureStoreObject").succeed("{");
    take("unlockSecureStore").fail("wrong");
    run("setSecureStoreObject", "key", 1n);
    const noJson = [{ errorCode: "2" }];
    expect(error.mock.calls).toMatchObject([["Invalid MDM configuration"], noJson, ["wrong", record], noJson]);
  });

  test("a registration's life sets the flags and is announced without its passcode", async () => {
    const { run, take, core, controller, success } = await start();
    run("initLogon", "app");
    take("initWithApplicationId").succeed(false);
    run("startRegistration", {});
    take("registerWithContext").fail();
    run("persistRegistration", { passcode: "1234", passcode_CONFIRM: "1234", passcodeEnabled: true });
    take("persistRegistration").succeed({ context, state });
    expect(controller.fireEvent.mock.calls).toEqual([["vekLogonRegistered", ['{"passcodeEnabled":true}']]]);

    run("deleteRegistration");
    take("deleteRegistration").fail();
    expect([core.isInitialized(), core.isFirstRegistration()]).toEqual([true, true]);
    success.mockImplementation(() => [core.isInitialized(), controller.onDeleteRegistrationFinished.mock.calls.length]);
    run("deleteRegistration");
    take("deleteRegistration").succeed({ context, state });
    expect(success).toHaveLastReturnedWith([false, 1]);
  });

  test.each([
    ["android", "10", ["scanFingerprint"]],
    ["android", "5.1", []],
    ["ios", "9", ["getPasscodeWithTouchID"]],
    ["windows", "10", []],
  ])("fingerprints on %s %s", async (platform, version, actions) => {
    const { page, run, calls, error } = await start(platform);
    page.device.version = version;
    run("scanFingerprint");
    expect([calls.map(({ action }) => action), error.mock.calls.length]).toEqual([actions, 1 - actions.length]);
  });
});

describe("local-storage substitute", () => {
  async function startSubstitute() {
    const app = await start();
    app.core.setLogonCoreSubInstance(app.vek.logon.CoreLocalStorage);
    app.page.container.isOwnPage = () => true;
    onTestFinished(() => {
      localStorage.clear();
      sessionStorage.clear();
    });
    return app;
  }

  test("it takes over after the first registration, with the credentials in the keychain", async () => {
    const { core, run, take, success } = await startSubstitute();
    run("getContext");
    take("getContext");
    core.onRegistrationFinished(false, { ...context, passcode: "1234" }, state);
    const credential = { user: "ann", password: "pw1" };
    expect(take("setCredentialToKeyChain").args).toEqual([context.applicationEndpointURL, credential, true]);
    expect(localStorage.getItem("context")).not.toMatch(/ann|pw1|1234/);
    expect(sessionStorage.getItem("context")).not.toMatch(/pw1|1234/);

    sessionStorage.clear();
    run("initLogon", "app");
    take("initWithLocalStorage").succeed(false);
    // The app has ended before the keychain had it.
    run("getContext");
    take("getCredentialFromKeyChain").fail();
    take("getContext").succeed({ context, state: { ...state, secureStoreOpen: true } });
    expect([take("setCredentialToKeyChain").args[1], success.mock.lastCall]).toEqual([credential, [context, state]]);

    sessionStorage.clear();
    run("getContext");
    take("getCredentialFromKeyChain").succeed(credential);
    expect([core.isInitialized(), success.mock.lastCall]).toEqual([true, [context, state]]);

    for (const [newPassword, answer] of [["pw2", "succeed"] as const, ["pw3", "fail"] as const]) {
      run("changePassword", { newPassword });
      take("changePassword").succeed();
      take("setCredentialToKeyChain")[answer]();
    }
    run("changePassword", { newPassword: "refused" });
    take("changePassword").fail({ errorDomain: "ZundLogonCoreErrorDomain", errorCode: "401" });
    run("getContext");
    expect(success.mock.lastCall?.[0].registrationContext).toEqual({ user: "ann", password: "pw2" });
  });

  test("a full storage keeps nobody from logging on", async () => {
    const { core, page, run, take, success } = await startSubstitute();
    const fill = () =>
      vi.spyOn(page.Storage.prototype, "setItem").mockImplementation(() => {
        throw new DOMException("Full", "QuotaExceededError");
      });
    let full = fill();
    onTestFinished(() => full.mockRestore());
    core.onRegistrationFinished(false, context, state);
    run("getContext");
    take("getContext").succeed({ context, state });
    expect(success.mock.lastCall).toEqual([context, state]);

    full.mockRestore();
    core.onRegistrationFinished(false, context, state);
    take("setCredentialToKeyChain");
    full = fill();
    sessionStorage.clear();
    run("getContext");
    take("getCredentialFromKeyChain").succeed({ user: "ann", password: "pw1" });
    run("changePassword", { newPassword: "pw2" });
    take("changePassword").succeed();
    take("setCredentialToKeyChain").succeed();
    run("getContext");
    expect(success.mock.lastCall?.[0].registrationContext).toEqual({ user: "ann", password: "pw2" });
  });

  test("vault objects are encrypted, apart from the logon records, and readable by the next page", async () => {
    const { run, core } = await startSubstitute();
    const read = (from: typeof core, key: string) =>
      new Promise((resolve) => from.getSecureStoreObject(resolve, resolve, key));
    core.onRegistrationFinished(false, context, state);
    const records = Object.keys(localStorage);
    run("setSecureStoreObject", "context", { token: "secret" });
    expect(await read(core, "context")).toEqual({ token: "secret" });
    const [[name, stored], ...others] = Object.entries(localStorage).filter(([key]) => !records.includes(key));
    expect([records.includes("context"), atob(stored).includes("secret"), others]).toEqual([true, false, []]);

    const next = (await startSubstitute()).core;
    expect([await read(next, "context"), await read(next, "constructor")]).toEqual([{ token: "secret" }, null]);
    localStorage.setItem(`${name}2`, stored);
    expect(await read(next, "context2")).toMatchObject({ errorDomain: "ZundSecureStoreManagerErrorDomain" });
  });
});
