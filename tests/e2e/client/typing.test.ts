// A background read may end in a sign-on page while somebody types for an app.
import { expect, onTestFinished, test } from "vitest";
import { Accounts, SAMPLE } from "../../../server/company/Accounts.js";
import { server } from "../page";
import { newUser, registeredUser, type User } from "./user";

/** Types on in a note while the field comes up, which gets nothing of it. The client's clock only moves between letters. */
async function expectNothingIn(field: string, { page, screen }: User, endSession: () => void) {
  await page.click("#tile-notes");
  await page.click("#note-inner");
  await page.clock.install();
  await page.clock.pauseAt(Date.now() + 60_000);
  const type = async (letter: string) => {
    await page.keyboard.type(letter, { delay: 50 });
    await page.clock.runFor(50);
  };
  await type("G");
  endSession();
  await page.evaluate(() => container.fireDocumentEvent("resume"));
  const window = page.locator(".vekNativeWindow");
  while (!(await window.count())) await type("a");
  for (const letter of "te 7, and on to the ramp") await type(letter);
  await page.clock.resume();
  await expect.poll(() => screen.locator(field).inputValue()).toBe("");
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
  await expectNothingIn("#Password_item-inner", user, change);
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
  await expectNothingIn("#password", user, end);
});

test("what is typed for an app when a question comes up gets into the app, and answers nothing", async () => {
  const { page } = await registeredUser();
  await page.click("#tile-notes");
  await page.click("#note-inner");
  const type = (text: string) => page.keyboard.type(text, { delay: 50 });
  await type("Gate 7");
  await page.evaluate(() => vek.CacheManager._eventHandler({ type: "cacheinvalidated" }));
  await type(" and on to the ramp");
  expect(await page.inputValue("#note-inner")).toBe("Gate 7 and on to the ramp");
  await page.getByRole("alertdialog", { name: "App updated" }).waitFor();
});
