// What goes without its ETag, since a change ahead of it gives its record another one.
import Heart from "vek/ui/model/odata/sync/Heart";
import type { Answer, ReadRequest, Request, SaveRequest } from "vek/ui/model/odata/sync/types";
import { expect, test } from "vitest";
import Page from "./Page";

/**
 * Sets up a heart that knows an order and its item, both with ETag 1, and helpers that play the
 * service. Requests come out of `heart.due()`, and their answers go back in through `heart.take`.
 */
function showOrder() {
  const heart = new Heart(new Page());
  const tell = (key: string, eTag: string) => heart.tell(key, { a: "1", b: "1" }, heart.tick(), eTag, true);
  for (const key of ["order", "item(1)"]) tell(key, "1");
  // A read of the order answers for its item as well, under `parts`. Values and ETags are the old
  // ones, as if nobody had changed either record.
  const answer = (request: Request) => {
    const { key } = request as ReadRequest;
    const told: Answer = { kind: "record", values: { a: "1", b: "1" }, eTag: "1" };
    heart.take(request, key === "order" ? { ...told, parts: { "item(1)": told } } : told);
  };
  // Writes a save as its parts in the order of sending, such as `item(1)@*`, where the star stands
  // in for an ETag that an earlier part makes stale.
  const write = (request: Request) => (request as SaveRequest).parts.map(({ key, eTag }) => `${key}@${eTag}`);
  return { heart, tell, answer, write };
}

/** An order and its item, once a conflict has taught that they share an ETag. */
function saveTogether({ heart, answer }: ReturnType<typeof showOrder>) {
  const edits = ["order", "item(1)"].map((key) => heart.enter(key, "a", "2", "form"));
  heart.save(edits);
  heart.take(heart.due()[0], { kind: "conflict" });
  for (const read of heart.due()) answer(read);
  heart.save(edits);
  // The second save is handed back unanswered, so each test decides what the service makes of it.
  return heart.due()[0];
}

test("an item whose order tells of its changes is read again once the order has another ETag", () => {
  const { heart, tell, answer, write } = showOrder();
  const edits = ["order", "item(1)"].map((key) => heart.enter(key, "a", "2", "form"));
  heart.save(edits);
  const [refused] = heart.due();
  expect(write(refused)).toEqual(["order@1", "item(1)@1"]);
  heart.take(refused, { kind: "conflict" });
  for (const read of heart.due()) answer(read);
  // Nobody else has changed them, so the order's change must have given the item a new one.
  heart.save(edits);
  const [sent] = heart.due();
  expect(write(sent)).toEqual(["order@1", "item(1)@*"]);
  heart.take(sent, { kind: "refused" });
  // Only the order is told anew. As the two ETags change together, the item's 1 is out of date
  // too, so the next save has to read the item first.
  tell("order", "2");
  heart.save(edits);
  expect(heart.due()).toMatchObject([{ kind: "read", key: "item(1)" }]);
});

test("what the service makes of an item whose order guards it is no news to who deletes it, or is typing there", () => {
  const shown = showOrder();
  const { heart } = shown;
  const sent = saveTogether(shown);
  const deletion = heart.delete("item(1)", "form");
  // Taken before the save is answered: it keeps what the field held when the typing began, and
  // `enter` gets it only after the service has filled in the field.
  const begunWith = heart.knownAt("item(1)", "b");
  const stored = (a: string, eTag: string) => ({ values: { a, b: "filled in" }, eTag });
  heart.take(sent, { kind: "stored", records: { order: stored("2", "2"), "item(1)": stored("rounded", "3") } });
  heart.tell("item(1)", { a: "rounded", b: "filled in" }, heart.tick(), "4", true);
  const edit = heart.enter("item(1)", "b", "3", "form", begunWith);
  expect([deletion, edit].map((change) => heart.findHidden(change))).toEqual([undefined, undefined]);
});

test("an order is read right before it is deleted behind the change of an item, with which nothing guards it", () => {
  const { heart, answer, write } = showOrder();
  heart.save([heart.delete("order", "form"), heart.enter("item(1)", "a", "2", "form")]);
  const [read] = heart.due();
  expect(read).toMatchObject({ key: "order", isWhole: true });
  answer(read);
  // The item goes first and keeps its ETag 1. Its change gives the order another one, so the
  // deletion behind it can only carry a star.
  expect(heart.due().map(write)).toEqual([["item(1)@1", "order@*"]]);
});

test("a row that was asked for before a save, and comes after it, isn't read by itself, though its service gives all a new ETag", () => {
  const shown = showOrder();
  const { heart, tell } = shown;
  tell("item(2)", "1");
  const sent = saveTogether(shown);
  // The list's time lies before the save's answer, so the row it brings later can still show ETag
  // 1. That alone causes no read; saving an edit of the row does ask for it.
  const listLeftAt = heart.tick();
  heart.take(sent, { kind: "stored", records: { order: { eTag: "2" }, "item(1)": { eTag: "2" } } });
  heart.tell("item(2)", { a: "3" }, listLeftAt, "1");
  expect(heart.due()).not.toContainEqual(expect.objectContaining({ key: "item(2)" }));
  heart.save([heart.enter("item(2)", "a", "4", "form")]);
  expect(heart.due()).toContainEqual(expect.objectContaining({ key: "item(2)" }));
});
