/*
 * Lets a test play the user of the logon plugin without any real window. In the page, a bench
 * takes the place of the view: it keeps the current screen with its handlers, and records what
 * callbacks and document events deliver. On the test's side, the device object reaches into that
 * bench, waiting for a screen, calling its handlers, or taking entries out of the record. The
 * bench is made anew at every page load, so a reload empties the record.
 */
import { expect } from "vitest";
import type { ProvidedContext } from "../../../src/plugins/dortex-plugin-logon/www/common/modules/controller/types";
import type {
  LogonView,
  ScreenData,
  ScreenEvents,
} from "../../../src/plugins/dortex-plugin-logon/www/common/modules/screens/types";
import { APP, openContainer, PASSCODE } from "../container/native";
import { server } from "../page";

/** A presenter without a window, and the record of what callers and listeners have heard. */
interface Bench {
  view: LogonView;
  screen?: { id: string; events: ScreenEvents; data: ScreenData };
  /**
   * Entries stay in the order of arrival until hears takes them out, so whatever is left at the
   * end was not expected or came twice.
   */
  heard: [name: string, ...values: unknown[]][];
  hear(name: string): (...values: unknown[]) => void;
}

declare global {
  // It has to be var: let and const would not become members of globalThis.
  var bench: Bench;
}

/**
 * Playwright sends this function to the page as source text, so it can't use anything from outside
 * its own body.
 */
function setUpBench(): void {
  // A copy by JSON keeps later changes out of the record. It also turns undefined in a list into
  // null, so a callback called with undefined is heard as [null].
  const copy = <T>(value: T): T => JSON.parse(JSON.stringify(value));
  const hear =
    (name: string) =>
    (...values: unknown[]) =>
      bench.heard.push([name, ...copy(values)]);
  const view: LogonView = {
    showScreen(id, events, context = {}) {
      bench.screen = { id, events, data: copy(context.registrationContext ?? context) };
    },
    // Returns false and records nothing when no screen is open. Otherwise the new length of the
    // record makes it true.
    showNotification: (key) => Boolean(bench.screen && hear("notification")(key)),
    close(onClosed, skipCancel) {
      // The handler is picked up before the screen is cleared, but runs in a later task, so the
      // caller of close finishes first. Cancelling comes before onClosed.
      const oncancel = !skipCancel && bench.screen?.events.oncancel;
      bench.screen = undefined;
      setTimeout(() => {
        if (oncancel) oncancel();
        onClosed?.();
      });
    },
    isClosed: () => !bench.screen,
  };
  globalThis.bench = { view, heard: [], hear };
  for (const name of ["onVekLogonSuccess", "onVekResumeSuccess", "onVekResumeError", "onKorvPasswordChanged"]) {
    document.addEventListener(name, (event) => hear(name)((event as CustomEvent).detail.args));
  }
}

/** The logon plugin on the real core, vault and server. The test plays the user. */
export async function openDevice(platform = "android", morePlugins: string[] = []) {
  const { page, core } = await openContainer({
    platform,
    plugins: ["dortex-plugin-logon", "dortex-plugin-authproxy", ...morePlugins],
  });
  // The init script covers later loads, and the evaluate below covers the page that is already
  // open.
  await page.addInitScript(setUpBench);
  await page.evaluate(setUpBench);
  const { hostname, port } = new URL(server.url);

  const device = {
    page,
    core,

    // The bench's functions can't be sent to the page, so they are named inside it. An appConfig
    // that is passed replaces the default as a whole: without isForKorv in it, the start asks for
    // no registration.
    start: (korvConfig: ProvidedContext = {}, appConfig: object = { isForKorv: true }) =>
      page.evaluate(
        (context) =>
          vek.Logon.startLogonInit(
            { ...context, operation: { configSources: [], logonView: bench.view } },
            { onRegistrationSuccess: bench.hear("success"), onRegistrationError: bench.hear("error") },
          ),
        {
          appConfig: { appID: APP, ...appConfig },
          korvConfig: { serverHost: hostname, serverPort: port, ...korvConfig },
        },
      ),

    /** Calls an operation of `vek.Logon`, which is then heard of as "name" or as "name failed". */
    call: (name: string, ...args: unknown[]) =>
      page.evaluate(
        (call) =>
          Reflect.get(vek.Logon, call.name)(bench.hear(call.name), bench.hear(`${call.name} failed`), ...call.args),
        { name, args },
      ),

    async screen(id: string): Promise<ScreenData> {
      await expect.poll(() => page.evaluate(() => bench.screen?.id)).toBe(id);
      return page.evaluate(() => bench.screen?.data ?? {});
    },

    // Waits for the screen, then sends back its own data with the input laid over it, as a user
    // would who changes just those fields.
    async answer(id: string, input: ScreenData = {}, handler = "onsubmit") {
      const data = { ...(await device.screen(id)), ...input };
      await page.evaluate((sent) => Reflect.get(bench.screen?.events ?? {}, sent.handler)(sent.data), {
        handler,
        data,
      });
    },

    async closeWindow(id: string) {
      await device.screen(id);
      await page.evaluate(() => new Promise<void>((closed) => bench.view.close(closed)));
    },

    /** Waits for an entry of the record and takes it out. */
    // biome-ignore lint/suspicious/noExplicitAny: each caller hears values of its own
    async hears(name: string): Promise<any[]> {
      // Takes the first match only, so two equal events need two calls.
      await expect.poll(device.untaken).toContain(name);
      return page.evaluate((wanted) => {
        const index = bench.heard.findIndex(([each]) => each === wanted);
        return bench.heard.splice(index, 1)[0].slice(1);
      }, name);
    },

    untaken: () => page.evaluate(() => bench.heard.map(([name]) => name)),

    async register(passcode = PASSCODE) {
      await device.answer("SCR_REGISTRATION", { user: "demo", password: "Demo-4711!", https: "false" });
      await device.answer("SCR_SET_PASSCODE_OPT_ON", { passcode });
      return device.hears("success");
    },

    /** Returns once all flows that were queued before have ended. */
    async settle() {
      await device.call("unlock");
      await device.hears("unlock");
    },
  };
  return device;
}
