import { expect, test, vi } from "vitest";
import { server } from "../page";
import { newUser, WAIT } from "./user";

vi.setConfig({ testTimeout: 180_000 });

const SAML_LAUNCHPAD = `${server.url}/saml/launchpad/index.html`;

test("a second tab leaves the first one's user signed on until another user takes over, and then ends that page", async () => {
  const user = await newUser({ platform: "ios" });
  const { page } = user;
  const isSignedOn = async () => (await (await page.request.get(SAML_LAUNCHPAD)).text()).includes("launchpad/start");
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
  await expect.poll(isSignedOn, WAIT).toBe(false);
});
