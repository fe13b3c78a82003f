import type { Route } from "playwright-core";
import { expect, test } from "vitest";
import { press } from "../page";
import { LAUNCHPAD, newUser, registeredUser } from "./user";

const DARK = "vekUiTheme-vek_glassmere";

test("in a dark, German app the toolbar leads to the log, and the settings clear log and cache", async () => {
  const user = await newUser({ platform: "ios", locale: "de", config: { theme: "vek_glassmere" } });
  const { page, screen } = user;
  await page.setViewportSize({ width: 390, height: 800 });
  await screen.locator(`html.${DARK} #button_log_in`).waitFor();
  await user.signInWith(LAUNCHPAD);
  await user.setPasscode();
  await press(screen.locator(`html.${DARK} #continue`));
  await user.arrives();

  await page.evaluate(() => {
    vek.ui.getCore().applyTheme("vek_glassmere");
    vek.Logger.error("<b>Pump 4</b>");
    vek.Toolbar.show();
  });
  await page.getByRole("button", { name: "Aktualisieren" }).waitFor();
  const tops = await page
    .getByRole("toolbar", { name: "Werkzeugleiste" })
    .getByRole("button")
    .evaluateAll((all) => all.map((each) => each.getBoundingClientRect().top));
  expect(new Set(tops).size).toBe(1);
  await page.click("#toolbar-view_log");
  await screen.locator(`html.${DARK}[lang=de]`).getByRole("cell", { name: "<b>Pump 4</b>" }).waitFor();
  const mail = page.waitForEvent("download");
  await press(screen.getByRole("button"));
  expect((await mail).suggestedFilename()).toBe("log.txt");

  const log = () => page.evaluate(() => new Promise((done) => vek.Logger.getFormattedLog(done)));
  await user.pressSetting("ClearLog");
  await page.click("#dialog-button-1");
  await expect.poll(log).not.toContain("Pump 4");
  // The viewer has shown a copy.
  await expect.poll(() => page.evaluate(() => container.files.list(container.files.dataFolder))).toEqual([]);

  await page.evaluate(`{
    const { exec } = container;
    globalThis.actions = [];
    container.exec = (...call) => actions.push(call[3]) && exec(...call);
  }`);
  await page.locator("#setting-ClearBrowserCache").press("Enter");
  await page.click("#dialog-button-1");
  await page.getByRole("alertdialog", { name: "Cache geleert" }).waitFor();
  expect(await page.evaluate("actions")).toContain("clearCache");
  expect([await user.preference("ClearLog"), await user.preference("ClearBrowserCache")]).toEqual([false, false]);
});

test("a wrong current passcode is told at its field, and near the limit with the attempts that are left", async () => {
  const user = await newUser({ config: { nuvraURL: LAUNCHPAD, passcodePolicy: { retryLimit: "5" } } });
  const { page, screen } = user;
  await user.finishSetUp();
  await user.pressSetting("ManagePasscode");
  for (const id of ["Password_item", "Password_confirm_item"])
    await screen.locator(`#${id}-inner`).fill("Another-one-2");
  const old = screen.locator("#input_old_passcode-inner");
  const complaint = () => screen.locator("#input_old_passcode-error").innerText();
  for (const expected of ["isn't right. Try again.", "removed from this device: 3"]) {
    await old.fill("mistyped");
    await user.press("button_ok");
    await expect.poll(complaint).toContain(expected);
  }
  await expect.poll(() => old.evaluate((input) => document.activeElement === input)).toBe(true);
  await page.reload();
  await user.unlock("mistyped");
  await user.sees("removed from this device: 2");
  await user.unlock();
  await user.arrives();
});

test("who wants to change the passcode where its screen can't be loaded is told so", async () => {
  const user = await registeredUser();
  await user.page.context().setOffline(true);
  await user.pressSetting("ManagePasscode");
  const notice = user.page.getByRole("alertdialog", { name: "Passcode" });
  expect(await notice.innerText()).toContain("Check your connection");
});

test("on Windows the toolbar's help shows the tips, and leads back to the page", async () => {
  const user = await registeredUser({ platform: "windows" });
  await user.page.getByRole("heading", { name: "My work" }).dblclick();
  await user.page.click("#toolbar-help");
  await user.sees("Double-tap an empty spot");
  await user.press("continue");
  await user.page.locator(".vekNativeWindow").waitFor({ state: "detached" });
  await user.page.click("#tile-notes");
});

test("while the app is reset, however long the server takes, nothing more can be typed into it", async () => {
  const user = await registeredUser();
  const { page } = user;
  await page.click("#tile-notes");
  await page.fill("#note-inner", "Gate 7");
  const withdrawal = new Promise<Route>((asked) =>
    page.route("**/local/relay", (route) =>
      route.request().headers()["x-relay"].includes("DELETE") ? asked(route) : route.continue(),
    ),
  );
  await page.evaluate(() => vek.NuvraClient.resetSettings());
  await page.getByRole("progressbar", { name: "Please wait" }).waitFor();
  await page.keyboard.press("Escape");
  await page.evaluate(() => document.getElementById("note-inner")?.focus());
  await page.keyboard.type("8");
  expect(await page.inputValue("#note-inner")).toBe("Gate 7");
  await (await withdrawal).abort();
  await user.press("button_log_in");
});

test.each([
  ["ResetSettings", "Reset app"],
  ["DeleteUser", "Delete user"],
])("%s tells of data that can't be removed, and removes them when the user tries again", async (key, title) => {
  const user = await newUser({
    platform: "ios",
    config: { nuvraURL: LAUNCHPAD, nuvraURLIsKorv: true, multiUser: true },
  });
  const { page } = user;
  await user.register();
  await user.screen.locator("#input_user_id-inner").fill("Ines");
  await user.finishSetUp();
  await page.evaluate(`{
    const { clear } = IDBObjectStore.prototype;
    IDBObjectStore.prototype.clear = () => { throw new Error("full"); };
    globalThis.mend = () => { IDBObjectStore.prototype.clear = clear; };
  }`);
  await user.pressSetting(key);
  await page.click("#dialog-button-1");
  const notice = page.getByRole("alertdialog", { name: title }).filter({ hasText: "could not be removed" });
  await notice.waitFor();
  await page.evaluate("mend()");
  await notice.getByRole("button", { name: "Try again" }).click();
  await user.screen.locator("#user-inner").waitFor();
});
