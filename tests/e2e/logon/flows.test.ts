/*
 * Runs the logon plugin's flows from start to end against the real core, vault and server, with
 * the bench in place of the window. A typical test starts a device, answers the screens by their
 * ids, and takes the resulting callbacks and events out of the record. Reloading the page stands
 * for starting the app again: the vault stays, the record doesn't. Many tests end by checking what
 * is left in the record, which catches callbacks that come twice, so each expected entry has to be
 * taken out or listed there.
 */
import { expect, onTestFinished, test } from "vitest";
import { SAMPLE } from "../../../server/company/Accounts.js";
import type { Exec, UncheckedExec } from "../../../src/container/calls";
import { fillStorage, PASSCODE } from "../container/native";
import { press, server } from "../page";
import { openDevice } from "./device";

/**
 * Has 16 characters, exactly the minLength that the test of the stricter policy sets. A shorter
 * one would be refused there.
 */
const OTHER_PASSCODE = "Battery-staple-2";

/**
 * Takes out the logon event and waits for the queue to run empty, so that the record holds nothing
 * when a test begins.
 */
async function openRegistered(platform?: string) {
  const device = await openDevice(platform);
  await device.start();
  await device.register();
  await device.hears("onVekLogonSuccess");
  await device.settle();
  return device;
}

test("a first start registers, lets mistakes be corrected, and later starts unlock with what was saved", async () => {
  const device = await openDevice();
  // The later start passes no auth, so finding this value again at the end proves that it came
  // from the vault.
  await device.start({ auth: [{ type: "of the first start" }] });
  await device.answer("SCR_REGISTRATION", { user: "demo", password: "wrong" });
  expect(await device.hears("notification")).toEqual(["ERR_REG_FAILED_UNATHORIZED"]);
  // The input is put in order on the way: " usage/" is saved as "/usage", and the text "false" as
  // the boolean.
  await device.answer("SCR_REGISTRATION", {
    user: "demo",
    password: "Demo-4711!",
    https: "false",
    resourcePath: " usage/",
  });
  await device.answer("SCR_SET_PASSCODE_OPT_ON", { passcode: "short" });
  expect(await device.hears("notification")).toEqual(["ERR_PASSCODE_TOO_SHORT"]);
  // The function's source is put into the page and run there. It fills the storage and returns the
  // function that frees it again, which is kept on globalThis for the second try.
  await device.page.evaluate(`globalThis.makeRoom = (${fillStorage})()`);
  await device.answer("SCR_SET_PASSCODE_OPT_ON", { passcode: PASSCODE });
  expect(await device.hears("notification")).toEqual(["ERR_STORAGE_FAILED"]);
  await device.page.evaluate("makeRoom()");
  await device.answer("SCR_SET_PASSCODE_OPT_ON", { passcode: PASSCODE });
  const [context, isNewUser] = await device.hears("success");
  expect([context.registrationContext, isNewUser]).toMatchObject([{ https: false, resourcePath: "/usage" }, false]);
  expect(server.company.platform.connections.has(context.applicationConnectionId)).toBe(true);
  // A value is written before the reload, so that the next start can show it opens the same vault.
  await device.call("set", "key", { a: 1 });
  await device.hears("set");
  expect(await device.untaken()).toEqual(["onVekLogonSuccess"]);

  await device.page.reload();
  await device.start();
  await device.answer("SCR_UNLOCK", { unlockPasscode: "wrong" });
  expect(await device.hears("notification")).toEqual(["ERR_UNLOCK_FAILED"]);
  // Asked while the vault is still locked. The request waits for the unlock and gets its answer
  // after the right passcode.
  await device.call("get", "key");
  await device.answer("SCR_UNLOCK", { unlockPasscode: PASSCODE });
  expect(await device.hears("success")).toEqual([context, false]);
  expect(await device.hears("get")).toEqual([{ a: 1 }]);
  await device.call("get", "%%providedContext");
  const [saved] = await device.hears("get");
  expect(saved.auth).toEqual([{ type: "of the first start" }]);
  expect(JSON.stringify(saved)).not.toContain(PASSCODE);
  expect(await device.untaken()).toEqual(["onVekLogonSuccess"]);
});

test("an unlock that finds no saved context saves the provided one, and signs on by it", async () => {
  const device = await openRegistered();
  // Overwrites the saved context with the JSON text for null, so the next unlock finds an entry
  // without a context in it.
  await device.core("setSecureStoreObject", "%%providedContext", "null");
  await device.page.reload();
  await device.start({ auth: [{ type: "saml2.web.post" }], refreshSAMLSessionOnResume: "skip" });
  // Swapped after the start but before the passcode is given, since the unlock is what sets off
  // the sign-on.
  await device.page.evaluate(() => {
    vek.AuthProxy.SAML2.enable = bench.hear("SAML2");
  });
  await device.answer("SCR_UNLOCK", { unlockPasscode: PASSCODE });
  await device.hears("SAML2");
  expect(await device.core("getSecureStoreObject", "%%providedContext")).toContain("saml2.web.post");
});

test("a vault without a server keeps its passcode out of the event, and the last wrong attempt resets the app", async () => {
  const device = await openDevice();
  // Passed without isForKorv, which makes this a vault without a server. The values are texts on
  // purpose, and "false" still has to lead to the mandatory screen.
  const appConfig = { passcodePolicy: { defaultAllowed: "false", retryLimit: "2" } };
  await device.start({}, appConfig);
  await device.answer("SCR_SET_PASSCODE_MANDATORY", { passcode: PASSCODE });
  expect(await device.hears("success")).toHaveLength(1);
  expect(JSON.stringify(await device.hears("onVekLogonSuccess"))).not.toContain(PASSCODE);
  // Without a back end there is no password to change, so the call fails at once and shows no
  // screen.
  await device.call("changePassword");
  expect(await device.hears("changePassword failed")).toMatchObject([{ errorCode: "6" }]);

  await device.page.reload();
  // "$&" means the whole match in a replacement text of String.replace. The name has to reach the
  // dialog unchanged.
  await device.start({ appName: "Orders $&" }, appConfig);
  await device.answer("SCR_UNLOCK", { unlockPasscode: "wrong" });
  await device.hears("notification");
  // The second wrong try reaches the retryLimit of 2, so a dialog comes up instead of another
  // notification.
  await device.answer("SCR_UNLOCK", { unlockPasscode: "wrong again" });
  expect(await device.page.textContent("#dialog-message")).toContain("Orders $&");
  // The wait for the load begins before the click. The other way round, a fast reload could be
  // over before anyone listens.
  await Promise.all([device.page.waitForEvent("load"), device.page.click("#dialog-button-1")]);
  await device.start({}, appConfig);
  // Being asked to set a passcode, not to unlock, shows that the old vault is gone.
  await device.screen("SCR_SET_PASSCODE_MANDATORY");
});

test("the passcode is changed, switched off and switched on, and the back-end password is replaced", async () => {
  const device = await openRegistered();
  const manage = async (screen: string, input: Record<string, unknown>) => {
    await device.call("managePasscode");
    await device.answer(screen, input);
  };
  const old = { oldPasscodeEnabled: true, oldPasscode: PASSCODE };
  await manage("SCR_MANAGE_PASSCODE_OPT_ON", { ...old, oldPasscode: "wrong", passcode: OTHER_PASSCODE });
  expect(await device.hears("notification")).toEqual(["ERR_UNLOCK_FAILED"]);
  // A passcode sent along with passcodeEnabled false must not be used.
  await device.answer("SCR_MANAGE_PASSCODE_OPT_ON", { ...old, passcodeEnabled: false, passcode: "left over" });
  await device.hears("managePasscode");
  // The proof is that settle needs no answer: it unlocks the vault that was just locked without a
  // screen being shown.
  await device.call("lock");
  await device.settle();

  // This device has no fingerprint reader, but the passcode is changed all the same.
  const input = { oldPasscode: "", passcodeEnabled: true, passcode: OTHER_PASSCODE, fingerprintScanEnabled: true };
  await manage("SCR_MANAGE_PASSCODE_OPT_OFF", input);
  await device.hears("managePasscode");
  await device.call("lock");
  // The vault is locked, so this operation first leads through the unlock screen, and only the new
  // passcode opens it.
  await device.call("changePassword");
  await device.answer("SCR_UNLOCK", { unlockPasscode: OTHER_PASSCODE });
  await device.answer("SCR_CHANGE_PASSWORD", { newPassword: "new" });
  // The server does not know it yet.
  expect(await device.hears("notification")).toEqual([null]);
  const { password } = SAMPLE;
  // The server checks against this shared object. Restoring it is arranged before the change, so
  // that a failing test can't leave "new" behind for the sign-ons of other tests.
  onTestFinished(() => void Object.assign(SAMPLE, { password }));
  SAMPLE.password = "new";
  await device.answer("SCR_CHANGE_PASSWORD", { newPassword: "new" });
  expect((await device.hears("changePassword"))[0].registrationContext.password).toBe("new");
  // The two calls of lock were never taken out, so they are listed here. The event for the changed
  // password must be there once, though the first try failed.
  expect(await device.untaken()).toEqual(["lock", "lock", "onKorvPasswordChanged"]);
});

test("an unlock that fails without a reason leaves its screen to another try", async () => {
  const device = await openRegistered();
  await device.call("lock");
  await device.call("unlock");
  // Replaces the bridge to the core for a single unlock. Other actions pass through, and the first
  // unlockSecureStore puts the original back before it fails with null, so the second try reaches
  // the real vault.
  await device.page.evaluate(() => {
    const exec = container.exec as UncheckedExec;
    container.exec = ((success, error, service, action, args) => {
      if (action !== "unlockSecureStore") return exec(success, error, service, action, args);
      container.exec = exec as Exec;
      error?.(null);
    }) as UncheckedExec as Exec;
  });
  await device.answer("SCR_UNLOCK", { unlockPasscode: PASSCODE });
  await device.hears("notification");
  await device.answer("SCR_UNLOCK", { unlockPasscode: PASSCODE });
  await device.hears("unlock");
});

test("wrong old passcodes that cost the vault are told, and the app starts anew", async () => {
  const device = await openRegistered();
  // With a limit of 1, the first wrong passcode already destroys the vault.
  await device.core("applyLocalPasscodePolicy", { passcodePolicy: { retryLimit: 1 } });
  await device.call("managePasscode");
  await device.answer("SCR_MANAGE_PASSCODE_OPT_ON", { oldPasscodeEnabled: true, oldPasscode: "wrong" });
  expect(await device.page.textContent("#dialog-title")).toBe("Too many attempts");
  await Promise.all([device.page.waitForEvent("load"), device.page.click("#dialog-button-1")]);
});

test("a resume after the time-out asks for the passcode, and for a new one when the policy has become stricter", async () => {
  const device = await openRegistered();
  // Changes the policy behind the plugin's back: a time-out of 60 seconds, and a minimum length
  // that the present passcode doesn't reach.
  await device.core("applyLocalPasscodePolicy", { passcodePolicy: { lockTimeout: 60, minLength: 16 } });
  const leaveFor = (seconds: number) =>
    device.page.evaluate((away) => {
      // The clock is moved between the two events, so the app seems to have been away. It then
      // stands still at that moment, and the next call counts on from there: after 1 and 61
      // seconds it is 62 past the first reading.
      container.fireDocumentEvent("pause");
      const later = Date.now() + away * 1000;
      Date.now = () => later;
      container.fireDocumentEvent("resume");
    }, seconds);
  await leaveFor(1);
  await device.hears("onVekResumeSuccess");

  await leaveFor(61);
  await device.answer("SCR_UNLOCK", { unlockPasscode: PASSCODE });
  // Leaving this screen ends the resume with an error, although the passcode before it was right.
  await device.closeWindow("SCR_CHANGE_PASSCODE_MANDATORY");
  expect(await device.hears("error")).toMatchObject([{ errorKey: "ERR_USER_CANCELLED" }]);
  await device.hears("onVekResumeError");

  // One second is far below the time-out, yet the passcode is asked for again, because the resume
  // before was broken off.
  await leaveFor(1);
  await device.answer("SCR_UNLOCK", { unlockPasscode: PASSCODE });
  expect(await device.screen("SCR_CHANGE_PASSCODE_MANDATORY")).toMatchObject({
    passcodeChallengeReason: 2,
    policyContext: { minLength: "16" },
  });
  await device.answer("SCR_CHANGE_PASSCODE_MANDATORY", { oldPasscode: PASSCODE, passcode: OTHER_PASSCODE });
  // The event's arguments arrive as one list, hence the first index; the second picks the state
  // out of that list.
  expect((await device.hears("onVekResumeSuccess"))[0][1].secureStoreOpen).toBe(true);
  expect(await device.untaken()).toEqual([]);
});

test("two users have a vault each, and one who forgets the passcode costs the other nothing", async () => {
  const device = await openDevice("ios");
  // Both configurations have to say multiUser, and a start after a reload needs the same values
  // again.
  const start = () => device.start({ multiUser: true }, { isForKorv: true, multiUser: true });
  await start();
  await device.register();
  await device.call("set", "owner", "first");
  await device.hears("set");
  await device.call("lock");
  await device.call("unlock");
  const [first] = (await device.screen("SCR_UNLOCK")).multiUserInfo?.userList ?? [];
  // This handler opens a registration from the unlock screen. The second value of its success
  // tells that the user is new.
  await device.answer("SCR_UNLOCK", {}, "onnewuser");
  expect((await device.register(OTHER_PASSCODE))[1]).toBe(true);
  // The same key gives null here, since the first user's entry lies in another vault.
  await device.call("get", "owner");
  expect(await device.hears("get")).toEqual([null]);

  await device.page.reload();
  await start();
  const users = (await device.screen("SCR_UNLOCK")).multiUserInfo?.userList ?? [];
  // The passcode of one user must not open the vault of the other.
  await device.answer("SCR_UNLOCK", { currentSelectedUser: first, unlockPasscode: OTHER_PASSCODE });
  await device.hears("notification");
  // Found by its id rather than its place, so the order of the list doesn't matter.
  const second = users.find(({ deviceUserId }) => deviceUserId !== first.deviceUserId);
  const restarted = device.page.waitForEvent("load");
  // Forgetting the passcode deletes the selected user's vault and loads the page anew. The waiting
  // for that load has begun above.
  await device.answer("SCR_UNLOCK", { currentSelectedUser: second }, "onforgot");
  await restarted;
  await start();
  // The first user is still listed, and the value below shows that the vault kept its contents.
  expect((await device.screen("SCR_UNLOCK")).multiUserInfo?.userList).toEqual([first]);
  await device.answer("SCR_UNLOCK", { currentSelectedUser: first, unlockPasscode: PASSCODE });
  await device.call("get", "owner");
  expect(await device.hears("get")).toEqual(["first"]);
});

test("a company password that one user has typed is not taken for the next one's, who unlocks meanwhile", async () => {
  const device = await openDevice("ios");
  await device.start({ multiUser: true }, { isForKorv: true, multiUser: true });
  await device.register();
  await device.settle();
  await device.call("lock");
  await device.call("unlock");
  const [first] = (await device.screen("SCR_UNLOCK")).multiUserInfo?.userList ?? [];
  await device.answer("SCR_UNLOCK", {}, "onnewuser");
  await device.register(OTHER_PASSCODE);
  await device.settle();
  await device.call("changePassword");
  await device.screen("SCR_CHANGE_PASSWORD");
  // Locked through the core while the password screen is open, so the submitted password can't be
  // saved without another unlock.
  await device.core("lockSecureStore");
  await device.answer("SCR_CHANGE_PASSWORD", { newPassword: SAMPLE.password });
  const restarted = device.page.waitForEvent("load");
  // Now the other user opens a vault. The page has to load anew, which drops the typed password
  // instead of storing it for the wrong person.
  await device.answer("SCR_UNLOCK", { currentSelectedUser: first, unlockPasscode: PASSCODE });
  await restarted;
});

test("a single user's registration is taken over when the device gets several users", async () => {
  const device = await openDevice("windows");
  await device.start({ multiUser: false });
  await device.register();
  await device.page.reload();
  // The vault was made for a single user. It is unlocked without anyone being selected, and its
  // owner becomes the first entry of the list.
  await device.start({ multiUser: true });
  await device.answer("SCR_UNLOCK", { unlockPasscode: PASSCODE });
  await device.hears("success");
  await device.settle();
  // Without an active user, the next unlock has to show the list, which is where the takeover can
  // be seen.
  await device.core("deactivateCurrentUser", false);
  await device.call("unlock");
  expect((await device.screen("SCR_UNLOCK")).multiUserInfo?.userList).toMatchObject([{ displayName: "demo" }]);
});

test("whenever the window is closed, nothing hangs and every caller hears of the end once", async () => {
  const device = await openDevice();
  await device.start();
  await device.answer("SCR_REGISTRATION", {}, "oncancel");
  expect(await device.hears("error")).toMatchObject([{ errorCode: "1" }]);

  // Closed while the server is being asked: its answer comes after the end.
  await device.start();
  await device.screen("SCR_REGISTRATION");
  // Submitting and closing happen in one evaluate, so the server's answer can't come in between.
  await device.page.evaluate(() => {
    bench.screen?.events.onsubmit?.({ ...bench.screen.data, user: "demo", password: "Demo-4711!" });
    bench.view.close();
  });
  await device.hears("error");
  // The registration still goes through in the core, though its flow has ended. The test waits for
  // it, and then makes sure that the late answer opened no screen.
  await expect.poll(async () => (await device.core("getState")).status).toBe("registered");
  expect(await device.page.evaluate(() => bench.screen?.id)).toBeUndefined();

  // These two screens come back.
  await device.start();
  // As the device is registered by now, this start begins with the passcode. Closing the window
  // brings the same screen up again, and the answer below goes to that second one.
  await device.closeWindow("SCR_SET_PASSCODE_OPT_ON");
  await device.answer("SCR_SET_PASSCODE_OPT_ON", { passcode: PASSCODE });
  await device.hears("success");
  await device.settle();
  await device.call("lock");
  await device.call("get", "%%providedContext");
  await device.closeWindow("SCR_UNLOCK");
  await device.answer("SCR_UNLOCK", { unlockPasscode: PASSCODE });
  expect((await device.hears("get"))[0]).not.toBeNull();

  // Leaving the first two screens counts as a failure. The registration data is only shown, so
  // leaving it counts as success.
  for (const [operation, screen, outcome] of [
    ["managePasscode", "SCR_MANAGE_PASSCODE_OPT_ON", "managePasscode failed"],
    ["changePassword", "SCR_CHANGE_PASSWORD", "changePassword failed"],
    ["showRegistrationData", "SCR_SHOW_REGISTRATION", "showRegistrationData"],
  ]) {
    // Each operation is left in both ways, by closing the window and by the cancel handler, which
    // makes six runs with one outcome each.
    for (const leave of [() => device.closeWindow(screen), () => device.answer(screen, {}, "oncancel")]) {
      await device.call(operation);
      await leave();
      await device.hears(outcome);
    }
  }
  // Lets late callbacks arrive before the record is read. A second report from any of the runs
  // above would be left in it.
  await device.settle();
  expect(await device.untaken()).toEqual(["onVekLogonSuccess", "lock"]);
});

test.each(["saml", "oauth"])("with %s the user signs on at the server's page, once", async (way) => {
  const device = await openDevice();
  const oauth = {
    "oauth2.authorizationEndpoint": `${server.url}/oauth2/authorize`,
    "oauth2.tokenEndpoint": `${server.url}/oauth2/token`,
    "oauth2.clientID": "any",
    "oauth2.grantType": "authorization_code",
    "oauth2.redirectURL": "myapp://signed-in",
  };
  // The resource path is named after the way of signing on, and just one kind of auth is passed at
  // a time.
  const auth = [way === "saml" ? { type: "saml2.web.post" } : { type: "oauth2", config: oauth }];
  await device.start({ resourcePath: way, auth });
  // The server's page opens in a frame inside the app, not in a window of its own.
  await press(device.page.frameLocator("iframe").locator("#sign-in"));
  // Without a passcode the vault opens by itself, so the start after the reload must succeed with
  // no screen at all.
  await device.answer("SCR_SET_PASSCODE_OPT_ON", { passcodeEnabled: false });
  await device.hears("success");

  // The saved settings and the saved token serve a start that is told of neither.
  await device.page.reload();
  await device.start();
  await device.hears("success");
  await device.call("refreshSession");
  expect((await device.hears("refreshSession"))[0].response.status).toBe(200);
  // These requests share the cookies of the page. Getting the launchpad's own text, which names
  // container.js, shows that the session is valid.
  expect(await (await device.page.request.get(`/${way}/launchpad/index.html`)).text()).toContain("container.js");
});

test("the server is found by the user's e-mail address", async () => {
  const device = await openDevice();
  // The serverHost leads nowhere, so the registration at the end can succeed only if the settings
  // found by the address replace it.
  await device.start({ plazeo: true, plazeoHost: server.url, serverHost: "elsewhere.test" });
  // The first address has no name before the @ and is refused as invalid. The second is valid
  // despite its apostrophe, but there are no settings for it. Either way the screen stays for the
  // next try.
  for (const [email, key] of [
    ["@example.org", "ERR_INVALID_EMAIL"],
    ["o'neil@example.org", "ERR_PLAZEO_CONFIG_NOT_RETRIEVED"],
  ]) {
    await device.answer("SCR_ENTER_EMAIL", { email });
    expect(await device.hears("notification")).toEqual([key]);
  }
  await device.answer("SCR_ENTER_EMAIL", { email: "demo.user@example.org" });
  await device.register();
});

test("a login form of the main page is saved on request and filled in at the next start", async () => {
  const device = await openDevice();
  const start = async () => {
    // A reload drops the form, so it is built before both starts. Its submit function is replaced
    // by a recorder, which keeps the page from navigating away.
    await device.page.evaluate(() => {
      document.body.innerHTML = '<form name="f"><input name="user"><input name="secret" type="password"></form>';
      document.forms[0].submit = bench.hear("submitted");
    });
    await device.start({}, { allowSavingFormCredentials: "TRUE" });
  };
  await start();
  await device.answer("SCR_SET_PASSCODE_OPT_ON", { passcode: PASSCODE });
  await device.settle();
  await device.page.evaluate(() => container.fireDocumentEvent("onVekLogonSuccess"));
  // The handler is attached some time after the event. Submitting earlier would pass it by, and no
  // question would be asked.
  await device.page.waitForFunction(() => document.forms[0].onsubmit);
  await device.page.fill("[name=secret]", "open sesame");
  // Unlike submit(), requestSubmit() fires the submit event, and so runs the handler that offers
  // to save.
  await device.page.evaluate(() => document.forms[0].requestSubmit());
  await device.page.click("#dialog-button-2");
  await device.hears("submitted");

  await device.page.reload();
  await start();
  await device.answer("SCR_UNLOCK", { unlockPasscode: PASSCODE });
  await expect.poll(() => device.page.inputValue("[name=secret]")).toBe("open sesame");
  // Calling submit() runs no onsubmit handler. The form must still be sent, this time without a
  // dialog to answer.
  await device.page.evaluate(() => document.forms[0].submit());
  await device.hears("submitted");
});
