import type Element from "vek/ui/core/Element";
import ElementRegistry from "vek/ui/core/ElementRegistry";
import type Change from "vek/ui/fl/Change";
import type { PropertyBag } from "vek/ui/fl/changeHandler/Base";
import type { Selector } from "vek/ui/fl/changeHandler/JsControlTreeModifier";
import log from "vek.util.log";
import FlatContent from "./FlatContent";
import selectorOf from "./selectorOf";
import stableElement from "./stableElement";

interface End {
  groupSelector?: Selector;
  /** In older changes, instead of the selector. */
  groupId?: string;
  groupIndex: number;
  fieldIndex: number;
}

interface Move {
  elementSelector?: Selector;
  element?: Selector;
  source: End;
  target: End;
}

interface MoveInfo {
  changeType: string;
  source: { id?: string; parent?: Element; publicParent?: Element };
  target: { id?: string; parent?: Element };
  movedElements: { id: string; sourceIndex: number; targetIndex: number }[];
}

const MOVE_FIELD = "moveSimpleFormField";
const MOVE_GROUP = "moveSimpleFormGroup";
const { HEADINGS, ROW_STARTS } = FlatContent;

/** Moves a row or a group of a simple form. */
export default {
  CHANGE_TYPE_MOVE_FIELD: MOVE_FIELD,
  CHANGE_TYPE_MOVE_GROUP: MOVE_GROUP,
  sTypeTitle: "vek.ui.core.Title",
  sTypeToolBar: "vek.m.Toolbar",
  sTypeLabel: "vek.m.Label",
  CONTENT_AGGREGATION: "content",

  applyChange(change: Change, form: Element, bag: PropertyBag): boolean {
    const move: Move = change.getContent().movedElements?.[0];
    if (change.getChangeType() === MOVE_FIELD) moveField(new FlatContent(form, bag), move);
    else if (change.getChangeType() === MOVE_GROUP) moveGroup(new FlatContent(form, bag), move);
    else log.warning("Unknown change type detected. Cannot apply to SimpleForm");
    return true;
  },

  completeChangeContent(change: Change, info: MoveInfo, bag?: Partial<PropertyBag>): void {
    if (info.movedElements.length > 1) log.warning("Moving more than 1 Formelement is not yet supported.");
    const [{ id, sourceIndex, targetIndex }] = info.movedElements;
    const [source, target] = [info.source, info.target].map((end) => end.parent ?? ElementRegistry.byId(end.id));
    const moved = stableElement(ElementRegistry.byId(id));
    if (!info.source.publicParent || !moved || !target) {
      log.error("Element not found. This may caused by an instable id!");
      return;
    }
    const endOf = (group: Element | undefined, fieldIndex: number) => {
      const heading = stableElement(group);
      return { groupSelector: heading && selectorOf(heading, bag), fieldIndex };
    };
    const selector = selectorOf(moved, bag);
    const entry =
      info.changeType === MOVE_GROUP
        ? { elementSelector: selector, source: { groupIndex: sourceIndex }, target: { groupIndex: targetIndex } }
        : { element: selector, source: endOf(source, sourceIndex), target: endOf(target, targetIndex) };
    const targetSelector = selectorOf(info.source.publicParent, bag);
    Object.assign(change.getDefinition().content, { targetSelector, movedElements: [entry] });
    // The record names the group that the row leaves, and that has another id at the next start.
    change.getDefinition().selector = targetSelector;
  },

  buildStableChangeInfo: <Info>(info: Info): Info => info,
};

/** Both count the others only, so they also hold for a list that a drag has put in order already. */
function moveField(list: FlatContent, { elementSelector, element, target }: Move): void {
  const from = list.find(elementSelector ?? element);
  const to = list.indexOf(target.groupSelector ?? target.groupId);
  if (!list.is(to, HEADINGS)) {
    list.refuse("Illegal argument. iIndex has to point to a Label.");
    return;
  }
  const end = to + list.stretch(to, HEADINGS).length;
  const rows = [...list.entries.keys()].filter(
    (index) => index > to && index < end && index !== from && (index === to + 1 || list.is(index, ROW_STARTS)),
  );
  // Fields without a label stay first: behind the moved row they would become part of it for good.
  const isRefused = rows[target.fieldIndex] === to + 1 && !list.is(to + 1, ROW_STARTS);
  list.move(list.stretch(from, ROW_STARTS), rows[isRefused ? 1 : target.fieldIndex] ?? end, isRefused);
}

function moveGroup(list: FlatContent, { elementSelector, element, target }: Move): void {
  const from = list.find(elementSelector ?? element);
  const isRefused = target.groupIndex === 0 && !list.is(0, HEADINGS);
  list.move(list.stretch(from, HEADINGS), list.positionOfGroup(target.groupIndex, from), isRefused);
}
