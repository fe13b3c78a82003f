import Renewals, { type Versioned } from "vek/ui/model/odata/Renewals";
import { expect, test } from "vitest";
import createDice from "../../../../../browser/walk/dice";

interface Change extends Versioned {
  id: string;
}

/** Two orders, with items and their schedule lines. */
const IDS = ["1", "2", "11", "12", "21", "111", "112", "121", "211"];
const keyOf = (id: string) => `${["Orders", "Items", "Lines"][id.length - 1]}(${id})`;
const ownersOf = (id: string) => [...id.slice(1)].map((_, i) => keyOf(id.slice(0, i + 1)));

/** By service: whether a change of the one gives the other a new ETag. */
const services: Record<string, (one: string, other: string) => boolean> = {
  "the totals above change": (one, other) => one.startsWith(other),
  "all of an order change": (one, other) => one[0] === other[0],
};

/** The first that the service refuses. */
function findRefused(changes: Change[], renews: (one: string, other: string) => boolean): Change | undefined {
  const isOld = ({ id }: Change, i: number) => changes.slice(0, i).some((earlier) => renews(earlier.id, id));
  return changes.find((change, i) => change.eTag === "0" && isOld(change, i));
}

const cases = Object.keys(services).flatMap((service) =>
  [true, false].flatMap((hasOwners) => [true, false].map((isNamed) => ({ service, hasOwners, isNamed }))),
);
/** Where nobody can know what belongs together, items of two orders may pass for such. */
const isGuessed = ({ service, hasOwners }: Omit<(typeof cases)[0], "isNamed">) =>
  !hasOwners && service === "all of an order change";

test.each(cases)(
  "no changes are refused for good, or replace others unseen: $service, owners known: $hasOwners, refused one named: $isNamed",
  ({ service, hasOwners, isNamed }) => {
    const renews = services[service];
    for (let seed = 1; seed <= 300; seed++) {
      const pick = createDice(seed);
      const renewals = new Renewals();
      for (let save = 0; save < 5; save++) {
        const ids = IDS.filter(() => pick([true, false, false])).sort(() => pick([-1, 1]));
        const all = pick([true, false, false]) ? [`1${pick([3, 4])}`, ...ids] : ids;
        const isSaved = () => {
          const changes = all.map((id): Change => {
            const owners = hasOwners ? ownersOf(id) : [];
            return IDS.includes(id)
              ? { id, key: keyOf(id), owners, eTag: "0" }
              : { id, key: `Items(new${save})`, owners };
          });
          const ranks = renewals.rank(changes, (change) => change);
          changes.sort((one, other) => (ranks.get(one) ?? 0) - (ranks.get(other) ?? 0));
          const covered = renewals.coveredIn(changes, (change) => change);
          for (const change of covered) change.eTag = "*";
          const refused = findRefused(changes, renews);
          if (refused) renewals.learn(changes, isNamed ? refused.key : undefined);
          // Somebody else's change of it would have another one refused.
          const isChecked = ({ id }: Change) => changes.some((other) => other.eTag === "0" && renews(id, other.id));
          if (!isGuessed({ service, hasOwners })) expect(covered.filter((change) => !isChecked(change))).toEqual([]);
          return !refused;
        };
        let saves = 1;
        while (saves < 9 && !isSaved()) saves++;
        expect(saves, `${all} in walk ${seed}`).toBeLessThan(9);
      }
    }
  },
);

test("a refusal of the first change tells nothing of the others: the service has a reason of its own", () => {
  const renewals = new Renewals();
  const [order, item] = ["1", "11"].map((id) => ({ key: keyOf(id), owners: ownersOf(id), eTag: "0" }));
  renewals.learn([order, item], order.key);
  expect(renewals.coveredIn([item, order], (change) => change)).toEqual([]);
  renewals.learn([order, item], item.key);
  expect(renewals.coveredIn([item, order], (change) => change)).toEqual([order]);
});

test("five kinds of records of which nobody knows that they belong together can be saved after a few refusals", () => {
  const renewals = new Renewals();
  const isSaved = () => {
    const changes = [1, 2, 3, 4, 5].map((i): Versioned => ({ key: `Kind${i}(1)`, owners: [], eTag: "0" }));
    const ranks = renewals.rank(changes, (change) => change);
    changes.sort((one, other) => (ranks.get(one) ?? 0) - (ranks.get(other) ?? 0));
    for (const change of renewals.coveredIn(changes, (one) => one)) change.eTag = "*";
    const isRefused = changes.slice(1).some(({ eTag }) => eTag === "0");
    if (isRefused) renewals.learn(changes);
    return !isRefused;
  };
  let saves = 1;
  while (saves < 6 && !isSaved()) saves++;
  expect(saves).toBeLessThan(6);
});
