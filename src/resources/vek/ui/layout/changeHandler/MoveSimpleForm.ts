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
  },

  buildStableChangeInfo: <Info>(info: Info): Info => info,
};

function moveField(list: FlatContent, { elementSelector, element, source, target }: Move): void {
  const [from, to] = [source, target].map((end) => list.indexOf(end.groupSelector ?? end.groupId));
  if (!list.is(to, HEADINGS)) {
    log.error("Illegal argument. iIndex has to point to a Label.");
    return;
  }
  // The heading is passed first; further down in its own group, the row still counts itself.
  const rowsBefore = target.fieldIndex + (from === to && source.fieldIndex < target.fieldIndex ? 1 : 0);
  let position = to;
  for (let passed = 0; passed <= rowsBefore; passed++) position += list.stretch(position, ROW_STARTS).length;
  list.move(list.stretch(list.indexOf(elementSelector ?? element), ROW_STARTS), position);
}

function moveGroup(list: FlatContent, { elementSelector, element, source, target }: Move): void {
  const headings = [...list.entries.keys()].filter((index) => list.is(index, HEADINGS));
  const next = target.groupIndex + (source.groupIndex < target.groupIndex ? 1 : 0);
  list.move(list.stretch(list.indexOf(elementSelector ?? element), HEADINGS), headings[next] ?? list.entries.length);
}
