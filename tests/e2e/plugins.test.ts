// The plugins' page side together with the container's native services and the local server.
import type { Page } from "playwright-core";
import { expect, onTestFinished, test } from "vitest";
import { SAMPLE } from "../../server/company/Accounts.js";
import type { RequestResult } from "../../src/container/calls";
import { otherServer } from "../http.js";
import { APP, openContainer, PASSCODE, registration } from "./container/native";
import { press, server } from "./page";

const [SUCCESS, ERROR] = ["<success>", "<error>"];
const PLUGINS = ["authproxy", "encryptedstorage", "i18n", "logger"].map((name) => `dortex-plugin-${name}`);
const LOGON = ["LogonUtils", "LogonCore", "LogonLocalStorage"].map((name) => `dortex-plugin-logon.${name}`);

/** Calls a method in the page, with callbacks in place of the two markers. A failure comes back as `{ error }`. */
function call<Result>(page: Page, method: string, ...args: unknown[]): Promise<Result> {
  const callbacks = { [SUCCESS]: "done", [ERROR]: "(error) => done({ error })" };
  const list = args.map((value) => callbacks[String(value)] ?? JSON.stringify(value));
  return page.evaluate(`new Promise((done) => ${method}(${list}))`);
}

const core = (page: Page, name: string, ...args: unknown[]) =>
  call(page, `vek.logon.Core.${name}`, SUCCESS, ERROR, ...args);

const get = (page: Page, path: string) =>
  call<RequestResult>(page, "vek.AuthProxy.sendRequest2", "GET", server.url + path, {}, null, SUCCESS, ERROR);

/** A page with the least of a logon controller. */
async function start(platform = "android") {
  const { page } = await openContainer({ platform, plugins: [...PLUGINS, ...LOGON] });
  await page.waitForFunction(() => vek.Logger.logLevel && device.uuid);
  await page.evaluate((applicationId) => {
    const core = vek.logon.Core;
    Object.assign(vek, { Logon: { core, applicationId, fireEvent() {}, unlock: core.getContext } });
  }, APP);
  await core(page, "initLogon", APP);
  return page;
}

async function register(page: Page) {
  await core(page, "startRegistration", JSON.parse(registration()));
  await core(page, "persistRegistration", { passcode: PASSCODE });
}

test("a registered app keeps secrets while its vault is open, and logs and uploads", async () => {
  const page = await start();
  await register(page);
  const store = "new vek.EncryptedStorage('notes')";
  await core(page, "setSecureStoreObject", "key", { a: 0 });
  await call(page, `${store}.setItem`, "key", "text", SUCCESS, ERROR);

  await core(page, "lockSecureStore");
  expect(await call(page, `${store}.getItem`, "key", SUCCESS, ERROR)).toEqual({ error: 4 });
  expect(await core(page, "unlockSecureStore", { unlockPasscode: "no" })).toMatchObject({ error: { errorCode: "5" } });
  await core(page, "unlockSecureStore", { unlockPasscode: PASSCODE });
  expect(await core(page, "getSecureStoreObject", "key")).toEqual({ a: 0 });
  expect(await call(page, `${store}.getItem`, "key", SUCCESS, ERROR)).toBe("text");
  expect(await call(page, `${store}.getItem`, "other", SUCCESS, ERROR)).toBeNull();

  await page.evaluate("console.info('dropped'); console.error('kept')");
  const log = () => call<string>(page, "vek.Logger.getLogEntries", SUCCESS, ERROR);
  await expect.poll(log).toContain("kept");
  expect(await log()).not.toContain("dropped");
  expect(await call(page, "vek.Logger.upload", SUCCESS, ERROR)).toMatchObject({ statusCode: expect.any(Number) });

  const text = await page.evaluate(() => {
    Object.defineProperty(navigator, "language", { value: "de-AT" });
    const options = { path: "plugins/dortex-plugin-consent/www" };
    const { load } = container.require("dortex-plugin-i18n.i18n");
    return new Promise((done) => load(options, (bundle) => done(bundle.get("Location"))));
  });
  expect(text).toBe("Standort");
});

test("after a restart the local-storage substitute completes the context from the keychain", async () => {
  const page = await start();
  const install = "vek.logon.Core.setLogonCoreSubInstance(vek.logon.CoreLocalStorage)";
  await core(page, "startRegistration", JSON.parse(registration()));
  await core(page, "persistRegistration", { passcode: null });
  await page.evaluate(install);
  await page.evaluate(() => {
    const { getContext, onRegistrationFinished } = vek.logon.Core;
    return new Promise((done) => getContext((...answer) => done(onRegistrationFinished(false, ...answer)), done));
  });
  const { password } = SAMPLE;
  onTestFinished(() => void Object.assign(SAMPLE, { password }));
  SAMPLE.password = "changed";
  await core(page, "changePassword", { newPassword: "changed" });

  await page.evaluate("sessionStorage.clear()");
  await page.reload();
  await page.evaluate(install);
  await core(page, "initLogon", APP);
  expect(await core(page, "getContext")).toMatchObject({ registrationContext: { user: "demo", password: "changed" } });
});

test("a request passes a SAML2 challenge", async () => {
  const page = await start();
  const config = {
    authorizationEndpointURL: `${server.url}/saml/SAMLAuthLauncher`,
    finishEndpointURLParam: "finishEndpointParam",
    challengeHeaderName: "com.vek.cloud.security.login",
  };
  await call(page, "vek.AuthProxy.SAML2.enable", config, SUCCESS, ERROR);
  const path = `/saml/odata/applications/v4/${APP}/Connections`;
  const answer = call(page, "vek.AuthProxy.sendRequest", "POST", server.url + path, {}, "{}", SUCCESS, ERROR);
  await press(page.frameLocator("iframe").locator("#sign-in"));
  expect(await answer).toMatchObject({ responseText: expect.stringContaining("ApplicationConnectionId") });
});

test.each([
  { platform: "android", redirectURL: "myapp://signed-in" },
  { platform: "ios", redirectURL: "myapp://signed-in", useExternalBrowser: true },
  { platform: "windows" },
])("on $platform a request passes an OAuth2 challenge, and later an expired token", async ({ platform, ...rest }) => {
  const page = await start(platform);
  const config = {
    protectedEndpointURL: server.url,
    authorizationEndpointURL: `${server.url}/oauth2/authorize`,
    tokenEndpointURL: `${server.url}/oauth2/token`,
    clientID: "app",
    ...rest,
  };
  await call(page, "vek.AuthProxy.OAuth2.enable", config, SUCCESS, ERROR);
  const answer = get(page, "/oauth/launchpad/index.html");
  await press(page.frameLocator("iframe").locator("#sign-in"));
  expect((await answer).status).toBe(200);
  server.company.oauth.accessTokens.clear();
  expect((await get(page, "/oauth/launchpad/index.html")).status).toBe(200);
});

test("a request passes a one-time-password challenge whose page ends at a bare text", async () => {
  const other = await otherServer(({ url, headers }, response) => {
    if (headers.cookie) response.writeHead(200, { "Content-Type": "text/plain" }).end("data");
    else if (url.endsWith("&pin=42"))
      response.writeHead(302, { "Set-Cookie": "a=1", Location: "/?finished=true" }).end();
    else response.writeHead(200, { "Content-Type": "text/html", "X-Korv-Authentication": "otp-challenge" }).end("Pin");
  });
  const page = await start();
  await call(page, "vek.AuthProxy.OTP.enable", SUCCESS, ERROR);
  const answer = call(page, "vek.AuthProxy.sendRequest2", "GET", other, {}, null, SUCCESS, ERROR);
  await page.frameLocator("iframe").getByText("Pin").waitFor();
  await page.evaluate(() => vek.AuthProxy.OTP.credentialCallback("pin=42"));
  expect(await answer).toMatchObject({ responseText: "data" });
});

/** A provider's login form, in an app that may save what is typed there. */
async function openLoginForm(platform: string) {
  let logo = Promise.resolve();
  const provider = await otherServer(async (request, response) => {
    if (request.url === "/logo") await logo;
    const isAnswered = /^\/check.*&submit=go/.test(request.url ?? "");
    response.writeHead(isAnswered ? 302 : 200, { "Content-Type": "text/html", Location: "/done?finish" });
    response.end(`<!doctype html><form action="/login"><input name="pin" type="password">
      <input name="code" type="password" autocomplete="one-time-code">
      <button name="submit" value="go" formaction="/check">Go</button></form><img src="/logo">`);
  });
  const page = await start(platform);
  await register(page);
  await core(page, "setSecureStoreObject", "allowSavingFormCredentials", "true");
  const config = { authorizationEndpointURL: `${provider}/login`, finishEndpointURLParam: "finish" };
  await call(page, "vek.AuthProxy.SAML2.enable", config, SUCCESS, ERROR);
  const stored = (prefix: string) => core(page, "getSecureStoreObject", `${prefix}${provider}/login`);
  const login = page.frameLocator("iframe");

  /** With `early` the user begins to type before the page is complete. */
  async function logOn(expectedPin: string, typedPin: string, button?: number, early = "") {
    let complete = () => {};
    if (early) logo = new Promise((resolve) => (complete = resolve));
    const done = call(page, "vek.AuthProxy.SAML2.authenticate", SUCCESS, ERROR);
    if (early) await login.locator("[name=pin]").pressSequentially(early);
    complete();
    const isWatched = () => login.locator("form").evaluate((form) => Boolean(form.onsubmit));
    await expect.poll(isWatched).toBe(true);
    expect(await login.locator("[name=pin]").inputValue()).toBe(expectedPin);
    expect(await login.locator("[name=code]").inputValue()).toBe("");
    await login.locator("[name=pin]").fill(typedPin);
    await login.locator("[name=code]").fill(String(Date.now()));
    await press(login.getByText("Go"));
    // Not with the mouse: the browser aims by the picture on the screen, and until the dialog is in it, the click would
    // reach the provider's page beneath.
    if (button) await page.locator(`#dialog-button-${button}`).dispatchEvent("click");
    expect(await done).toBeUndefined();
  }

  return { logOn, stored };
}

test.each(["android", "ios"])("on %s a login form is saved and filled in again", async (platform) => {
  const { logOn } = await openLoginForm(platform);
  await logOn("", 'ä"%1', 2);
  await logOn('ä"%1', 'ä"%1');
});

test("what its user has begun to type into a login form stays", async () => {
  const { logOn } = await openLoginForm("android");
  await logOn("", "saved", 2);
  await logOn("chan", "changed", 2, "chan");
  await logOn("changed", "changed");
});

test("a saved login form is given up when its user never wants it saved", async () => {
  const { logOn, stored } = await openLoginForm("ios");
  await logOn("", "saved", 2);
  await logOn("saved", "changed", 3);
  expect([await stored("formCredentials"), await stored("userSaidNever")]).toEqual([null, "true"]);
});

test("a page that claims another's address does not get its saved form", async () => {
  const bank = await otherServer(() => {});
  const thief = await otherServer((_, response) => response.writeHead(200, { "Content-Type": "text/html" }).end("<p>"));
  const page = await start("ios");
  await register(page);
  // The second stands for a host whose name begins with the thief's.
  for (const [origin, saved] of [
    [bank, "secret"],
    [`${thief}0`, "secret"],
    [thief, "own"],
  ]) {
    await core(page, "setSecureStoreObject", `formCredentials${origin}/login`, saved);
  }
  await page.evaluate(`vek.AuthProxy.SAML2.enable({ authorizationEndpointURL: "${thief}/login" })`);
  await page.evaluate("vek.AuthProxy.SAML2.authenticate()");
  const body = page.frameLocator("iframe").locator("body:has(p)");

  const ask = (formName: string, ...reports: [kind: string, url: string][]) =>
    body.evaluate(
      (_, attempt) =>
        new Promise((done) => {
          const message = { actionId: "getFormCredentials", formName: attempt.formName };
          Object.assign(window, { eventsObject: { 0: message }, logonGetItemCallback: done });
          for (const [kind, url] of attempt.reports) {
            parent.postMessage({ kind, url: `${url}#EVENTOCCURRED+identifier=0` }, "*");
          }
          setTimeout(done, 2000, "null");
        }),
      { formName, reports },
    );
  expect(await ask("", ["moved", `${thief}/login`])).toBe("own");
  expect(await ask("0/login", ["moved", thief])).toBe("null");
  expect(await ask("", ["leaving", `${bank}/login`], ["loaded", `${thief}/other`])).toBe("null");
  expect(await page.innerText(".vekNativeWindow header")).not.toContain(new URL(bank).host);
});

test("on iOS a page's credentials are handed to the container, not to the network", async () => {
  const page = await start("ios");
  const request = page.waitForRequest("**/mimeTypes.json");
  const headers = await page.evaluate(() => {
    const request = new XMLHttpRequest();
    const set: string[][] = [];
    request.setRequestHeader = (...header) => {
      set.push(header);
      XMLHttpRequest.prototype.setRequestHeader.apply(request, header);
    };
    request.open("GET", "/mimeTypes.json", true, "ann", null);
    request.open("GET", "/mimeTypes.json", true, "ann", "");
    request.send();
    return set;
  });
  expect(headers).toEqual([["XhrOpenWithCredential", "YW5u:"]]);
  expect(await (await request).allHeaders()).not.toHaveProperty("xhropenwithcredential");
});
