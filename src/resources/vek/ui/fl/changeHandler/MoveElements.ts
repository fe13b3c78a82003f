/*
 * Works through the moved elements in order, so a `targetIndex` refers to the aggregation as the
 * earlier moves left it. Completing the content replaces ids by selectors, which applying later
 * resolves to live controls.
 */
import type Element from "vek/ui/core/Element";
import Base, { type ChangeHandler } from "./Base";

/** Moves elements within an aggregation, or into another. One that is in its place already stays untouched. */
export default {
  ...Base,

  applyChange(change, _source, bag): void {
    const { modifier } = bag;
    const { movedElements, source, target } = change.getContent();
    const parent = Base.findControl(target.selector, bag);
    for (const { selector, targetIndex } of movedElements) {
      const moved = Base.findControl(selector, bag);
      if (modifier.getAggregation(parent, target.aggregation)[targetIndex] === moved) continue;
      Base.checkFits(moved, parent, target.aggregation);
      // The element is taken from the parent it has now, which an earlier change may have altered;
      // one without a parent is just inserted.
      const holder = moved.getParent() as Element | null;
      if (holder) modifier.removeAggregation(holder, source.aggregation, moved);
      // The index counts without the moved element: with [A, B, C] and A going to 2, the removal
      // leaves [B, C] and the insertion gives [B, C, A].
      modifier.insertAggregation(parent, target.aggregation, moved, targetIndex);
    }
  },

  completeChangeContent(change, { movedElements, source, target }, { modifier, appComponent }): void {
    const select = ({ id }: { id: string }) => modifier.getSelector(id, appComponent);
    Object.assign(change.getContent(), {
      movedElements: movedElements.map((entry: { id: string; sourceIndex: number; targetIndex: number }) => ({
        selector: select(entry),
        sourceIndex: entry.sourceIndex,
        targetIndex: entry.targetIndex,
      })),
      source: { selector: select(source), aggregation: source.aggregation },
      target: { selector: select(target), aggregation: target.aggregation },
    });
  },
} satisfies ChangeHandler;
