import { expect, test, vi } from "vitest";
import { type FakeBrowser, openApp } from "../app";

async function start(platform = "android") {
  const app = await openApp(["logon"], platform);
  const view = app.vek.logon.LogonJsView;
  const shown: unknown[][] = [];

  /** Plays the logon page: runs the injected scripts and announces an event. */
  const send = (actionId: string, info?: unknown, browser = app.browsers.at(-1) as FakeBrowser, url = browser.url) => {
    const page = { eventsObject: { 7: { actionId, info } } };
    const note = (...values: unknown[]) => void shown.push(values);
    browser.executeScript.mockImplementation(({ code }, done) => {
      const result = new Function("window", "showScreen", "showNotification", `return ${code}`)(page, note, note);
      done?.([result]);
    });
    const payload = info === undefined ? "" : `+${encodeURIComponent(JSON.stringify(info))}`;
    const fragment = platform === "windows" ? actionId + payload : "EVENTOCCURRED+identifier=7";
    browser.report("loadstart", `${url}#${fragment}`);
    browser.report("loadstop", `${url}#${fragment}`);
  };
  const close = (skipCancel?: boolean, owner?: string) =>
    new Promise<void>((closed) => view.close(closed, skipCancel, owner));
  return { ...app, view, shown, send, close };
}

test.each(["android", "ios", "windows"])(
  "%s: the latest screen is sent, and its events arrive once",
  async (platform) => {
    const { view, browsers, shown, send } = await start(platform);
    const onsubmit = vi.fn();
    expect(view.showNotification("KEY")).toBe(false);
    view.showScreen("SCR_REGISTRATION", {}, { registrationContext: { custom: { theme: "a&b#c" } } });
    view.showScreen(
      "SCR_UNLOCK",
      { onsubmit },
      { registrationContext: { user: "ann" }, policyContext: { minLength: 4 } },
    );
    expect(browsers.map(({ url }) => new URL(url).searchParams.get("vek-theme"))).toEqual(["a&b#c"]);
    send("READY");
    view.showNotification("", '");\n\\');
    expect(shown).toEqual([
      [
        { viewID: "enterPasscode", style: "nuvra" },
        { user: "ann", policyContext: { minLength: 4 } },
      ],
      [null, '");\n\\', null, null],
    ]);
    send("SUBMIT", { unlockPasscode: "a+b #C%" });
    send("SUBMIT", { unlockPasscode: "forged" }, browsers[0], "https://other.test/korv/logon/ui/iab.html");
    expect(onsubmit.mock.calls).toEqual([[{ unlockPasscode: "a+b #C%" }]]);
  },
);

test("a long payload on Windows comes through the local storage, and does not stay there", async () => {
  const { view, browsers, send } = await start("windows");
  const oncancel = vi.fn();
  view.showScreen("SCR_UNLOCK", { oncancel });
  send("READY");
  localStorage.setItem("iabpayload", "#CANCEL+%7B%22a%22%3A1%7D");
  send("SUBMIT&iabpayload");
  expect([oncancel.mock.calls, localStorage.getItem("iabpayload")]).toEqual([[[{ a: 1 }]], null]);
  for (const fragment of ["CANCEL+{", "CANCEL+%", "cancel"])
    browsers[0].report("loadstart", `${browsers[0].url}#${fragment}`);
  expect(oncancel).toHaveBeenCalledOnce();
  localStorage.setItem("iabpayload", "#SUBMIT");
  view.close();
  expect(localStorage.getItem("iabpayload")).toBeNull();
});

test("a close is a cancel unless that is skipped, and is for the screen's owner only", async () => {
  const { view, send, close } = await start();
  const oncancel = vi.fn();
  view.showScreen("consent", { oncancel }, {}, "usage");
  send("READY");
  await close(true);
  expect(view.isClosed()).toBe(false);
  await close(true, "usage");
  expect([view.isClosed(), oncancel.mock.calls]).toEqual([true, []]);
  view.showScreen("consent", { oncancel });
  send("READY");
  await close();
  expect(oncancel.mock.calls).toEqual([[]]);
});

test("while the window opens or closes, nobody is left waiting", async () => {
  const { view, browsers, shown, send, close } = await start("ios");
  const [oncancel, onerror] = [vi.fn(), vi.fn()];
  view.showScreen("failing", { oncancel, onerror });
  browsers[0].report("loaderror", browsers[0].url, { code: -999 });
  browsers[0].report("loaderror", browsers[0].url, { code: -6 });
  expect([view.isClosed(), onerror.mock.calls]).toMatchObject([true, [[{ code: -6 }]]]);

  view.showScreen("closed early", { oncancel });
  browsers[1].close();
  await expect.poll(() => oncancel).toHaveBeenCalledOnce();

  view.showScreen("replaced", {});
  const replacedClose = close();
  view.showScreen("replaced too", {});
  await replacedClose;
  const closes = [close(), close()];
  expect(view.isClosed()).toBe(false);
  send("READY");
  await Promise.all(closes);

  view.showScreen("first", {});
  send("READY");
  vi.spyOn(browsers[3], "close").mockImplementation(() => {});
  view.close();
  view.showScreen("second", {});
  browsers[3].report("exit");
  send("READY");
  expect(shown).toMatchObject([
    [{ viewID: "first" }, ""],
    [{ viewID: "second" }, ""],
  ]);
});

test("a hook or a disabled passcode answers without a window", async () => {
  const { view, browsers } = await start();
  const onsubmit = vi.fn();
  const context = (disablePasscode: string) => ({ registrationContext: { custom: { disablePasscode } } });
  view.onShowScreen = (id) => id === "SCR_REGISTRATION";
  for (const id of ["SCR_REGISTRATION", "SCR_UNLOCK", "SCR_SET_PASSCODE_MANDATORY"]) {
    view.showScreen(id, { onsubmit }, context("true"));
  }
  expect(onsubmit.mock.calls).toMatchObject([
    [{ unlockPasscode: view.upgradeUnlockPasscode }],
    [{ passcodeEnabled: false }],
  ]);
  expect(browsers).toEqual([]);
  view.showScreen("SCR_UNLOCK", { onsubmit }, context("false"));
  expect(browsers).toHaveLength(1);
});
