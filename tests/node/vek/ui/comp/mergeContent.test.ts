import mergeContent from "vek/ui/comp/smartvariants/mergeContent";
import { expect, test } from "vitest";

const cards = (text: string) => text.split(" ").map((card) => ({ id: card[0], isShown: !card.endsWith("-") }));

/** A minus hides a card. */
test.each([
  ["a b c", "a- b c", "a b c", "a- b c"],
  ["a b c", "a b c", "c a b", "c a b"],
  ["a b c", "a- b c", "c a b-", "c a- b-"],
  ["a b c", "b a c", "a b c-", "b a c-"],
  ["a b c", "b a c", "c b a", "b a c"],
  ["a b c", "a b c d", "a- c", "a- c d"],
])("from %j one makes %j, another %j, and both get %j", (former, own, theirs, merged) => {
  expect(mergeContent(cards(former), cards(own), cards(theirs))).toEqual(cards(merged));
});

test("conditions of both are kept, and a new one of a field replaces the other's", () => {
  const on = (PropertyName: string, Low: string) => ({ PropertyName, Ranges: [{ Sign: "I", Option: "EQ", Low }] });
  const former = { selection: { SelectOptions: [on("City", "Ghent")] }, fields: ["City"] };
  const own = { selection: { SelectOptions: [on("City", "Oslo"), on("Plant", "1")] }, fields: ["City", "Plant"] };
  const theirs = { selection: { SelectOptions: [on("City", "Bonn"), on("Type", "A")] }, fields: ["City", "Type"] };
  expect(mergeContent(former, own, theirs)).toEqual({
    selection: { SelectOptions: [on("City", "Oslo"), on("Type", "A"), on("Plant", "1")] },
    fields: ["City", "Type", "Plant"],
  });
});
