// A service that gives an order and all its items new ETags as soon as one of them is changed, here a supplier and its products.
import { expect, test } from "vitest";
import { createSaver, TIMES } from "../sharedVersions";
import { type Any, connect, next, rowsAt, textsOf, until } from "./shop";

/** Where the products are read by themselves, only the metadata tell of the supplier that they belong to. */
async function showSupplier(
  { sharesVersions = true, isApart = false, refreshAfterChange = true } = {},
  kind: "v2" | "v2parts" = isApart ? "v2parts" : "v2",
) {
  const { service, model, create, read, submit } = connect({ refreshAfterChange }, undefined, kind);
  if (sharesVersions) await service.call("shareVersions");
  // Unless the products are read apart, the form has the rows as well, and `list` is the form
  // itself. Otherwise the list reads "/Products" through a binding of its own.
  const form = create({ text: "{Name}", ...(!isApart && rowsAt("Products")) }).bindObject("/Suppliers(1)");
  const list = isApart ? create(rowsAt("/Products")) : form;
  // The tests edit and delete records that the model must have read before, so nothing goes on
  // until both are on display.
  await until(() => expect([form.getText(), ...textsOf(list).slice(0, 2)]).toEqual(["S1", "P1", "P2"]));
  const enter = (keys: string[], text: string) => {
    for (const key of keys) model.setProperty(`/${key}/Name`, text);
  };
  // Without a list of answers the whole $batch has failed. Otherwise the first answer decides: a
  // message in it means that the save was refused.
  const isSaved = async () => {
    const { __batchResponses: answers } = await submit();
    return !!answers && !answers[0]?.message;
  };
  // The deletion joins the group of the edits, so it waits for the next save and goes out together
  // with them.
  const remove = (key: string) => model.remove(`/${key}`, { groupId: "changes" });
  /** @param act What a colleague does before the save arrives, unless that had to be told before what it would replace. */
  const isSavedDespite = async (act: () => unknown) => {
    await service.delay("MERGE");
    // The listener has to be there before the save starts, or the event could pass unheard.
    const left = next(model, "batchRequestSent");
    const saved = isSaved();
    // If the save ends without a $batch being sent, `left` never comes; the race keeps the test
    // from waiting for it forever.
    await Promise.race([left, saved]);
    await act();
    await service.release();
    return saved;
  };
  return { service, model, enter, remove, read, isSaved, isSavedDespite, ...createSaver({ service, enter, isSaved }) };
}

test.each([
  [["Suppliers(1)", "Products(1)"]],
  [["Products(1)", "Products(2)"]],
  [["Products(1)", "Suppliers(1)", "Products(2)"]],
])("%j can be saved together at once", async (keys) => {
  const { enter, isSaved, namesOf, learn } = await showSupplier();
  expect(await learn(keys)).toBe(1);
  expect(await namesOf(keys)).toEqual(keys.map(() => "First"));
  // Together, each of the first two alone, then together again: every round relies on the ETags
  // that the round before has left in the model.
  for (const edited of [keys, [keys[0]], [keys[1]], keys]) {
    enter(edited, `Then ${edited}`);
    expect(await isSaved()).toBe(true);
    expect(await namesOf(edited)).toEqual(edited.map(() => `Then ${edited}`));
  }
});

/**
 * The supplier stands first and its products follow; the tests below pick records by these
 * positions, so `slice(1)` means the products alone.
 */
const KEYS = ["Suppliers(1)", "Products(1)", "Products(2)"];

test.each([true, false].flatMap((isAnew) => ["saved", "deleted"].map((act) => ({ act, isAnew }))))(
  "a supplier can be saved after a product that was read apart has been $act (read anew: $isAnew)",
  async ({ act, isAnew: refreshAfterChange }) => {
    const { enter, remove, isSaved, namesOf } = await showSupplier({ isApart: true, refreshAfterChange });
    // Either act gives the supplier a new ETag too, although the model has read it separately. The
    // supplier's save right after it succeeds only if the model doesn't insist on the old one.
    if (act === "saved") enter([KEYS[1]], "Mine");
    else remove(KEYS[1]);
    expect(await isSaved()).toBe(true);
    enter([KEYS[0]], "Mine");
    expect(await isSaved()).toBe(true);
    expect(await namesOf([KEYS[0]])).toEqual(["Mine"]);
  },
);

// The number is the most saves allowed until all edits are through. Two products without their
// supplier may take a second one.
test.each([
  [KEYS.slice(0, 2), 1],
  [KEYS.slice(1), 2],
  [KEYS, 1],
])("%j can be saved together also where nothing tells that they belong together", async (keys, saves) => {
  // Naming "v2" overrides the kind that reading apart would choose, so the metadata don't tell of
  // the connection either.
  const { namesOf, learn } = await showSupplier({ isApart: true }, "v2");
  expect(await learn(keys)).toBeLessThanOrEqual(saves);
  expect(await namesOf(keys)).toEqual(keys.map(() => "First"));
});

test.each([false, true].flatMap((isApart) => KEYS.flatMap((key) => TIMES.map((time) => ({ key, time, isApart })))))(
  "what a colleague has made of $key $time is not replaced unseen (read apart: $isApart)",
  async ({ key, time, isApart }) => {
    const { service, model, enter, isSaved, isSavedDespite, namesOf, learn } = await showSupplier({ isApart });
    const change = () => service.call("edit", key, { Name: "Colleague's" });
    // The model first gets to know how the service deals with ETags, since that knowledge must not
    // make it overwrite a colleague's change later.
    await learn(KEYS);
    if (time === TIMES[2]) {
      // Picks another record of the same order: Products(1) for the supplier, the supplier for
      // either product. Its save renews the ETag of `key` as well, and the colleague's change
      // comes after that.
      enter([KEYS.find((one) => one !== key) as string], "Other");
      expect(await isSaved()).toBe(true);
    }
    enter(time === TIMES[2] ? [key] : KEYS, "Mine");
    if (time !== TIMES[1]) await change();
    // At the other times the expression is just false, as the change has been made before the
    // save.
    expect(await isSavedDespite(() => time === TIMES[1] && change())).toBe(false);
    expect(await namesOf([key])).toEqual(["Colleague's"]);
    expect(model.hasPendingChanges()).toBe(true);
  },
);

test("a service with an ETag for each doesn't pass for such a one after a deletion that a colleague's change has refused", async () => {
  const { service, model, enter, isSavedDespite, namesOf, learn } = await showSupplier({ sharesVersions: false });
  // The colleague's edit makes the ETag that the model holds for Products(2) outdated, so the
  // deletion queued next is bound to be refused.
  await service.call("edit", KEYS[2], { Price: 9 });
  model.remove(`/${KEYS[2]}`, { groupId: "changes" });
  // The deletion is still in the queue and goes out with these edits. Its refusal must not be
  // taken as a sign that the records share their versions.
  await learn(KEYS.slice(0, 2));
  enter(KEYS.slice(0, 2), "Mine");
  expect(await isSavedDespite(() => service.call("edit", KEYS[0], { Name: "Colleague's" }))).toBe(false);
  expect(await namesOf([KEYS[0]])).toEqual(["Colleague's"]);
});

test("nor does it after it has asked for an ETag", async () => {
  const { service, enter, isSaved, isSavedDespite, namesOf } = await showSupplier({ sharesVersions: false });
  // Status 428 asks for a precondition. It says nothing about whether other records get new ETags,
  // so the next save must still notice the colleague.
  await service.call("refuse", "MERGE Suppliers(1)", { status: 428, body: "If-Match is missing" });
  enter(KEYS.slice(0, 2), "Mine");
  expect(await isSaved()).toBe(false);
  await service.call("relent");
  expect(await isSavedDespite(() => service.call("edit", KEYS[1], { Name: "Colleague's" }))).toBe(false);
  expect(await namesOf([KEYS[1]])).toEqual(["Colleague's"]);
});

const properties = { Name: "New", SupplierID: 9 };
/**
 * The inner quotes belong to the value, as OData writes strings in a URL that way.
 */
const urlParameters = { ID: 5, Name: "'New'" };

// The functions add the request that is refused; the last row needs none, since its own edit is
// refused. A 412 is also what an outdated ETag gets, so the status alone doesn't tell the cases
// apart.
test.each([
  ["a new record", "POST Products", 404, (model: Any) => model.createEntry("/Products", { properties })],
  [
    "an action",
    "Rename",
    412,
    (model: Any) => model.callFunction("/Rename", { method: "POST", groupId: "changes", urlParameters }),
  ],
  ["an edit of a record that a colleague has locked", "MERGE Products(2)", 412, () => {}],
])("nor does it after %s has been refused for another reason", async (_, text, status, add) => {
  const page = await showSupplier({ sharesVersions: false, isApart: true }, "v2");
  const { service, model, enter, isSaved, isSavedDespite, namesOf } = page;
  await service.call("refuse", text, { status, body: "Not this one" });
  add(model);
  enter(KEYS.slice(1), "Mine");
  expect(await isSaved()).toBe(false);
  await service.call("relent");
  expect(await isSavedDespite(() => service.call("edit", KEYS[2], { Name: "Colleague's" }))).toBe(false);
  expect(await namesOf([KEYS[2]])).toEqual(["Colleague's"]);
});

test.each([
  ["Suppliers(1)", 2],
  ["Products(1)", 3],
])("%s can be saved together with the deletion of an item", async (key, most) => {
  const { enter, remove, read, isSaved, namesOf } = await showSupplier();
  enter([key], "Mine");
  remove("Products(2)");
  let saves = 1;
  // Counts the attempts up to the first success. With `most` at 2, a failure and a success end at
  // 2, while two failures end at 3 and break the limit.
  while (saves <= most && !(await isSaved())) saves++;
  expect(saves).toBeLessThanOrEqual(most);
  expect(await namesOf([key])).toEqual(["Mine"]);
  // One of the two products is left, so the deletion went through along with the edit.
  expect((await read("/Suppliers(1)/Products")).results).toHaveLength(1);
});

test.each(KEYS.flatMap((key) => TIMES.slice(0, 2).map((time) => [key, time])))(
  "nothing is deleted unseen beside an edit if a colleague changes %s %s",
  async (key, time) => {
    const { service, model, enter, remove, isSavedDespite, namesOf, learn } = await showSupplier();
    const change = () => service.call("edit", key, { Name: "Colleague's" });
    await learn(KEYS);
    enter(["Products(1)"], "Mine");
    remove("Products(2)");
    if (time === TIMES[0]) await change();
    const isSaved = await isSavedDespite(() => time === TIMES[1] && change());
    if (key === "Suppliers(1)") {
      // Nobody has touched what is deleted.
      expect([isSaved, await namesOf([key])]).toEqual([true, ["Colleague's"]]);
      return;
    }
    expect(isSaved).toBe(false);
    // If `key` is Products(2), the same record is asked for twice and gives the colleague's name
    // both times. For Products(1) the second name is still "First", so the deletion was not
    // carried out either.
    expect(await namesOf([key, "Products(2)"])).toEqual([
      "Colleague's",
      key === "Products(2)" ? "Colleague's" : "First",
    ]);
    expect(model.hasPendingChanges()).toBe(true);
  },
);

test("an item can be deleted at once after its order was saved, also if nothing is read again then", async () => {
  const { remove, isSaved, learn } = await showSupplier({ refreshAfterChange: false });
  await learn(KEYS);
  // With refreshing off, no new read brings the current ETag after the save, yet the first attempt
  // has to succeed.
  remove(KEYS[2]);
  expect(await isSaved()).toBe(true);
});

test.each([true, false])(
  "a supplier with products that were read apart is deleted unless a colleague has changed one: %s",
  async (isChanged) => {
    const { service, enter, remove, isSaved } = await showSupplier({
      sharesVersions: false,
      isApart: true,
      refreshAfterChange: false,
    });
    if (isChanged) {
      await service.call("edit", KEYS[2], { Name: "Colleague's" });
      // Versions are not shared yet, so the change to the product leaves the supplier's ETag
      // alone. This edit without any property renews it separately.
      await service.call("edit", KEYS[0], {});
    }
    await service.call("shareVersions");
    // Now this save renews the ETags of the whole order. The deletion that follows must still tell
    // the model's own change from the colleague's.
    enter([KEYS[1]], "Mine");
    expect(await isSaved()).toBe(true);
    remove(KEYS[0]);
    expect(await isSaved()).toBe(!isChanged);
  },
);

test.each(
  [true, false].flatMap((isApart) => [undefined, "addUp", "shareVersions"].map((manner) => ({ isApart, manner }))),
)(
  "a supplier can be deleted together with what is done to its products, and a new one: $manner, read apart: $isApart",
  async ({ isApart, manner }) => {
    const { service, model, remove, isSaved, read } = await showSupplier({ sharesVersions: false, isApart });
    await service.call("deleteAlong");
    if (manner) await service.call(manner);
    // Product 1 moves to another supplier in the same save, so it has to survive the deletion of
    // the first one.
    model.setProperty("/Products(1)/SupplierID", 2);
    model.createEntry("Products", { context: model.getContext("/Suppliers(1)"), properties: { Name: "New" } });
    for (const key of ["Suppliers(1)", "Products(2)"]) remove(key);
    let saves = 1;
    // Stops after three failures with `saves` at 4, which exceeds either limit. Without a special
    // manner the very first save must succeed.
    while (saves < 4 && !(await isSaved())) saves++;
    expect(saves).toBeLessThanOrEqual(manner ? 3 : 1);
    // Product 1 is there with its new supplier and is followed by product 3, so product 2 is gone.
    expect((await read("/Products")).results.slice(0, 2)).toMatchObject([{ ID: 1, SupplierID: 2 }, { ID: 3 }]);
  },
);

test("a supplier that a colleague has changed is not deleted with its products", async () => {
  const { service, remove, isSaved, namesOf } = await showSupplier({ sharesVersions: false });
  await service.call("addUp");
  for (const key of ["Products(1)", "Suppliers(1)"]) remove(key);
  // The edit comes after both deletions were queued, so the model still holds the supplier's
  // earlier ETag when it saves.
  await service.call("edit", "Suppliers(1)", { Name: "Colleague's" });
  expect(await isSaved()).toBe(false);
  expect(await namesOf(["Suppliers(1)"])).toEqual(["Colleague's"]);
});
