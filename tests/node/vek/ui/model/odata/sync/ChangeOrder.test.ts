import ChangeOrder from "vek/ui/model/odata/sync/ChangeOrder";
import Families from "vek/ui/model/odata/sync/Families";
import type { Change, Part, Records } from "vek/ui/model/odata/sync/types";
import { expect, test } from "vitest";
import createDice from "../../../../../../browser/walk/dice";

/** Two orders, with items and their schedule lines. */
const IDS = ["1", "2", "11", "12", "21", "111", "112", "121", "211"];
const keyOf = (id: string) => `${["Orders", "Items", "Lines"][id.length - 1]}(${id})`;
const idOf = (key: string) => /\((.+)\)/.exec(key)?.[1] as string;
const ownersOf = (key: string) => [...idOf(key).slice(1)].map((_, i) => keyOf(idOf(key).slice(0, i + 1)));

/** By service: whether a change of the one gives the other a new ETag. */
const services: Record<string, (one: string, other: string) => boolean> = {
  "the totals above change": (one, other) => one.startsWith(other),
  "all of an order change": (one, other) => one[0] === other[0],
};

const createFamilies = (hasOwners: boolean) =>
  new Families({ ownersOf: (key: string) => (hasOwners ? ownersOf(key) : []) } as Partial<Records> as Records);

const edit = (key: string, eTag?: string, what: Change["what"] = "edit"): Part => ({
  key,
  eTag,
  changes: [{ key, what } as Change],
});

/** @returns The parts as they were stored, or nothing. Nobody else has changed any of them, as their next reads tell. */
function save(families: Families, parts: Part[], renews: (one: string, other: string) => boolean): Part[] | undefined {
  const sent = new ChangeOrder(families).arrange(parts);
  const isOld = ({ key }: Part, i: number) => sent.slice(0, i).some((one) => renews(idOf(one.key), idOf(key)));
  if (!sent.some((part, i) => part.eTag === "0" && isOld(part, i))) return sent;
  families.noteConflict(sent);
  for (const { key } of sent) families.noteRead(key, "0");
  return undefined;
}

test.each(Object.keys(services).flatMap((service) => [true, false].map((hasOwners) => ({ service, hasOwners }))))(
  "no changes are refused for good, or replace others unseen: $service, owners known: $hasOwners",
  ({ service, hasOwners }) => {
    const renews = services[service];
    for (let seed = 1; seed <= 300; seed++) {
      const pick = createDice(seed);
      const families = createFamilies(hasOwners);
      for (let round = 0; round < 5; round++) {
        const ids = IDS.filter(() => pick([true, false, false])).sort(() => pick([-1, 1]));
        const added = pick([true, false, false]) ? [edit(keyOf(`1${pick([3, 4])}`), undefined, "creation")] : [];
        const tryToSave = () => save(families, [...added, ...ids.map((id) => edit(keyOf(id), "0"))], renews);
        let saves = 1;
        let stored = tryToSave();
        while (!stored && saves++ < 9) stored = tryToSave();
        expect(saves, `${ids} in walk ${seed}`).toBeLessThan(9);
        // Somebody else's change would have the other one refused. Where nobody knows the owners, items may pass for those of one order.
        const isGuarded = ({ guard, key }: Part) => !!guard && renews(idOf(key), idOf(guard));
        if (hasOwners || service !== "all of an order change")
          expect(stored?.filter((part) => part.eTag === "*" && !isGuarded(part))).toEqual([]);
      }
    }
  },
);

test.each<[string, Part[], string]>([
  ["of the first change", [edit(keyOf("1"), "0"), edit(keyOf("11"))], "0"],
  ["beside an action", [edit(keyOf("1"), "0"), edit(keyOf("11"), "0", "call")], "0"],
  ["of what somebody else has changed", [edit(keyOf("1"), "0"), edit(keyOf("11"), "0")], "1"],
])("a refusal %s doesn't tell what belongs together: the service has a reason of its own", (_, refused, eTag) => {
  const families = createFamilies(true);
  families.noteConflict(refused);
  for (const { key } of refused) families.noteRead(key, eTag);
  const parts = () => [edit(keyOf("1"), "0"), edit(keyOf("11"), "0")];
  const eTags = () => new ChangeOrder(families).arrange(parts()).map((part) => part.eTag);
  expect(eTags()).toEqual(["0", "0"]);
  save(families, parts(), () => true);
  expect(eTags()).toEqual(["0", "*"]);
});

test("five kinds of records of which nobody knows that they belong together can be saved together after a few refusals", () => {
  const families = createFamilies(false);
  const parts = () => [1, 2, 3, 4, 5].map((i) => edit(`Kind${i}(1)`, "0"));
  let saves = 1;
  while (saves < 6 && !save(families, parts(), () => true)) saves++;
  expect(saves).toBeLessThan(6);
});
