import getText from "../getText";
import literals from "../parser/businessLanguage/services/literals";
import type { Outcome } from "./PendingEdits";
import type TableContent from "./TableContent";
import type { Head } from "./TableContent";
import textOfHitPolicy from "./textOfHitPolicy";

/** What the user is told when others have changed the rule. */
const describeChanges = {
  /** Where two have changed the same, both texts, and what stands over the cells by now. */
  tell({ disputed, moves }: Outcome, before: TableContent, after: TableContent): string[] {
    const show = (name: string, value: unknown) =>
      name === "HitPolicy" ? textOfHitPolicy(`${value}`) : literals.toShown(`${value || "–"}`);
    const texts = disputed.map(({ name, mine, theirs }) =>
      getText("disputedEdit", [show(name, mine), show(name, theirs)]),
    );
    const heads = before.heads.flatMap((head, at) => {
      const [former, present] = [head, after.heads[moves.column(at + 1) - 1]].map((each) => each && textOf(each));
      return present && present !== former ? getText("headChanged", [former || "–", present]) : [];
    });
    const isSamePolicy = after.hitPolicy === before.hitPolicy || disputed.some(({ name }) => name === "HitPolicy");
    const policy = isSamePolicy ? [] : [getText("hitPolicyChanged", [textOfHitPolicy(`${after.hitPolicy}`)])];
    return [...texts, ...heads, ...policy];
  },

  /** Each text with the head of its column. */
  listLost: ({ lost }: Outcome, before: TableContent): string[] =>
    lost.flatMap(({ record, members }) =>
      Object.values(members)
        .filter(Boolean)
        .map((text) => [record.ColId && textOf(before.heads[record.ColId - 1]), literals.toShown(`${text}`)])
        .map((parts) => parts.filter(Boolean).join(": ")),
    ),
};

const textOf = ({ name, operator }: Head) => literals.toShown(`${name.split("\n")[1]} ${operator}`.trim());

export default describeChanges;
