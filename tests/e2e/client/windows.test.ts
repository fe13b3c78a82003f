// One user with two windows of the client side by side.
import { expect, onTestFinished, test, vi } from "vitest";
import { Accounts } from "../../../server/company/Accounts.js";
import createDice from "../../browser/walk/dice";
import { server } from "../page";
import { KORV_LINK, LAUNCHPAD, newUser, oauthConfig, registeredUser, type User } from "./user";

/**
 * The tests hold the server's own objects, so they can empty its tokens and replace its methods
 * directly.
 */
const { oauth } = server.company;
const auth = [{ type: "oauth2", config: oauthConfig(`${server.url}/oauth2/authorize`) }];
const config = { nuvraURL: LAUNCHPAD, nuvraURLIsKorv: true, resourcePath: "/oauth", auth };

/**
 * Turns both callbacks into a result, so a failed renewal gives false instead of an exception and
 * several windows can be compared as a list.
 */
const refresh = ({ page }: User) =>
  page.evaluate(
    () =>
      new Promise<boolean>((done) =>
        vek.Logon.refreshSession(
          () => done(true),
          () => done(false),
        ),
      ),
  );

/** A window that shows its refresh token a second time is sent to the sign-on page. */
function watchSignOn() {
  // The spy only counts and lets calls through. It has to be set after the first sign-on, which
  // would otherwise be counted too.
  const signOn = vi.spyOn(oauth, "authorize");
  onTestFinished(() => signOn.mockRestore());
  return signOn;
}

async function signedOnUser() {
  const user = await newUser({ config });
  await user.press("sign-in");
  await user.finishSetUp();
  return user;
}

/**
 * The second window finds the set-up of the first one, so the passcode is enough and no sign-on
 * takes place.
 */
async function unlockedBeside({ page }: User) {
  const other = await newUser({ config, beside: page });
  await other.unlock();
  await other.arrives();
  return other;
}

test("an expired token is renewed in each window, and nobody has to sign on again", async () => {
  const user = await signedOnUser();
  const other = await unlockedBeside(user);

  const signOn = watchSignOn();
  // Both windows ask at once, with either of them first, and then one asks alone. The server's
  // access tokens are emptied before each round, so the ones that the windows still hold are of no
  // use.
  for (const windows of [[user, other], [other, user], [user]]) {
    oauth.accessTokens.clear();
    expect(await Promise.all(windows.map(refresh))).toEqual(windows.map(() => true));
  }
  // A locked window can't know which of the tokens it may still use.
  const lock = () => new Promise((done, fail) => vek.logon.Core.lockSecureStore(done, fail));
  await user.page.evaluate(lock);
  oauth.accessTokens.clear();
  // This renewal takes place while the first window is locked, so that one can't learn of the new
  // tokens.
  expect(await refresh(other)).toBe(true);
  oauth.accessTokens.clear();
  // The locked window has to report failure and leave it at that, as the check below allows no
  // visit to the sign-on page.
  expect(await refresh(user)).toBe(false);
  expect(signOn).not.toHaveBeenCalled();
});

test("a token that comes just before the page goes is there on the next", async () => {
  const user = await signedOnUser();
  const signOn = watchSignOn();
  // This page only holds a lock. Web Locks are shared within one origin, so it has to be on the
  // client's.
  const other = await user.page.context().newPage();
  await other.goto("/local/leave");
  // Resolves as soon as the lock is granted. The callback's promise never settles, so the lock
  // stays held until its page closes.
  const holdVaults = () =>
    new Promise<void>((held) => {
      void navigator.locks.request("container-vaults", () => {
        held();
        return new Promise(() => {});
      });
    });
  const answer = oauth.token.bind(oauth);
  // Takes the lock before the answer goes out, so the new token reaches the window when the vaults
  // can't be locked for writing. Only the first token request is treated this way.
  const token = vi.spyOn(oauth, "token").mockImplementationOnce(async (exchange) => {
    await other.evaluate(holdVaults);
    await answer(exchange);
  });
  onTestFinished(() => token.mockRestore());
  oauth.accessTokens.clear();
  // The listener is in place before the renewal starts, so the event can't be missed. The timeout
  // lets other listeners of the same event run before the page is reloaded.
  await user.page.evaluate(
    () =>
      new Promise((come) => {
        vek.AuthProxy.OAuth2.addEventListener("tokenchange", () => setTimeout(come));
        vek.Logon.refreshSession();
      }),
  );
  // The reload must come before the other page closes. In the opposite order the lock would be
  // free, and the token could be stored in the ordinary way.
  await user.page.reload();
  await other.close();
  await user.unlock();
  await user.arrives();
  // Had the new refresh token been lost with the page, the window would now show the old one again
  // and be sent to the sign-on page.
  oauth.accessTokens.clear();
  expect(await refresh(user)).toBe(true);
  expect(signOn).not.toHaveBeenCalled();
});

test("a sign-on page that is left open in one window keeps nobody out of another, whose sign-on serves both", async () => {
  const user = await signedOnUser();
  const refuse = async (exchange: Parameters<typeof oauth.token>[0]) => exchange.json(400, {});
  // The first two token requests are refused and the later ones answered as usual, so a new
  // sign-on can succeed.
  const token = vi.spyOn(oauth, "token").mockImplementationOnce(refuse).mockImplementationOnce(refuse);
  onTestFinished(() => token.mockRestore());
  oauth.accessTokens.clear();
  // Not awaited here, because it stays open as long as the sign-on page does. It is settled
  // further down by the sign-on in the other window.
  const renewed = refresh(user);
  await user.screen.locator("#sign-in").waitFor();

  const other = await newUser({ config, beside: user.page });
  await other.unlock();
  await other.press("sign-in");
  await other.arrives();
  expect(await renewed).toBe(true);
  // Nobody has touched this sign-on page, so it must go away by itself.
  await user.screen.locator("#sign-in").waitFor({ state: "detached" });
});

test("when the session has ended in two windows, one sign-on at the identity provider serves both", async () => {
  const launchpad = `${server.url}/saml/launchpad/index.html`;
  const user = await newUser();
  await user.signInWith(`${launchpad}?authtype=saml2.web.post&telvarroute=/saml`);
  await user.press("sign-in");
  await user.finishSetUp(launchpad);
  const other = await newUser({ beside: user.page });
  await other.unlock();
  await other.arrives(launchpad);
  // New accounts take the place of the old ones, which ends the session for both windows at once.
  server.company.accounts = new Accounts();
  // Both windows have to show their sign-on page before either is used. Otherwise the second might
  // find the new session and never have asked.
  for (const { page, screen } of [user, other]) {
    await page.evaluate(() => container.fireDocumentEvent("resume"));
    await screen.locator("#sign-in").waitFor();
  }
  // Only the first window is used, yet both must close their sign-on page.
  await user.press("sign-in");
  for (const { page } of [user, other]) await page.locator(".vekNativeWindow").waitFor({ state: "detached" });
  expect(await refresh(other)).toBe(true);
});

test("of two windows at the first start, the one that still asks goes on with what the other has been told", async () => {
  const user = await newUser();
  const other = await newUser({ beside: user.page });
  const late = await newUser({ beside: user.page });
  // Brings this window as far as the choice of a passcode while the other one stays at the start,
  // so two different stages are overtaken by the finished set-up.
  await late.reachPasscode();
  await user.signInWith(KORV_LINK);
  await user.register();
  await user.finishSetUp();
  for (const window of [other, late]) {
    await window.sees("Welcome back");
    await window.unlock();
    await window.arrives();
  }
});

test("a note that another window has saved is there on return, and is replaced only when its user agrees", async () => {
  const user = await registeredUser();
  const other = await newUser({ beside: user.page });
  await other.unlock();
  await other.arrives();
  for (const { page } of [user, other]) await page.click("#tile-notes");
  const save = async ({ page }: User, text: string) => {
    await page.fill("#note-inner", text);
    await page.getByRole("button", { name: "Save" }).click();
  };
  const note = ({ page }: User) => page.inputValue("#note-inner");

  await save(user, "Gate 7");
  await user.page.getByText("Saved").waitFor();
  // The return to the window is what makes it read the note again.
  await other.page.evaluate(() => container.fireDocumentEvent("resume"));
  await expect.poll(() => note(other)).toBe("Gate 7");
  // This window has seen "Gate 7", the stored text, so its change is saved without a question.
  await save(other, "Gate 7, 9:00");
  await other.page.getByText("Saved").waitFor();

  // This window last knew "Gate 7", but "Gate 7, 9:00" is stored by now, so saving asks first.
  // After Cancel the store keeps the other window's text and the field keeps "Gate 8".
  await save(user, "Gate 8");
  await user.page.getByRole("dialog").getByRole("button", { name: "Cancel" }).click();
  const read = () => new Promise((done, fail) => vek.Logon.get(done, fail, "sampleNote"));
  expect([await user.page.evaluate(read), await note(user)]).toEqual(["Gate 7, 9:00", "Gate 8"]);
});

test.each([{ platform: "android" }, { platform: "windows" }, { platform: "ios", several: true }])(
  "a window that still asks for a new passcode takes the one chosen in another: %o",
  async ({ platform, several }) => {
    // The third case runs with several users on one device, which needs a sign-on and a name
    // instead of the ready-made registration.
    const ofUser = { platform, config: several ? { ...config, multiUser: true } : {} };
    const user = await (several ? newUser(ofUser) : registeredUser(ofUser));
    if (several) {
      await user.press("sign-in");
      await user.screen.locator("#input_user_id-inner").fill("Ines");
      await user.finishSetUp();
    }
    const other = await newUser({ ...ofUser, beside: user.page });
    await other.unlock();
    await other.arrives();
    // Comes after both windows are open, so that the next unlock in each leads to the choice of a
    // new passcode. The ones chosen below have 23 characters and so meet the minimum of 20.
    await user.hearPasscodePolicy({ minLength: 20, retryLimit: 3 });

    // Both windows have to be waiting for a new passcode before either gets one, since the old
    // passcode no longer unlocks once the first has chosen.
    for (const window of [user, other]) {
      await window.page.evaluate(async () => {
        await new Promise((done, fail) => vek.Logon.lock(done, fail));
        container.fireDocumentEvent("resume");
      });
      await window.unlock();
      await window.sees("Choose a new passcode");
    }
    const choose = async ({ screen, press }: User, passcode: string) => {
      for (const id of ["Password_confirm_item", "Password_item"]) await screen.locator(`#${id}-inner`).fill(passcode);
      await press("button_ok");
    };
    await choose(user, "Correct-horse-battery-1");
    await user.isLoggedOn();
    // The second choice must not replace the first: the window reports the change and then opens
    // with the passcode that ends in 1.
    await choose(other, "Correct-horse-battery-2");
    await other.sees("The passcode was changed in another window.");
    await other.unlock("Correct-horse-battery-1");
    await other.isLoggedOn();
  },
);

test("who keeps a page for its unsaved work after a sign-out in another window has to unlock it", async () => {
  const ofSeveral = { platform: "ios", config: { ...config, multiUser: true } };
  const user = await newUser(ofSeveral);
  await user.press("sign-in");
  await user.screen.locator("#input_user_id-inner").fill("Ines");
  await user.finishSetUp();
  const other = await newUser({ ...ofSeveral, beside: user.page });
  await other.unlock();
  await other.arrives();
  await user.page.evaluate("location.hash = 'Supplier-adapt'");
  const phone = user.page.getByLabel("Phone").first();
  await phone.fill("12");

  // Listens before the sign-out starts. Dismissing the browser's question keeps the page, and with
  // it the unsaved input.
  const staying = user.page.waitForEvent("dialog").then((question) => question.dismiss());
  // The void lets the call return at once, without waiting for a sign-out that makes pages go
  // away.
  await other.page.evaluate(() => void vek.logon.Core.deactivateCurrentUser(console.log, console.log));
  await staying;
  await user.sees("Welcome back");
  // The page has stayed, but its content must be out of sight until the passcode has been given.
  expect(await phone.isVisible()).toBe(false);
  await user.unlock();
  await expect.poll(() => phone.isVisible()).toBe(true);
  expect(await phone.inputValue()).toBe("12");
});

test.each([1, 4])("what one window stores is there, whatever another does meanwhile (%i)", async (seed) => {
  const pick = createDice(seed);
  const ofSeveral = { platform: "ios", config: { ...config, multiUser: true } };
  const user = await newUser(ofSeveral);
  await user.press("sign-in");
  await user.screen.locator("#input_user_id-inner").fill("Ines");
  await user.finishSetUp();
  const other = await newUser({ ...ofSeveral, beside: user.page });
  const signOn = watchSignOn();

  const stored: string[] = [];
  // An exposed function outlives navigation, so the page can still report after a sign-out. A key
  // is noted only once its write has succeeded, so a write cut off by the page's end isn't
  // expected later.
  await user.page.exposeFunction("noteStored", (key: string) => stored.push(key));
  /** One text after another, up to the page's end. */
  const keepStoring = () =>
    user.page.evaluate(() => {
      const store = new vek.EncryptedStorage("notes");
      // Starts the next write only when the last one has been noted. If a write fails, it goes on
      // after 100 milliseconds with a new key, and the failed one is never noted.
      const storeNext = () => {
        const key = crypto.randomUUID();
        const note = () => noteStored(key).then(storeNext);
        store.setItem(key, key, note, () => setTimeout(storeNext, 100));
      };
      storeNext();
    });
  const enter = async (window: User) => {
    await window.unlock();
    await window.arrives();
  };
  // Returns the keys of the notes, asking for the count first and then for the key at each index.
  const list = ({ page }: User) =>
    page.evaluate(async () => {
      await new Promise((done, fail) => vek.VoiceRecording.getAll(done, fail));
      const store = new vek.EncryptedStorage("notes");
      const count = await new Promise<number>((done, fail) => store.length(done, fail));
      const keys = Array.from({ length: count }, (_, index) => new Promise((done) => store.key(index, done)));
      return Promise.all(keys);
    });
  const deeds = {
    lists: () => list(other),
    async refreshes() {
      oauth.accessTokens.clear();
      expect(await Promise.all([other, user].map(refresh))).toEqual([true, true]);
    },
    async unlocks() {
      await other.page.reload();
      await enter(other);
    },
    async signsOut() {
      const end = () => void vek.logon.Core.deactivateCurrentUser(console.log, console.log);
      // The waits are set up before the sign-out begins, as one sign-out sends both windows to the
      // start page.
      const haveEnded = [user, other].map(({ page }) => page.waitForURL("/index.html"));
      await Promise.all([other.page.evaluate(end), ...haveEnded]);
      for (const window of [user, other]) await enter(window);
      // The loop ended with its page, so it has to be started again in the new one.
      await keepStoring();
    },
  };

  await enter(other);
  await keepStoring();
  const names = Object.keys(deeds) as (keyof typeof deeds)[];
  // The deeds follow one another. What runs at the same time is the storing in the first window.
  for (let step = 0; step < 5; step++) await deeds[pick(names)]();
  expect(stored.length).toBeGreaterThan(0);
  // Copied because storing goes on while the list is read, and a key noted after that may be
  // missing from it. Keys beyond those noted are allowed.
  const told = [...stored];
  expect(await list(user)).toEqual(expect.arrayContaining(told));
  expect(signOn).not.toHaveBeenCalled();
});

/**
 * Lets the callback that runs in the page use the function which exposeFunction provides there.
 */
declare global {
  var noteStored: (key: string) => Promise<void>;
}
