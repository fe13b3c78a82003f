import type { BrowserContextOptions, Page } from "playwright-core";
import { expect, onTestFinished } from "vitest";
import type { AppConfig } from "../../../src/plugins/dortex-plugin-nuvraclient/www/configuration/appConfig";
import { keep } from "../keep";
import { newPage, press, server } from "../page";
import { stepsOn } from "./steps";

const { connections } = server.company.platform;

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

/** Someone who opens the freshly installed client. */
export async function newUser(app?: App) {
  const user = await userOf(app);
  await user.page.goto("/");
  return user;
}

/** With an empty window. An error that nobody catches fails the test. */
async function userOf({ config, platform, locale, lacks = [], beside }: App = {}, options?: BrowserContextOptions) {
  const errors: string[] = [];
  // First, since the last of these comes first: then the page has ended.
  onTestFinished(() => expect(errors).toEqual([]));
  const page = await (beside?.context().newPage() ?? newPage({ locale, ...options }));
  page.on("pageerror", (error) => errors.push(String(error.stack)));
  await page.addInitScript(
    (app) => {
      // Nobody looks at these pages, and the browser has no pictures to draw of them.
      const unseen = new CSSStyleSheet();
      unseen.replaceSync(":root { opacity: 0 }");
      if (window === top) document.adoptedStyleSheets.push(unseen);
      for (const name of app.lacks) Reflect.deleteProperty(globalThis, name);
      globalThis.containerConfig = { platform: app.platform };
      document.addEventListener("DOMContentLoaded", () =>
        Object.assign(globalThis.nuvra_client_appConfig ?? {}, app.config),
      );
    },
    { config, platform, lacks },
  );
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

    /**
     * Changes the server's rules for whoever has registered last. The client asks for them now and then, so that rules
     * given to the vault alone would not last.
     */
    async hearPasscodePolicy(policy: object) {
      Object.assign([...connections.values()].at(-1).PasscodePolicy, policy);
      await page.evaluate(
        () => new Promise((done, fail) => vek.logon.Core.checkServerPasscodePolicyUpdate(done, fail)),
      );
    },

    preference: (key: string) =>
      page.evaluate((name) => new Promise((done) => vek.AppPreferences.getPreferenceValue(name, done)), key),
  };
  return user;
}

export type User = Awaited<ReturnType<typeof newUser>>;

/** By the address and the app: what the browser and the server have of someone who has just set it up. */
const registrations = keep("registrations", () => new Map<string, Awaited<ReturnType<typeof copyRegistration>>>());

/**
 * Someone who sees the launchpad for the first time. In each process the first one goes through all screens before it,
 * and the others begin with a copy of what that one had then.
 */
export async function registeredUser(app: Omit<App, "beside"> = {}) {
  const kind = JSON.stringify([server.url, app]);
  const registration = registrations.get(kind);
  const user = await userOf(app, { storageState: registration?.storageState });
  const { page } = user;
  if (registration) {
    const { connection, session } = registration;
    // As the newest one.
    connections.delete(connection.ApplicationConnectionId);
    connections.set(connection.ApplicationConnectionId, structuredClone(connection));
    await page.goto("/local/leave");
    await page.evaluate((items) => Object.assign(sessionStorage, items), session);
  } else {
    await page.goto("/");
    await user.reachPasscode();
    await user.setPasscode();
    // In an empty page, what the client hands over to the launchpad's stays where it lies.
    const isLaunchpad = (url: URL) => url.searchParams.has("korvhomebuster");
    await page.route(isLaunchpad, (route) =>
      route.request().isNavigationRequest() ? route.fulfill({ contentType: "text/html", body: "" }) : route.continue(),
    );
    await user.press("continue");
    await page.waitForURL(isLaunchpad);
    await page.unroute(isLaunchpad);
    registrations.set(kind, await copyRegistration(page));
  }
  // The vault is open before the logon has ended, which needs the server for that, but on Windows.
  const logonEnds = app.platform !== "windows" && page.waitForResponse("**/local/cookies/share");
  await page.goto(`${LAUNCHPAD}?korvhomebuster=1`);
  await user.arrives();
  await logonEnds;
  return user;
}

async function copyRegistration(page: Page) {
  const { cookies, origins } = await page.context().storageState({ indexedDB: true });
  // The server knows browsers by another cookie, and each begins a session of its own.
  const handedOver = cookies.filter(({ name }) => name.startsWith("containerRun"));
  return {
    storageState: { cookies: handedOver.map((cookie) => ({ ...cookie, expires: -1 })), origins },
    session: await page.evaluate(() => ({ ...sessionStorage })),
    connection: structuredClone([...connections.values()].at(-1)),
  };
}
