/*
 * Plays out what happens on a device that several people share, once Ines has signed on through a
 * link with multiuser=true and somebody else comes after her. A second user arrives either by "Add
 * a user" or by the list of users on the unlock screen, and the checks then look at the server's
 * session, the page's own storage and cache, unsaved input and the encrypted stores. The steps
 * within a test build on each other in one browser page, so their order matters. Spies on the
 * server are undone when their test ends.
 */
import { expect, onTestFinished, test, vi } from "vitest";
import { press, server } from "../page";
import { KORV_LINK, newUser } from "./user";

const SAML_LAUNCHPAD = `${server.url}/saml/launchpad/index.html`;

test("a second tab leaves the first one's user signed on until another user comes, who never gets that session", async () => {
  const user = await newUser({ platform: "ios" });
  const { page } = user;
  // Asks with the browser context's cookies but without touching the page. The launchpad's own
  // HTML names launchpad.css, so any other answer, such as a sign-on page, counts as signed off.
  const isSignedOn = async () => (await (await page.request.get(SAML_LAUNCHPAD)).text()).includes("launchpad.css");
  await user.signInWith(`${SAML_LAUNCHPAD}?authtype=saml2.web.post&telvarroute=/saml&multiuser=true`);
  await user.press("sign-in");
  await user.screen.locator("#input_user_id-inner").fill("Ines");
  await user.setPasscode();
  await user.press("continue");
  await user.arrives(SAML_LAUNCHPAD);

  // An init script runs only in documents loaded from now on, so the second tab finds its
  // configuration before its own scripts start, while the open page stays as it is.
  await page.context().addInitScript(() => {
    globalThis.containerConfig = { platform: "ios" };
  });
  // The wait for the popup has to begin before the call that opens it, or the event could pass
  // unnoticed.
  const [otherTab] = await Promise.all([
    page.waitForEvent("popup"),
    page.evaluate(() => void container.openBrowser(container.webRoot, "_system")),
  ]);
  const screen = otherTab.frameLocator(".vekNativeWindow:last-of-type iframe");
  const addUser = screen.getByRole("button", { name: "Add a user" });
  await addUser.waitFor();
  // This stands before the button is pressed, as opening the second tab alone must neither end the
  // session nor move the first tab.
  expect([await isSignedOn(), page.url()]).toEqual([true, expect.stringContaining(SAML_LAUNCHPAD)]);
  await press(addUser);
  await page.waitForURL(`${server.url}/index.html`);
  await screen.locator("#sign-in").waitFor();
  // Polled, because the sign-on button in the second tab doesn't prove that the server has ended
  // the session yet.
  await expect.poll(isSignedOn).toBe(false);

  await page.bringToFront();
  await user.unlock();
  await user.press("sign-in");
  await user.arrives(SAML_LAUNCHPAD);
  // Ines has a session again in the first tab, and the second must still ask who is there instead
  // of taking hers.
  expect(await screen.locator("#sign-in").isVisible()).toBe(true);
});

test("who comes next on a shared device gets neither views nor filters nor answers that the user before had", async () => {
  const user = await newUser({ platform: "ios" });
  const { page, screen } = user;
  const signOn = async (name: string) => {
    await user.press("sign-in");
    await screen.locator("#input_user_id-inner").fill(name);
    await user.setPasscode();
  };
  const nameOfViews = () => page.evaluate("vek.brelm.Container.getUser().getId()");
  let people = 0;
  // Bound before the spy takes the method's place. Called through the server afterwards, it would
  // reach the mock again and never end.
  const answer = server.company.answer.bind(server.company);
  const company = vi.spyOn(server.company, "answer").mockImplementation(async (exchange) => {
    if (exchange.path !== "/who-am-i") return answer(exchange);
    // The number grows with each request that reaches the server, while the browser may keep an
    // answer for 600 seconds.
    exchange.send(200, `person ${++people}`, { "cache-control": "private, max-age=600" });
    return true;
  });
  onTestFinished(() => company.mockRestore());
  const whoAmI = () => page.evaluate(async () => (await fetch("/who-am-i")).text());
  await user.signInWith(`${SAML_LAUNCHPAD}?authtype=saml2.web.post&telvarroute=/saml&multiuser=true`);
  await signOn("Ines");
  await user.press("continue");
  await user.arrives(SAML_LAUNCHPAD);
  const first = await nameOfViews();
  // A second request to the server would bring "person 2", so the repeated "person 1" shows that
  // the answer is in the browser's cache. Only then does "person 2" at the end show that the cache
  // isn't shared with the next user.
  expect([await whoAmI(), await whoAmI()]).toEqual(["person 1", "person 1"]);
  await page.evaluate(() => sessionStorage.setItem("filter", "Nordhavn"));
  // String serves as both callbacks, since it takes any argument and has no effect.
  await page.evaluate(() => vek.logon.Core.deactivateCurrentUser(String, String));
  await press(screen.getByRole("button", { name: "Add a user" }));
  await signOn("Tomás");
  await user.arrives(SAML_LAUNCHPAD);
  // An empty id would also differ from a real one, so the next check means something only if
  // neither is empty.
  expect([first, await nameOfViews()]).not.toContain("");
  expect(await nameOfViews()).not.toBe(first);
  expect(await page.evaluate(() => sessionStorage.getItem("filter"))).toBeNull();
  expect(await whoAmI()).toBe("person 2");
});

test.each(["ios", "windows"])(
  "whoever comes next on a shared device is told of work that would be lost, and signs on in a page of their own: %s",
  async (platform) => {
    const user = await newUser({ platform });
    const { page, screen } = user;
    const phone = page.getByLabel("Phone").first();
    const question = page.getByRole("alertdialog", { name: "Discard unsaved work?" });
    const register = async (name: string) => {
      await user.register();
      await screen.locator("#input_user_id-inner").fill(name);
      await user.setPasscode();
    };
    // Types a number without saving it, locks the store and reports a return to the app, which
    // brings up the unlock screen over a page that still holds the input.
    const leaveWork = async () => {
      await page.evaluate("location.hash = 'Supplier-adapt'");
      await phone.fill("12");
      await page.evaluate(() => new Promise((done, fail) => vek.Logon.lock(done, fail)));
      await page.evaluate(() => container.fireDocumentEvent("resume"));
    };
    const addUser = () => press(screen.getByRole("button", { name: "Add a user" }));
    await user.signInWith(`${KORV_LINK}&multiuser=true`);
    await register("Ines");
    await user.press("continue");
    await user.arrives();

    await leaveWork();
    await addUser();
    await question.getByText("Ines still has unsaved work").waitFor();
    // Cancel must leave everything as it was: Ines unlocks and finds her "12" in the field.
    await question.getByRole("button", { name: "Cancel" }).click();
    await user.unlock();
    await expect.poll(() => phone.isVisible()).toBe(true);
    expect(await phone.inputValue()).toBe("12");

    // A mark on the window object lasts as long as its document. Once it is gone, the next user is
    // known to work in a newly loaded page.
    await page.evaluate(() => Object.assign(window, { isOfInes: true }));
    await page.evaluate(() => new Promise((done, fail) => vek.Logon.lock(done, fail)));
    await page.evaluate(() => container.fireDocumentEvent("resume"));
    await addUser();
    await question.getByRole("button", { name: "Continue" }).click();
    await screen.locator("#user-inner").waitFor();
    expect(await page.evaluate(() => "isOfInes" in window)).toBe(false);
    await register("Tomás");
    await user.arrives();

    await page.evaluate(() => {
      // Writes to both stores every 20 milliseconds, so that writing goes on right up to the
      // change of user. None of it may end up with Ines, who looks for the same key at the end.
      const keep = () => {
        new vek.EncryptedStorage("orders").setItem("draft", "of Tomás");
        vek.logon.Core.setSecureStoreObject(String, String, "draft", "of Tomás");
      };
      setInterval(keep, 20);
    });
    await leaveWork();
    await press(screen.locator("#userSelectBox"));
    await press(screen.getByRole("option", { name: "Ines" }));
    // With a user from the list the question comes after the unlock, whereas "Add a user" brings
    // it at once.
    await user.unlock();
    await question.getByRole("button", { name: "Continue" }).click();
    await user.arrives();
    expect(await question.count()).toBe(0);
    const drafts = () =>
      Promise.all([
        new Promise((done, fail) => new vek.EncryptedStorage("orders").getItem("draft", done, fail)),
        new Promise((done, fail) => vek.Logon.get(done, fail, "draft")),
      ]);
    expect(await page.evaluate(drafts)).toEqual([null, null]);
  },
);

test("after another user's unlock has failed on a full device, whoever works there can still store something", async () => {
  const user = await newUser({ platform: "ios" });
  const { page, screen } = user;
  const register = async (name: string) => {
    await user.register();
    await screen.locator("#input_user_id-inner").fill(name);
    await user.setPasscode();
  };
  const unlockAs = async (name: string) => {
    await press(screen.locator("#userSelectBox"));
    await press(screen.getByRole("option", { name }));
    await user.unlock();
  };
  await user.signInWith(`${KORV_LINK}&multiuser=true`);
  await register("Ines");
  await user.press("continue");
  await user.arrives();
  await page.goto("/");
  await press(screen.getByRole("button", { name: "Add a user" }));
  await register("Tomás");
  await user.arrives();

  await page.evaluate(async () => {
    const { put } = IDBObjectStore.prototype;
    // Fails exactly one write to the store named "app" and passes the others on. The original is
    // put back before the throw, so later writes work again. It can't be an arrow function, as it
    // needs the object store as its this.
    IDBObjectStore.prototype.put = function (...given) {
      if (this.name !== "app") return put.apply(this, given);
      IDBObjectStore.prototype.put = put;
      throw new DOMException("Full", "QuotaExceededError");
    };
    await new Promise((done, fail) => vek.Logon.lock(done, fail));
    container.fireDocumentEvent("resume");
  });
  await unlockAs("Ines");
  await user.sees("Storage problem");
  await user.acknowledge();
  await unlockAs("Tomás");
  await expect.poll(() => page.locator("#tile-notes").isVisible()).toBe(true);
  // The success callback is turned into a fixed word to compare, and a failure rejects and so
  // fails the test.
  const store = () => new Promise((done, fail) => vek.Logon.set(() => done("stored"), fail, "note", "Gate 7"));
  expect(await page.evaluate(store)).toBe("stored");
});
