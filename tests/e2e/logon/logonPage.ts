import type { BrowserContextOptions } from "playwright-core";
import { expect, onTestFinished } from "vitest";
import type { PageEvent } from "../../../src/plugins/dortex-plugin-logon/www/common/modules/screens/types";
import { newPage } from "../page";

/** The logon page by itself. The test plays both the presenter and the user. */
export async function openLogonPage(query = "", options: BrowserContextOptions = {}, isFile = false) {
  const errors: string[] = [];
  // First, since the last of these comes first: then the page has ended.
  onTestFinished(() => expect(errors).toEqual([]));
  const page = await newPage({ viewport: { width: 360, height: 740 }, ...options });
  page.on("pageerror", (error) => errors.push(error.message));
  // As a file, the page could not load a module that its bundle lacks.
  page.on("request", (request) => /\/resources\/vek\/.*\.js$/.test(request.url()) && errors.push(request.url()));
  await page.goto(`${isFile ? new URL("../../../dist/www", import.meta.url) : ""}/korv/logon/ui/iab.html${query}`);
  await page.waitForURL(/#/);
  await page.evaluate("delete eventsObject[0]");

  const call = (name: string, ...values: unknown[]) => page.evaluate(`${name}(...${JSON.stringify(values)})`);
  const waiting = () => page.evaluate<PageEvent[]>("Object.values(eventsObject)");
  return {
    page,
    call,
    waiting,

    async show(screen: string | object, record: object | "" = {}) {
      await call("showScreen", typeof screen === "string" ? { viewID: screen } : screen, record);
      await page.waitForSelector("#vbox_outer, #korvLogon");
    },

    fill: (id: string, value: string) => page.fill(`#${id}-inner`, value),

    /** Waits for the next action, which has to be the only one, and ends the busy state as the presenter would. */
    async sent(): Promise<[string, unknown]> {
      await expect.poll(waiting).toHaveLength(1);
      const [{ actionId, info }] = await waiting();
      await page.evaluate("eventsObject = {}; resetScreen()");
      await page.waitForSelector(".vekMBusyDialog", { state: "hidden" });
      return [actionId, info];
    },

    /** Waits until a field has the focus and a complaint, and gives that. */
    async complaint(id: string) {
      await page.waitForSelector(`#${id}-inner[aria-invalid=true]:focus`);
      return page.textContent(`#${id}-error`);
    },
  };
}
