import { expect, test } from "vitest";
import type { Exec, UncheckedExec } from "../../../src/container/calls";
import { LAUNCHPAD, newUser, registeredUser } from "./user";

test("an app that the company has updated is loaded anew only when its user agrees", async () => {
  const user = await registeredUser();
  const { page } = user;
  const manifest = "**/apps/purchasing/manifest.json";
  await page.click("#tile-Order-manage");
  await page.getByText("Drive controllers").click();
  const loadedAt = await page.evaluate(() => performance.timeOrigin);
  const isLoadedAnew = () => page.evaluate((before) => performance.timeOrigin !== before, loadedAt);
  let version = 1;
  await page.route(manifest, async (route) => {
    const response = await route.fetch();
    await route.fulfill({ response, json: { ...(await response.json()), version } });
  });
  const comeBack = async () => {
    version++;
    await page.evaluate(() => container.fireDocumentEvent("resume"));
  };
  const notice = page.getByRole("alertdialog", { name: "App updated" });

  await comeBack();
  await notice.getByRole("button", { name: "Later" }).click();
  await comeBack();
  await notice.waitFor();
  expect(await isLoadedAnew()).toBe(false);
  await notice.getByRole("button", { name: "Load now" }).click();
  await expect.poll(isLoadedAnew).toBe(true);
  await user.arrives();
});

test("a link into the running launchpad keeps its page, also behind the unlock screen", async () => {
  const user = await newUser({ config: { nuvraURL: `${LAUNCHPAD}?a=1` } });
  const { page } = user;
  const follow = (fragment: string) => {
    const target = encodeURIComponent(encodeURIComponent(`${LAUNCHPAD}?a=1${fragment}`));
    return page.evaluate((link) => handleOpenURL?.(link), `app://x-callback-url/openNuvraURL?url=${target}`);
  };
  await user.finishSetUp();
  await page.evaluate(() => Object.assign(window, { isFirst: true }));
  await follow("#tasks");
  await page.getByPlaceholder("New task").fill("Call the");
  await page.evaluate(() => new Promise((done, fail) => vek.Logon.lock(done, fail)));
  await page.evaluate(() => container.fireDocumentEvent("resume"));
  await user.sees("Welcome back");
  await follow("#notes");
  await user.unlock();
  await page.locator("#note-inner").waitFor();
  await page.goBack();
  expect(await page.getByPlaceholder("New task").inputValue()).toBe("Call the");
  await follow("");
  await page.locator("#tile-approvals").waitFor();
  expect(await page.evaluate(() => "isFirst" in window)).toBe(true);
});

test("the client's way home, refresh and sign-out ask before an app loses unsaved work", async () => {
  const user = await registeredUser();
  const { page } = user;
  const phone = page.getByLabel("Phone").first();
  let browserAsks = 0;
  page.on("dialog", (dialog) => {
    browserAsks++;
    dialog.dismiss();
  });
  await page.evaluate("location.hash = 'Supplier-adapt'");
  await phone.fill("12");
  for (const item of ["home", "refresh"]) {
    await page.evaluate(() => vek.Toolbar.show());
    await page.click(`#toolbar-${item}`);
    await expect.poll(() => browserAsks).toBe(item === "home" ? 1 : 2);
    expect(await phone.inputValue()).toBe("12");
  }

  const question = page.getByRole("alertdialog", { name: "Leave without saving?" });
  const signOut = () => page.evaluate("vek.brelm.Container.logout()");
  await signOut();
  await question.getByRole("button", { name: "Cancel" }).click();
  expect([await phone.inputValue(), await user.preference("appID")]).toEqual(["12", "com.vek.nuvra.client"]);
  await signOut();
  await question.getByRole("button", { name: "Leave" }).click();
  await user.press("button_log_in");
  expect(browserAsks).toBe(2);
});

test("after a reload within an app, what its user has hidden there stays hidden, and the view just saved is on show", async () => {
  const user = await registeredUser();
  const { page } = user;
  const card = page.getByText("Revenue by category");
  await page.click("#tile-Sales-overview");
  await card.first().waitFor();
  await page.locator(".ovpManageCardsBtn").click();
  const dialog = page.getByRole("dialog");
  await dialog.locator("tr", { hasText: "Revenue by category" }).getByRole("checkbox").click();
  await dialog.getByRole("button", { name: "Save" }).click();
  await card.first().waitFor({ state: "detached" });

  // Nobody has pressed "Apply".
  await page.getByLabel("Region").first().pressSequentially("Central");
  await page.keyboard.press("Enter");
  await page.getByRole("button", { name: "Standard *" }).click();
  await page.getByRole("button", { name: "Save as" }).click();
  await dialog.getByRole("textbox").fill("My region");
  await dialog.getByRole("button", { name: "Save" }).click();
  const elsewhere = page.getByText("SO-20404");
  await elsewhere.waitFor({ state: "detached" });

  await page.reload();
  await user.unlock();
  await page.getByRole("button", { name: "My region", exact: true }).waitFor();
  await page.getByText("SO-20391").waitFor();
  expect([await card.count(), await elsewhere.count()]).toEqual([0, 0]);
});

test("what an app keeps when its user taps Home or Refresh, or follows a link, is there on the next page", async () => {
  const user = await registeredUser();
  const { page } = user;
  for (const way of ["home", "refresh", "link"]) {
    // A large store takes its time.
    await page.evaluate(async (draft) => {
      const store = new vek.EncryptedStorage("drafts");
      await new Promise((done) => store.setItem("picture", "x".repeat(4_000_000), done));
      const keep = () => {
        store.setItem("draft", draft);
        vek.Logon.set(
          () => {},
          () => {},
          "draft",
          draft,
        );
      };
      if (draft === "link") addEventListener("beforeunload", keep);
      else vek.Toolbar.addEventListener((type) => type === "itemClick" && keep());
      vek.Toolbar.show();
    }, way);
    const loadedAt = await page.evaluate(() => performance.timeOrigin);
    if (way === "link") await page.evaluate(() => location.assign("?linked"));
    else await page.click(`#toolbar-${way}`);
    await page.waitForFunction((before) => performance.timeOrigin !== before, loadedAt);
    await page.waitForFunction(() => globalThis.vek?.logon?.Core?.isInitialized());
    const kept = await page.evaluate(() =>
      Promise.all([
        new Promise((done) => new vek.EncryptedStorage("drafts").getItem("draft", done)),
        new Promise((done, fail) => vek.Logon.get(done, fail, "draft")),
      ]),
    );
    expect(kept).toEqual([way, way]);
  }
});

test("an app that another opens in a new window opens in the launchpad, which asks before unsaved work is lost", async () => {
  const user = await registeredUser();
  const { page } = user;
  const phone = page.getByLabel("Phone").first();
  await page.evaluate("location.hash = 'Supplier-adapt'");
  await phone.fill("12");
  await page.evaluate(() => window.open("index.html#Order-manage")?.focus());
  const question = page.getByRole("alertdialog", { name: "Leave without saving?" });
  await question.getByRole("button", { name: "Cancel" }).click();
  expect(await phone.inputValue()).toBe("12");
  await page.evaluate(() => window.open("index.html#Order-manage", "_blank"));
  await question.getByRole("button", { name: "Leave" }).click();
  await page.getByText("Drive controllers").waitFor();
  expect(await page.locator(".vekNativeWindow").count()).toBe(0);
});

test("of what an app keeps under one name while its page goes, the last is there on the next", async () => {
  const user = await registeredUser();
  const { page } = user;
  const hasLoaded = page.waitForEvent("load");
  await page.evaluate(() => {
    const exec = container.exec as UncheckedExec;
    // The first has begun when the page goes, and the second waits for it.
    const leave: UncheckedExec = (...call) => {
      const isFirst = call[3] === "setSecureStoreObject" && String(call[4]).startsWith("orders.draft");
      if (isFirst) void navigator.locks.request("container-vaults", () => new Promise(() => {}));
      exec(...call);
      if (isFirst) location.reload();
    };
    container.exec = leave as Exec;
    for (const text of ["Gate", "Gate 7"]) vek.Logon.set(console.log, console.log, "orders.draft", text);
  });
  await hasLoaded;
  await user.arrives();
  const read = () => new Promise((done, fail) => vek.Logon.get(done, fail, "orders.draft"));
  expect(await page.evaluate(read)).toBe("Gate 7");
});
