import type { Page } from "playwright-core";
import { expect, onTestFinished } from "vitest";
import type { AppConfig } from "../../../src/plugins/dortex-plugin-nuvraclient/www/configuration/appConfig";
import { newPage, press, server } from "../page";
import { stepsOn } from "./steps";

export const LAUNCHPAD = `${server.url}/launchpad/index.html`;
export const KORV_LINK = `${LAUNCHPAD}?nuvraurliskorv=true`;

/** Of the local server. */
export const oauthConfig = (authorizationEndpoint: string) => ({
  "oauth2.authorizationEndpoint": authorizationEndpoint,
  "oauth2.tokenEndpoint": `${server.url}/oauth2/token`,
  "oauth2.clientID": "any",
  "oauth2.grantType": "authorization_code",
  "oauth2.redirectURL": `${server.url}/oauth2/callback`,
});

interface App {
  /** Changes to the built-in configuration. */
  config?: AppConfig;
  platform?: string;
  locale?: string;
  /** Globals that the browser lacks. */
  lacks?: string[];
  /** A window of the user's, beside which this one opens. */
  beside?: Page;
}

/** Someone who opens the freshly installed client. An error that nobody catches fails the test. */
export async function newUser({ config, platform, locale, lacks = [], beside }: App = {}) {
  const errors: string[] = [];
  // First, since the last of these comes first: then the page has ended.
  onTestFinished(() => expect(errors).toEqual([]));
  const page = await (beside?.context().newPage() ?? newPage({ locale }));
  page.on("pageerror", (error) => errors.push(String(error.stack)));
  await page.addInitScript(
    (app) => {
      for (const name of app.lacks) Reflect.deleteProperty(globalThis, name);
      globalThis.containerConfig = { platform: app.platform };
      document.addEventListener("DOMContentLoaded", () =>
        Object.assign(globalThis.nuvra_client_appConfig ?? {}, app.config),
      );
    },
    { config, platform, lacks },
  );
  await page.goto("/");
  const screen = page.frameLocator(".vekNativeWindow:last-of-type iframe");
  const pressId = (id: string) => press(screen.locator(`#${id}`));
  const fill = (id: string, text: string) => screen.locator(`#${id}`).fill(text);

  const user = {
    ...stepsOn({ press: pressId, fill }),
    page,
    /** What nobody has caught in the page. A test takes out what it expects. */
    errors,
    screen,
    press: pressId,
    sees: (text: string) => screen.getByText(text).first().waitFor(),

    async acknowledge() {
      const notice = screen.locator(".vekMDialog:has(button)");
      await notice.getByRole("button").click();
      await notice.waitFor({ state: "hidden" });
    },

    /** Waits until the launchpad is on show and the client has logged on in its page. */
    async arrives(address = LAUNCHPAD) {
      await page.waitForURL((url) => url.href.startsWith(`${address}?korvhomebuster=`));
      await user.isLoggedOn();
    },

    async isLoggedOn() {
      await page.locator("#tile-approvals").waitFor();
      await page.waitForFunction(() => vek.logon.Core.isInitialized());
      await page.evaluate(() => new Promise((done, fail) => vek.Logon.unlock(done, fail)));
    },

    /** The first steps of a start with an own server, up to the choice of a passcode. */
    async reachPasscode(link = KORV_LINK) {
      await user.signInWith(link);
      await user.register();
      await screen.locator("#Password_confirm_item-inner").waitFor();
    },

    /** The last steps of every first start. */
    async finishSetUp(address?: string) {
      await user.setPasscode();
      await pressId("continue");
      await user.arrives(address);
    },

    async pressSetting(key: string) {
      await page.getByRole("heading", { name: "My work" }).dblclick();
      await page.click("#toolbar-settings");
      await page.click(`#setting-${key}`);
    },

    preference: (key: string) =>
      page.evaluate((name) => new Promise((done) => vek.AppPreferences.getPreferenceValue(name, done)), key),
  };
  return user;
}

export type User = Awaited<ReturnType<typeof newUser>>;

export async function registeredUser(app?: App) {
  const user = await newUser(app);
  await user.signInWith(KORV_LINK);
  await user.register();
  await user.finishSetUp();
  return user;
}
