import { expect, test } from "vitest";
import { stepsOn } from "../client/steps";
import { LAUNCHPAD } from "../client/user";
import { newPage } from "../page";

/** It is sent as text. */
function adapt(): void {
  class AppWindow extends EventTarget {
    frame = document.createElement("iframe");
    loaded: Promise<unknown>;
    constructor(url: string) {
      super();
      const { frame } = this;
      const tell = () =>
        this.dispatchEvent(Object.assign(new Event("loadstop"), { url: frame.contentWindow?.location.href }));
      this.loaded = new Promise((done) => frame.addEventListener("load", done, { once: true }));
      frame.addEventListener("load", () => {
        frame.contentWindow?.addEventListener("hashchange", tell);
        tell();
      });
      Object.assign(frame, {
        src: container.makeAbsolute(url),
        className: `ownWindow ${container.curtain.layerClass}`,
      });
      frame.style.cssText = "position: fixed; inset: 0; width: 100%; height: 100%; background: white; z-index: 10000";
      document.body.append(frame);
    }
    executeScript({ code }: { code: string }, done?: (results: unknown[]) => void) {
      this.loaded.then(() =>
        done?.([(this.frame.contentWindow as unknown as { eval(code: string): unknown }).eval(code)]),
      );
    }
    show() {}
    close() {
      this.frame.remove();
      this.dispatchEvent(new Event("exit"));
    }
  }
  Object.assign(container, { openBrowser: (url: string) => new AppWindow(url) });
}

test("a container may show its windows within the page, where the unlock screen stands in front of a locked one", async () => {
  const page = await newPage();
  await page.route(/\/container(-first)?\.js$/, async (route) => {
    const response = await route.fetch();
    await route.fulfill({ response, body: `${await response.text()}\n(${adapt})();` });
  });
  const window = page.frameLocator(".ownWindow >> nth=-1");
  const user = stepsOn({
    press: (id) => window.locator(`#${id}`).click(),
    fill: (id, text) => window.locator(`#${id}`).fill(text),
  });
  await page.goto("/");
  await user.signInWith(LAUNCHPAD);
  await user.setPasscode();
  await window.locator("#continue").click();
  await page.locator("#tile-approvals").waitFor();
  await page.waitForFunction(() => vek.logon.Core.isInitialized());
  await page.reload();
  await window.locator("#Password_item-inner").waitFor();
  expect(await page.locator("#tile-approvals").isVisible()).toBe(false);
  await user.unlock();
  await page.locator("#tile-approvals").waitFor();
});
