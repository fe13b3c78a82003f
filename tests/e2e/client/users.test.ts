import { expect, test } from "vitest";
import { press, server } from "../page";
import { newUser } from "./user";

const SAML_LAUNCHPAD = `${server.url}/saml/launchpad/index.html`;

test("a second tab leaves the first one's user signed on until another user comes, who never gets that session", async () => {
  const user = await newUser({ platform: "ios" });
  const { page } = user;
  const isSignedOn = async () => (await (await page.request.get(SAML_LAUNCHPAD)).text()).includes("launchpad.css");
  await user.signInWith(`${SAML_LAUNCHPAD}?authtype=saml2.web.post&telvarroute=/saml&multiuser=true`);
  await user.press("sign-in");
  await user.screen.locator("#input_user_id-inner").fill("Ines");
  await user.setPasscode();
  await user.press("continue");
  await user.arrives(SAML_LAUNCHPAD);

  await page.context().addInitScript(() => {
    globalThis.containerConfig = { platform: "ios" };
  });
  const [otherTab] = await Promise.all([
    page.waitForEvent("popup"),
    page.evaluate(() => void container.openBrowser(container.webRoot, "_system")),
  ]);
  const screen = otherTab.frameLocator(".vekNativeWindow:last-of-type iframe");
  const addUser = screen.getByRole("button", { name: "Add a user" });
  await addUser.waitFor();
  expect([await isSignedOn(), page.url()]).toEqual([true, expect.stringContaining(SAML_LAUNCHPAD)]);
  await press(addUser);
  await page.waitForURL(`${server.url}/index.html`);
  await screen.locator("#sign-in").waitFor();
  await expect.poll(isSignedOn).toBe(false);

  await page.bringToFront();
  await user.unlock();
  await user.press("sign-in");
  await user.arrives(SAML_LAUNCHPAD);
  expect(await screen.locator("#sign-in").isVisible()).toBe(true);
});

test("who comes next on a shared device gets neither the views nor the filters of the user before", async () => {
  const user = await newUser({ platform: "ios" });
  const { page, screen } = user;
  const signOn = async (name: string) => {
    await user.press("sign-in");
    await screen.locator("#input_user_id-inner").fill(name);
    await user.setPasscode();
  };
  const nameOfViews = () => page.evaluate("vek.brelm.Container.getUser().getId()");
  await user.signInWith(`${SAML_LAUNCHPAD}?authtype=saml2.web.post&telvarroute=/saml&multiuser=true`);
  await signOn("Ines");
  await user.press("continue");
  await user.arrives(SAML_LAUNCHPAD);
  const first = await nameOfViews();
  await page.evaluate(() => sessionStorage.setItem("filter", "Nordhavn"));
  await page.evaluate(() => vek.logon.Core.deactivateCurrentUser(String, String));
  await press(screen.getByRole("button", { name: "Add a user" }));
  await signOn("Tomás");
  await user.arrives(SAML_LAUNCHPAD);
  expect([first, await nameOfViews()]).not.toContain("");
  expect(await nameOfViews()).not.toBe(first);
  expect(await page.evaluate(() => sessionStorage.getItem("filter"))).toBeNull();
});
