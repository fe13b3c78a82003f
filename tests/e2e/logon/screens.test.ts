/*
 * Checks the logon screens in a real browser page, without the presenter that normally drives
 * them. A test shows a view with a record, acts as the user and then reads the action that the
 * page queued. Reading it with sent() also empties the queue and ends the busy state, so the same
 * screen can be used again for the next step. Where nothing may be sent, or the busy state has to
 * stay, the tests look at the queue with waiting() instead.
 */
import { expect, test } from "vitest";
import findBarriers from "../findBarriers";
import { openLogonPage } from "./logonPage";
import samples from "./samples";

// The last column is the card's expected width in pixels: on the 320 pixel phone it leaves 32
// free, while on the desktop it stays at 390 of 1024.
test.each([
  ["a narrow phone", "", { viewport: { width: 320, height: 568 }, locale: "de" }, 288],
  [
    "a dark desktop in Arabic",
    "?vek-theme=vek_glassmere",
    { viewport: { width: 1024, height: 768 }, locale: "ar" },
    390,
  ],
])(
  "every screen fits %s, has its texts and is accessible",
  async (_name, query, options, width) => {
    const { page, show } = await openLogonPage(query, { ...options, reducedMotion: "reduce" });
    // All views are drawn in turn on one page, so what a former screen leaves behind would show up
    // here too.
    for (const [view, record] of Object.entries(samples)) {
      await show(view, record);
      const violations = await findBarriers(page);
      const found = await page.evaluate(() => {
        // Content wider than its box counts as cut off, which long translations would cause first.
        const cut = [...document.querySelectorAll(".vekMBtnContent, .vekMPageContent")];
        // The pattern finds raw text keys such as FLD_PASSCODE and unfilled placeholders such as
        // {0}. Without a hit, match gives null and not an empty list, hence the null expected
        // below.
        return {
          keys: document.body.textContent?.match(/[A-Z]{3,}_\w+|\{\d\}/g),
          cut: cut.filter((node) => node.scrollWidth > node.clientWidth).map((node) => node.id),
          width: document.querySelector(".korvLogonCard")?.getBoundingClientRect().width,
          fillsWindow: (document.getElementById("vbox_outer")?.offsetHeight ?? 0) >= innerHeight,
          corrected: document.querySelectorAll("input:not([disabled], [autocorrect=off])").length,
        };
      });
      // Everything is compared as one object, so a failure shows all findings of a screen at once,
      // and the view's name tells which screen it was.
      expect({ violations, ...found }, view).toEqual({
        violations: [],
        keys: null,
        cut: [],
        width,
        fillsWindow: true,
        corrected: 0,
      });
    }
  },
  120_000,
);

test("a theme that can't be had leaves the screens their usual look", async () => {
  // Gives back a function and not the look itself, so that poll can read the style again until the
  // theme has settled.
  const lookIn = async (query: string) => {
    const { page, show } = await openLogonPage(query);
    await show("enterPasscode", samples.enterPasscode);
    return () =>
      page.evaluate(() => {
        const { backgroundColor, borderRadius } = getComputedStyle(document.querySelector(".vekMBtnInner") as Element);
        return [backgroundColor, borderRadius];
      });
  };
  const usual = await (await lookIn(""))();
  // A transparent button with square corners would mean that no theme was loaded at all, and then
  // the comparison below would prove nothing.
  expect(usual).not.toEqual(["rgba(0, 0, 0, 0)", "0px"]);
  await expect.poll(await lookIn("?vek-theme=misspelt")).toEqual(usual);
});

// A button has to appear on each screen. Requests for single library modules are collected as
// errors by openLogonPage and fail the test at its end.
test("every screen is drawn when the page is opened as a file", async () => {
  const { page, show, call } = await openLogonPage("", {}, true);
  for (const [view, record] of Object.entries(samples)) {
    await show(view, record);
    await page.locator("#vbox_outer .vekMBtn").first().waitFor();
  }
  await call("showNotification", null, "Told", "Title");
  expect(await page.textContent(".korvLogonDialog")).toContain("Told");
});

test("a new passcode is ticked off as it is typed, and sent only when it is valid, repeated and has an owner", async () => {
  const { page, show, fill, sent, complaint } = await openLogonPage();
  const multiUserInfo = { userList: [{ displayName: "Ines" }] };
  // The policy's values come as strings here; the change screen's test passes a number.
  await show("setPasscode", { policyContext: { minLength: "4", hasDigits: "true" }, multiUser: true, multiUserInfo });
  const marks = () => page.locator("[id^=passcode_policy_checks]").allTextContents();
  // The field has to point to the rules by id, so that a screen reader tells them along with the
  // field.
  const describers = await page.getAttribute("#Password_item-inner", "aria-describedby");
  const told = describers?.split(" ").map((id) => page.textContent(`#${id}`));
  expect((await Promise.all(told ?? [])).join(" ")).toMatch(/4 characters.*digit/i);
  await fill("Password_item", "a1");
  // "a1" has two of the four characters but does have a digit, so only the second rule is ticked.
  expect(await marks()).toEqual(["", "✓"]);
  await fill("input_user_id", " Ines ");
  await page.click("#button_ok");
  expect(await complaint("input_user_id")).toContain("already");
  // Names are compared without the blanks around them but with their case: " Ines " collides with
  // the existing "Ines", while " ines " passes and is sent as "ines".
  await fill("input_user_id", " ines ");
  await page.keyboard.press("Enter");
  expect(await complaint("Password_item")).toContain("rules");
  // The complaint has moved the focus into the passcode field, so the keys go there. End puts the
  // caret behind "a1", which makes "a1bc": four characters, and both rules are met.
  await page.keyboard.press("End");
  await page.keyboard.type("bc");
  expect(await marks()).toEqual(["✓", "✓"]);
  await page.keyboard.press("Enter");
  expect(await complaint("Password_confirm_item")).toContain("match");
  await fill("Password_confirm_item", "a1bc");
  await page.click("#button_disable");
  // Here the disable button sends at once. The typed values outlast this, so OK can send them
  // next.
  expect(await sent()).toMatchObject(["SUBMIT", { passcodeEnabled: false }]);
  await page.click("#button_ok");
  expect(await sent()).toMatchObject(["SUBMIT", { passcode: "a1bc", passcodeEnabled: true, userDisplayName: "ines" }]);

  // Even without a policy, an empty passcode is refused.
  await show("setPasscode");
  await page.click("#button_ok");
  expect(await complaint("Password_item")).toContain("rules");
});

test("the change screen switches the passcode off and on, and takes the old one from a preceding unlock", async () => {
  const { page, show, fill, sent, complaint } = await openLogonPage();
  const buttons = () => page.locator(".korvLogonCard button").evaluateAll((all) => all.map(({ id }) => id));
  await show("changePasscode");
  // Unlike on the screen for a new passcode, this button only switches the form over. OK sends the
  // change, and not before the old passcode is given.
  await page.click("#button_disable");
  await page.click("#button_ok");
  expect(await complaint("input_old_passcode")).toBe("Enter old passcode");
  await fill("input_old_passcode", "old");
  await page.click("#button_ok");
  expect(await sent()).toMatchObject(["SUBMIT", { oldPasscode: "old", passcode: null, passcodeEnabled: false }]);

  await show("changePasscode", { passcodeEnabled: false });
  expect(await buttons()).toEqual(["button_enable", "cancel_password_change"]);
  await page.click("#button_enable");
  expect(await buttons()).toEqual(["button_ok", "button_disable", "cancel_password_change"]);

  // The passcode from the unlock comes with the record and is sent as the old one without being
  // typed. "new" has just the three characters that the policy asks for.
  await show("changePasscode", { unlockPasscode: "used", passcodeChallengeReason: 1, policyContext: { minLength: 3 } });
  expect(await page.textContent("#passcode_policy_panel")).toContain("expired");
  expect(await buttons()).toEqual(["button_ok", "cancel_password_change"]);
  await fill("Password_item", "new");
  await fill("Password_confirm_item", "new");
  await page.click("#button_ok");
  expect(await sent()).toMatchObject(["SUBMIT", { oldPasscode: "used", passcode: "new" }]);
});

test("the unlock screen follows the chosen user, and asks before it forgets them", async () => {
  const { page, show, fill, sent } = await openLogonPage();
  const { userList } = samples.enterPasscode.multiUserInfo;
  // The current user goes before the one who logged in last, so the second user is chosen at
  // first. With the default passcode there is no field, and null is sent.
  await show("enterPasscode", { multiUser: true, multiUserInfo: { userList, currentUser: "2", lastLoginUser: "1" } });
  expect(await page.isVisible("#Password_item")).toBe(false);
  await page.click("#button_ok");
  expect(await sent()).toMatchObject(["SUBMIT", { unlockPasscode: null, currentSelectedUser: userList[1] }]);
  await page.click("#userSelectBox");
  await page.getByRole("option", { name: "Ines Kovač" }).click();
  await fill("Password_item", "secret");
  await page.click("#button_ok");
  expect(await sent()).toMatchObject(["SUBMIT", { unlockPasscode: "secret", currentSelectedUser: userList[0] }]);
  // This only opens a dialog that bears the user's name; FORGOT is sent after the deletion is
  // confirmed there.
  await page.click("#button_forgotPasscode");
  await page.getByRole("dialog", { name: "Ines Kovač" }).getByRole("button", { name: "Delete data" }).click();
  expect(await sent()).toMatchObject(["FORGOT", { currentSelectedUser: userList[0] }]);

  // With the scan enabled, showing the screen is enough to send the action; nobody clicks
  // anything.
  await show("enterPasscode", { fingerprintScanEnabled: true });
  await page.waitForSelector(".vekMBusyDialog");
  expect((await sent())[0]).toBe("FINGERPRINT");
});

test("a new screen can be filled in and sent while the busy indicator of the former one is fading out", async () => {
  const { page, show, fill, waiting } = await openLogonPage();
  await show("enterEmail");
  await fill("Email_item", "ines@example.com");
  await page.click("#button_ok");
  await page.waitForSelector(".vekMBusyDialog");
  // The queue is emptied by hand because sent() would wait until the indicator is hidden. Closing
  // now takes a minute, so it is still fading while the next screen is filled in.
  await page.evaluate("eventsObject = {}; iab.busy._oDialog.oPopup.setDurations(0, 60_000)");
  await show("enterRegistrationInfo");
  await fill("user", "ines");
  await fill("password", "secret");
  await page.keyboard.press("Enter");
  await expect.poll(waiting).toMatchObject([{ actionId: "SUBMIT", info: { user: "ines", password: "secret" } }]);
});

test("what is typed and sent on a first screen before the rest of the page has come is sent then, once", async () => {
  const { page, show, fill, sent, waiting } = await openLogonPage();
  // The promise's function runs at once, so letCome is the real resolve before anything can call
  // it.
  let letCome = () => {};
  const held = new Promise<void>((resolve) => {
    letCome = resolve;
  });
  // Holds back the later part of the page until letCome is called, then lets the request go on.
  await page.route("**/later.js", (route) => held.then(() => route.continue()));
  await show("enterPasscode");
  await fill("Password_item", "secret");
  // Enter and the click both ask to submit while that part is held back. They have to end up as
  // one action, since sent() accepts no more than one.
  await page.press("#Password_item-inner", "Enter");
  await page.click("#button_ok");
  expect(await waiting()).toEqual([]);
  letCome();
  await page.waitForSelector(".vekMBusyDialog");
  expect(await sent()).toMatchObject(["SUBMIT", { unlockPasscode: "secret" }]);
});

test("on a phone, a tap or a key in the passcode's field waits for nothing else", async () => {
  const { page, show } = await openLogonPage("", {
    viewport: { width: 360, height: 660 },
    isMobile: true,
    hasTouch: true,
  });
  // This handler neither answers nor continues the request, so the rest of the page stays out for
  // the whole test.
  await page.route("**/later.js", () => {});
  await show("enterPasscode");
  await page.tap("#Password_item-inner");
  // These keys mean something to lists and dialogs. Here they must neither be held up nor keep the
  // text typed after them from reaching the field.
  for (const key of ["ArrowDown", "PageUp", "Escape"]) await page.keyboard.press(key);
  await page.keyboard.type("secret");
  expect(await page.inputValue("#Password_item-inner")).toBe("secret");
});

test("where the rest of the page is lost on its way once, it is asked for again and comes whole", async () => {
  const { page, show, fill, sent } = await openLogonPage();
  // Only the first request fails; the second one gets through, and the submit made meanwhile must
  // not be lost.
  await page.route("**/later.js", (route) => route.abort("connectionreset"), { times: 1 });
  await show("enterPasscode");
  await fill("Password_item", "secret");
  await page.click("#button_ok");
  expect(await sent()).toMatchObject(["SUBMIT", { unlockPasscode: "secret" }]);
});

test("the unlock screen's late move of the focus leaves an opened list of users open", async () => {
  const { page, call, show } = await openLogonPage();
  // The modules for several users come now, not while the clock stands.
  await show("enterPasscode", samples.enterPasscode);
  // From here on the page's timers run only when the test moves the clock, so the list can be
  // opened before the late focus timer is due.
  await page.clock.install({ time: 0 });
  await page.clock.pauseAt(60_000);
  await call("showScreen", { viewID: "enterPasscode" }, samples.enterPasscode);
  await page.clock.runFor(50);
  await page.click("#userSelectBox");
  // Two seconds give the delayed focus its turn; if it went to the passcode field, the list would
  // close.
  await page.clock.runFor(2000);
  expect(await page.getAttribute("#userSelectBox", "aria-expanded")).toBe("true");
});

test("a notification is text and is acknowledged once; its Enter key does not submit the screen behind it", async () => {
  const { page, call, show, fill, sent, waiting } = await openLogonPage();
  const custom = { hiddenFields: ["resourcePath", "farmId"] };
  await show("enterRegistrationInfo", { custom, https: true, serverPort: 8080, resourcePath: "/x", farmId: "" });
  await fill("user", " ines ");
  // The blanks and braces have to arrive unchanged: a password is not trimmed, and its text is not
  // read as a binding path.
  await fill("password", " {/user} ");
  // The first case has a message without a key, the second a key without a known text, which is
  // then shown itself. Markup and braces have to appear literally in both.
  for (const [key, message, press] of [
    [null, "<b>{bold}</b>", "Enter"],
    ["<i>unknown</i>", null, "Escape"],
  ]) {
    await call("showNotification", key, message, "Title", "more");
    await page.waitForSelector(".korvLogonDialog button:focus");
    expect(await page.textContent(".korvLogonDialog")).toContain(key ?? message);
    // The key is released only after the dialog has gone, so its keyup lands on the screen behind.
    // A submit from there would be a second action, and sent() would fail.
    await page.keyboard.down(String(press));
    await page.waitForSelector(".korvLogonDialog", { state: "detached" });
    await page.keyboard.up(String(press));
    // The acknowledgement carries the key and the extra information as a JSON string, but not the
    // message.
    expect(await sent()).toEqual(["ERRORACK", JSON.stringify({ key, extraInfo: "more" })]);
  }
  await page.press("#password-inner", "Enter");
  // A second Enter while the first submit is pending must not add another action.
  await page.keyboard.press("Enter");
  // The user name is trimmed and the password is not. Values kept from the record go out as
  // strings, 8080 as "8080", and the empty farmId as null.
  const typed = { serverHost: "", user: "ines", password: " {/user} ", securityConfig: "" };
  const kept = { https: "true", serverPort: "8080", resourcePath: "/x", farmId: null };
  expect(await sent()).toEqual(["SUBMIT", { ...typed, ...kept }]);

  await show("changePassword", { user: "ines", password: "old" });
  // With the new password still empty, Enter sends nothing.
  await page.press("#Password_item-inner", "Enter");
  expect(await waiting()).toEqual([]);
  await fill("Password_item", "new");
  await fill("ConfirmPassword_item", "new");
  await page.click("#button_ok");
  // Both members hold the new password; the old one from the record is not sent along.
  expect(await sent()).toEqual(["SUBMIT", { password: "new", newPassword: "new" }]);
});

test("Enter after the user name leads to the password, and after that registers", async () => {
  const { page, show, fill, sent, waiting } = await openLogonPage();
  await show("enterRegistrationInfo");
  await page.getByRole("status").getByText("Register this device").waitFor();
  await fill("user", "ines");
  await page.keyboard.press("Enter");
  await page.waitForSelector("#password-inner:focus");
  // Confirms a composed word. Safari tells of it after the composition's end.
  await page.dispatchEvent("#password-inner", "keydown", { key: "Enter", keyCode: 229 });
  // Neither event may submit: the keydown has the code 229 of a key that an input method handles,
  // and the keyup alone looks like a plain Enter.
  await page.dispatchEvent("#password-inner", "keyup", { key: "Enter", keyCode: 13 });
  expect(await waiting()).toEqual([]);
  await page.keyboard.type("secret");
  await page.keyboard.press("Enter");
  expect(await sent()).toMatchObject(["SUBMIT", { user: "ines", password: "secret" }]);
});

test("the registration names the host that gets the password, whatever its address begins with", async () => {
  const { page, show, fill } = await openLogonPage();
  const destination = page.locator("#reg_destination");
  const warning = page.getByText("not encrypted");
  // Reads like a known host at its start, but what stands before the @ is only user information;
  // the real host is at the end.
  const serverHost = `apps.company.example@${"sign-on.".repeat(20)}thief.example`;
  await show("enterRegistrationInfo", {
    custom: { hiddenFields: ["serverHost", "https"] },
    serverHost,
    https: "false",
  });
  // Long hosts are shortened at the front: after the ellipsis come the last 80 characters, 67 and
  // the 13 of "thief.example". The warning appears too, so the string "false" counts as no
  // encryption.
  expect(await destination.innerText()).toMatch(/^….{67}thief\.example$/);
  await warning.waitFor();

  // Without a host there is no destination to show. It appears as the host is typed, with the port
  // from the record.
  await show("enterRegistrationInfo", { serverHost: "", serverPort: "8443", https: true });
  expect(await destination.isVisible()).toBe(false);
  await fill("serverHost", "apps.company.example");
  await page.getByText("apps.company.example:8443", { exact: true }).waitFor();
  expect(await warning.isVisible()).toBe(false);
  await page.locator("#https").click();
  await warning.waitFor();
});

test("the configuration screen checks the address, offers earlier ones and flags a scan or a cancel", async () => {
  const { page, show, fill, sent, complaint } = await openLogonPage();
  await show("enterNuvraConfiguration", samples.enterNuvraConfiguration);
  await fill("configuration_input", "ftp://files");
  await page.keyboard.press("Enter");
  expect(await complaint("configuration_input")).toContain("https://");
  // A scan is sent although the field still holds the refused address, since the scan is to
  // replace it.
  await page.click("#button_barcodescan");
  expect(await sent()).toMatchObject(["SUBMIT", { barcodescan: true }]);
  await page.click("#configuration_input-arrow");
  // The earlier addresses are split at "^" and counted from 0, so this is the second one, on the
  // test host.
  await page.click("#previousURL1");
  expect(await page.textContent("#configuration_input-error")).toBe("");
  await page.click("#button_ok");
  const chosen = { cancelled: false, nuvraConfiguration: "https://test.meridian.example" };
  // The record goes back along with the choice. As the comparison is exact, the flag of the scan
  // before must not still be set.
  expect(await sent()).toEqual(["SUBMIT", { ...samples.enterNuvraConfiguration, ...chosen }]);
  await page.click("#button_cancel");
  // A cancel drops the chosen address instead of sending it along.
  expect(await sent()).toMatchObject(["SUBMIT", { cancelled: true, nuvraConfiguration: "", valueStateText: null }]);
});

test("the plain screens send what was typed under the names that the flows read", async () => {
  const { page, show, fill, sent } = await openLogonPage();
  const provider = "SCR_GET_CERTIFICATE_PROVIDER_PARAMETER";
  // Each row names a view, its record, the field to fill and the member under which the flow
  // expects the text.
  for (const [view, record, id, member] of [
    ["enterEmail", {}, "Email_item", "email"],
    ["enterBrennicUsernamePassword", {}, "password_input", "brennicPassword"],
    [provider, samples[provider], "parameter0", "pin"],
    ["enterSSOPasscode", {}, "Password_item", "ssoPasscode"],
    ["SCR_SSOPIN_CHANGE", {}, "Password_item", "ssoPasscode"],
  ] as const) {
    await show(view, record);
    await fill(id, "typed");
    await page.click("#button_ok");
    expect(await sent()).toMatchObject(["SUBMIT", { [member]: "typed" }]);
  }
  // The loop's last view is still open. Skipping asks first, and SKIP is sent only after the
  // second button.
  await page.click("#button_skip");
  await page.click("button[id^=lButton_ok_skip_sso]");
  expect((await sent())[0]).toBe("SKIP");
});

test("usage data is allowed only with the box ticked", async () => {
  const { page, show, sent } = await openLogonPage();
  await show("askUsageCollectionPermission", samples.askUsageCollectionPermission);
  await page.click("#button_learn_more_2");
  // Policies are counted from 0, so 2 stands for the crash reports.
  expect(await sent()).toEqual(["LEARNMORE", 2]);
  // Without the tick this only brings up a message, which goes once the box is ticked.
  await page.click("#button_allow");
  await page.waitForSelector("#checkbox_msg");
  await page.click("#checkbox_allow");
  await page.waitForSelector("#checkbox_msg", { state: "hidden" });
  await page.click("#button_allow");
  expect(await sent()).toMatchObject(["SUBMIT", { isPermissionGranted: true }]);
  // The tick has not been taken back, and yet the answer to this button is no.
  await page.click("#button_deny");
  expect(await sent()).toMatchObject(["SUBMIT", { isPermissionGranted: false }]);
});

test("a classic form compares repeated fields, asks before an action and keeps its values for the next", async () => {
  const { page, show, fill, sent } = await openLogonPage();
  // These descriptions build the form: "confirm" adds a second field ending in _CONFIRM, and
  // "confirmKey" puts a question before the button's action.
  const fields = {
    passcode: { uiKey: "FLD_PASSCODE", type: "password", confirm: ["SUBMIT"] },
    https: { uiKey: "FLD_IS_HTTPS", type: "switch", default: false },
    protocol: { uiKey: "FLD_COMMUNICATORID", default: "REST", visible: false },
    skip: { uiKey: "FLD_SKIP_SSOPIN", type: "button", actionId: "SKIP", confirmKey: "CNF_SKIP_SSOPIN" },
  };
  const answer = async (name: string) => {
    await page.click(`.vekMDialog button:has-text('${name}')`);
    await page.waitForSelector(".vekMMessageDialog", { state: "hidden" });
  };
  await show("enterEmail");
  await show({ id: "FIRST", nav: { submit: {} }, fields }, { passcode: "not to be shown", https: "true" });
  // A password in the record is not put into its field, while the string "true" for the switch
  // overrides its default and is sent as a boolean.
  expect(await page.inputValue("#FLD_PASSCODE-inner")).toBe("");
  await fill("FLD_PASSCODE", "one");
  await page.click("#BTN_SUBMIT");
  expect(await page.textContent(".vekMDialog")).toContain("“Passcode” and “Repeat passcode”");
  await answer("OK");
  // Cancel must send nothing. If it did, sent() would find two actions after the OK that follows.
  await page.click("#FLD_SKIP_SSOPIN_button button");
  await answer("Cancel");
  await page.click("#FLD_SKIP_SSOPIN_button button");
  await answer("OK");
  expect(await sent()).toEqual(["SKIP", undefined]);
  await fill("FLD_PASSCODE_CONFIRM", "one");
  await page.click("#BTN_SUBMIT");
  // Compared as a string, so the order counts as well: the hidden protocol is sent too, after the
  // visible fields.
  const values = [
    "SUBMIT",
    JSON.stringify({ passcode: "one", https: true, passcode_CONFIRM: "one", protocol: "REST" }),
  ];
  expect(await sent()).toEqual(values);
  await show({ id: "SECOND", nav: { submit: {} }, fields: {} }, "");
  await page.click("#BTN_SUBMIT");
  // The second form has no fields and an empty record, so these values can only come from the
  // first one.
  expect(await sent()).toEqual(values);
});

// Only the address relative to the page is taken. Browsers read leading backslashes like slashes,
// so the third one would lead to another host. The data address contains "company.css" so that the
// locator would find its link too.
test.each([
  ["../../../company.css", true],
  ["https://elsewhere.example/company.css", false],
  ["\\\\elsewhere.example/company.css", false],
  ["data:text/css,/*company.css*/", false],
])("the style sheet %s is taken: %s", async (styleSheet, isTaken) => {
  const { page, show } = await openLogonPage();
  await show("enterEmail", { custom: { styleSheet, copyrightMsg: ["{Meridian}"] } });
  expect(await page.locator("link[href*='company.css']").count()).toBe(Number(isTaken));
  expect(await page.textContent("#copyright")).toBe("{Meridian}");
});

test("on Windows, an action that equals the one before is reported too", async () => {
  const { page, call } = await openLogonPage("?platform=windows");
  // Collects what a listener for fragment changes would hear. The browser fires no such event when
  // the fragment stays the same, so equal actions need something between them.
  await page.evaluate("heard = []; onhashchange = (event) => heard.push(event.newURL.split('#')[1])");
  const long = { text: "x".repeat(2000) };
  // The short value fits into the fragment. The 2000 characters go into the local storage instead,
  // and the fragment only says that a payload waits there.
  for (const value of [0, 0, long, long]) await call("triggerEventForJsView", "LEARNMORE", value);
  const stored = "SUBMIT&iabpayload";
  const heard = () => page.evaluate("heard.filter((fragment) => fragment !== 'READY')");
  await expect.poll(heard).toEqual(["LEARNMORE+0", "LEARNMORE+0", stored, stored]);
  // The stored text still names the real action, LEARNMORE, and carries a reqId that the caller
  // did not pass.
  expect(await page.evaluate("localStorage.iabpayload")).toMatch(/^#LEARNMORE\+%7B%22text.*reqId%22%3A1%7D$/);
});
