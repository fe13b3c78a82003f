/*
 * Drives one passcode's whole life through a device opened for each platform: register, unlock
 * after a reload, change, lock and unlock again. The steps build on each other, since the passcode
 * set in the first part is the one that the later parts enter. Input goes into the iframe that
 * shows the logon page, and the answers come back through the device's named events.
 */
import { expect, test } from "vitest";
import { PASSCODE } from "../container/native";
import { press } from "../page";
import { openDevice } from "./device";

const OTHER_PASSCODE = "Battery-staple-2";

test.each(["android", "ios", "windows"])(
  "on %s a user registers, sets a passcode, unlocks and changes it, all in the real window",
  async (platform) => {
    const device = await openDevice(platform);
    const screen = device.page.frameLocator("iframe");
    const start = async () => {
      // The trailing undefined keeps the evaluation from handing the bench, with the view class in
      // it, back to the test.
      await device.page.evaluate(() => Object.assign(bench, { view: vek.logon.LogonJsView }) && undefined);
      await device.start({ https: false });
    };
    // Fills only the fields named and then presses OK, so a second call can correct one field and
    // leave the others as they stand.
    const enter = async (values: Record<string, string>) => {
      for (const [id, value] of Object.entries(values)) await screen.locator(`#${id}-inner`).fill(value);
      await press(screen.locator("#button_ok"));
    };
    const acknowledge = async (words: string) => {
      const dialog = screen.locator(".korvLogonDialog", { hasText: words });
      await press(dialog.locator("button"));
      await dialog.waitFor({ state: "detached" });
    };

    await start();
    await enter({ user: "demo", password: "wrong" });
    await acknowledge("The user name or the password");
    await enter({ password: "Demo-4711!" });
    await enter({ Password_item: PASSCODE, Password_confirm_item: PASSCODE });
    const [registered] = await device.hears("success");

    await device.page.reload();
    await start();
    for (const wrong of ["wrong", "wrong again"]) {
      await enter({ Password_item: wrong });
      await screen.locator("#Password_item-inner[aria-invalid=true]:focus").waitFor();
    }
    await enter({ Password_item: PASSCODE });
    // The same connection id as at registration shows that the stored registration was unlocked
    // and no new one made.
    expect(await device.hears("success")).toMatchObject([
      { applicationConnectionId: registered.applicationConnectionId },
      false,
    ]);

    await device.call("managePasscode");
    await enter({ input_old_passcode: "wrong", Password_item: OTHER_PASSCODE, Password_confirm_item: OTHER_PASSCODE });
    await screen.locator("#input_old_passcode-inner[aria-invalid=true]:focus").waitFor();
    // The new passcode is not typed again: both of its fields have to keep their text after the
    // refusal.
    await enter({ input_old_passcode: PASSCODE });
    await device.hears("managePasscode");
    await device.call("lock");
    await device.hears("lock");
    await device.call("unlock");
    await enter({ Password_item: OTHER_PASSCODE });
    await device.hears("unlock");
    expect(await device.page.locator("iframe").count()).toBe(0);
  },
  120_000,
);
