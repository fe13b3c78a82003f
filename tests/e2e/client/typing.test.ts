// A background read may end in a sign-on page while somebody types for an app.
import { expect, onTestFinished, test } from "vitest";
import { Accounts, SAMPLE } from "../../../server/company/Accounts.js";
import { server } from "../page";
import { newUser, registeredUser, type User } from "./user";

/** What the field holds of a note that is typed on while the field comes up. */
async function typeOn({ page, screen }: User, endSession: () => void, field: string) {
  await page.click("#tile-notes");
  await page.click("#note-inner");
  await page.keyboard.type("Gate 7");
  endSession();
  await page.evaluate(() => container.fireDocumentEvent("resume"));
  await page.keyboard.type("x".repeat(60), { delay: 50 });
  await page.locator(".vekNativeWindow").waitFor();
  return screen.locator(field).inputValue();
}

test("what is typed for an app when the company password is refused gets into no password field", async () => {
  const user = await registeredUser();
  await user.page.evaluate(() => new Promise((done, fail) => vek.Settings.getConfigPropertyMap(done, fail)));
  const { password } = SAMPLE;
  onTestFinished(() => {
    SAMPLE.password = password;
  });
  const change = () => {
    SAMPLE.password = "Spring-2027";
  };
  expect(await typeOn(user, change, "#Password_item-inner")).toBe("");
});

test("what is typed for an app when its session ends gets into no sign-on page", async () => {
  const launchpad = `${server.url}/saml/launchpad/index.html`;
  const user = await newUser();
  await user.signInWith(`${launchpad}?authtype=saml2.web.post&telvarroute=/saml`);
  await user.press("sign-in");
  await user.finishSetUp(launchpad);
  const end = () => {
    const accounts = new Accounts();
    const signOn = accounts.signOn.bind(accounts);
    accounts.signOn = (exchange, purpose) => {
      const html = exchange.html.bind(exchange);
      const focus = '<script>password.value = ""; password.focus()</script>';
      exchange.html = (status: number, page: string) => html(status, page + focus);
      return signOn(exchange, purpose);
    };
    server.company.accounts = accounts;
  };
  expect(await typeOn(user, end, "#password")).toBe("");
});
