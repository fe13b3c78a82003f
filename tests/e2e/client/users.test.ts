import { expect, onTestFinished, test } from "vitest";
import { SAMPLE } from "../../../server/company/Accounts.js";
import { server } from "../page";
import { newUser, registeredUser } from "./user";

const SAML_LAUNCHPAD = `${server.url}/saml/launchpad/index.html`;

test("a second tab leaves the first one's user signed on until another user takes over, and then ends that page", async () => {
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
  await addUser.click();
  await page.waitForURL(`${server.url}/index.html`);
  await screen.locator("#sign-in").waitFor();
  await expect.poll(isSignedOn).toBe(false);
});

test("who comes next on a shared device gets neither the views nor the filters of the user before", async () => {
  const user = await newUser({ platform: "ios" });
  const { page, press, screen } = user;
  const signOn = async (name: string) => {
    await press("sign-in");
    await screen.locator("#input_user_id-inner").fill(name);
    await user.setPasscode();
  };
  const nameOfViews = () => page.evaluate("vek.brelm.Container.getUser().getId()");
  await user.signInWith(`${SAML_LAUNCHPAD}?authtype=saml2.web.post&telvarroute=/saml&multiuser=true`);
  await signOn("Ines");
  await press("continue");
  await user.arrives(SAML_LAUNCHPAD);
  const first = await nameOfViews();
  await page.evaluate(() => sessionStorage.setItem("filter", "Nordhavn"));
  await page.evaluate(() => vek.logon.Core.deactivateCurrentUser(String, String));
  await screen.getByRole("button", { name: "Add a user" }).click();
  await signOn("Tomás");
  await user.arrives(SAML_LAUNCHPAD);
  expect([first, await nameOfViews()]).not.toContain("");
  expect(await nameOfViews()).not.toBe(first);
  expect(await page.evaluate(() => sessionStorage.getItem("filter"))).toBeNull();
});

test("after a change of the company password the start asks for the new one, and takes none that is refused", async () => {
  const user = await registeredUser();
  const { page, screen } = user;
  const { password } = SAMPLE;
  onTestFinished(() => void Object.assign(SAMPLE, { password }));
  SAMPLE.password = "Spring-2027";
  await page.goto("/");
  await user.unlock();
  await user.sees("Update your password");
  const enter = async (changed: string) => {
    for (const id of ["Password_item", "ConfirmPassword_item"]) await screen.locator(`#${id}-inner`).fill(changed);
    await user.press("button_ok");
  };
  await enter("Spring-2026");
  await user.sees("The server doesn't accept this password.");
  await user.acknowledge();
  await enter(SAMPLE.password);
  await user.arrives();
  const read = () => new Promise((done, fail) => vek.Settings.getConfigProperty(done, fail, "ApplicationConnectionId"));
  expect(await page.evaluate(read)).toMatch(/./);
});
