/*
 * Puts seven ways of keeping a text through six disturbances, such as a lock, a user change, full
 * storage or a reload, in a real page. For each situation, the calls and the disturbance run in
 * one go in the page, and their answers are noted on the document element. Then the app is started
 * anew for the second user and for the first, and both look for the text. A call that reported
 * success must have left its text for the first user. Users come from the registrations at the
 * top, and the rounds rely on the first user being active when they begin.
 */
import { expect, test } from "vitest";
import type { UncheckedExec } from "../../../src/container/calls";
import { APP, fillStorage, openContainer, registration, service } from "./native";

/** What keeps a text, and what has it then. The texts are numbers, since a badge is one. */
const KEEPERS: [service: string, action: string, argumentsFor: (text: string) => unknown[], read: unknown[]][] = [
  ["EncryptedStorage", "setItem", (text) => ["store", "key", text, null], ["getItem", "store", "key", null]],
  ["EncryptedStorage", "setItem", (text) => ["guarded", "key", text, "word"], ["getItem", "guarded", "key", "word"]],
  ["ZundLogonCorePluginJS", "setSecureStoreObject", (text) => ["key", text], ["getSecureStoreObject", "key"]],
  ["KorvPushPlugin", "setBadgeNumber", (text) => [Number(text)], ["getBadgeNumber"]],
  ["Calendar", "createEventInDefaultCalendar", (text) => [{ title: text }], ["findEvent", {}]],
  ["Logging", "logRawMessage", (text) => [text], ["getFormattedLog"]],
  ["Usage", "log", (text) => [text, {}, ""], ["getReports"]],
];

/** What happens right before or right after the calls, in the page. */
const SITUATIONS: Record<string, { before?: (other: string) => unknown; after?: (other: string) => unknown }> = {
  "the vault is locking": { before: lock },
  "the vault locks": { after: lock },
  "another user is coming": { before: signOn },
  "another user comes": { after: signOn },
  "the storage is full": { before: fillStorage },
  "the page goes": { after: () => location.reload() },
};

/**
 * Reaches the page as source text and is rebuilt there, so it may use the page's globals, such as
 * container, but nothing from this module.
 */
function lock() {
  container.exec(null, null, "ZundLogonCorePluginJS", "lockSecureStore", []);
}

/**
 * Gets the user as its argument, since as source text in the page it can't see the users array of
 * the test.
 */
function signOn(user: string) {
  container.exec(null, null, "ZundLogonCorePluginJS", "activateSecureStoreForUser", [null, user]);
}

test("what a call has reported as kept is there after the next start, for its user alone", async () => {
  const { page, core } = await openContainer({ platform: "ios" });
  const users: string[] = [];
  await core("initWithApplicationId", APP, null, null, null, { multiUser: true });
  for (const _ of ["first", "second"]) {
    // Each registration needs a state without a current user, so the one of the round before is
    // put aside first. The name that persistRegistration returns is later used to sign on.
    await core("deactivateCurrentUser", true);
    await core("registerWithContext", registration());
    users.push((await core("persistRegistration", "{}")).state.multiUser.currentUser);
  }
  /** Which of the calls have left the text, for a user who starts the app. */
  const findAs = async (user: string, text: string) => {
    // A reload drops all that the page held in memory, so what is found afterwards was really
    // stored.
    await page.reload();
    await core("initWithApplicationId", APP, null, null, null, { multiUser: true });
    await core("activateSecureStoreForUser", null, user);
    await service(page, "Usage")("init", "/nowhere", "key", 3);
    const found = KEEPERS.map(async ([name, , , [action, ...args]]) =>
      JSON.stringify(await service(page, name)(action as string, ...args)).includes(text),
    );
    return Promise.all(found);
  };

  // Makes the first user the active one for the first situation. Its findings are of no interest.
  await findAs(users[0], "");
  for (const [index, [situation, { before, after }]] of Object.entries(SITUATIONS).entries()) {
    // A text of its own for each round, 4711, 4712 and so on up to 4716, so that what an earlier
    // round has left can't pass for this one's.
    const text = String(4711 + index);
    const ends = () => page.evaluate(() => document.documentElement.dataset.ends?.trim().split(" ") ?? []);
    await page.evaluate(
      ({ calls, before, after, other }) => {
        const { dataset } = document.documentElement;
        delete dataset.ends;
        const tell = (end: string) => {
          dataset.ends = `${dataset.ends ?? ""} ${end}`;
        };
        // Functions can't be handed to the page, but their source can. It is wrapped in
        // parentheses to become an expression and called with the second user's name.
        new Function("other", `(${before})(other)`)(other);
        for (const [index, [name, action, args]] of calls.entries()) {
          // The position tells whose answer it is: the second call notes kept1 or failed1.
          const ends = ["kept", "failed"].map((end) => () => tell(`${end}${index}`));
          (container.exec as UncheckedExec)(ends[0], ends[1], name, action, args);
        }
        // Runs in the same task as the calls, before any callback that comes later, so the
        // disturbance meets them while they are still under way.
        new Function("other", `(${after})(other)`)(other);
      },
      {
        calls: KEEPERS.map(([name, action, args]) => [name, action, args(text)] as const),
        before: String(before ?? (() => {})),
        after: String(after ?? (() => {})),
        other: users[1],
      },
    );
    if (situation === "the page goes") await page.waitForEvent("load");
    else await expect.poll(ends).toHaveLength(KEEPERS.length);
    // After a reload the notes are gone with the old document, and this is an empty list.
    const told = await ends();
    // The order matters: the first user comes last and so is the active one again when the next
    // round starts.
    const [others, own] = [await findAs(users[1], text), await findAs(users[0], text)];
    // A call that failed may lose its text. Where the page goes no answer can be awaited, so there
    // all texts must be found. Entries of the Calendar may be seen by the other user too.
    const faults = KEEPERS.flatMap(([name, action], call) => [
      (situation === "the page goes" || told.includes(`kept${call}`)) && !own[call] && `${name}.${action} is lost`,
      others[call] && name !== "Calendar" && `${name}.${action} is the other user's`,
    ]);
    expect(faults.filter(Boolean), situation).toEqual([]);
    // Finds a call that has answered twice: kept3 and failed3 both shrink to 3, so the set would
    // be smaller than the list.
    expect(new Set(told.map((end) => end.replace(/\D+/, ""))).size, `${situation}: answers`).toBe(told.length);
  }
});
