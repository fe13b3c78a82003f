import type ManagedObject from "vek/ui/base/ManagedObject";
import type Element from "vek/ui/core/Element";
import type UIComponent from "vek/ui/core/UIComponent";
import type Change from "../Change";
import type { ChangeDefinition, ChangeRecord } from "../Change";
import type JsControlTreeModifier from "./JsControlTreeModifier";
import type { Selector } from "./JsControlTreeModifier";

/** What a handler gets besides the change. It reaches the controls only through the modifier. */
export interface PropertyBag {
  modifier: typeof JsControlTreeModifier;
  appComponent?: UIComponent;
  view?: Element;
  /** Handlers that would only log that a change can't be applied have to throw then: others may depend on it. */
  mustApply?: boolean;
}

export interface ChangeHandler {
  /** Throws where the change can't be applied. */
  applyChange(change: Change, control: Element, bag: PropertyBag): unknown;
  /** Fills the change's content, with selectors in place of ids. */
  completeChangeContent(change: Change, record: ChangeRecord, bag: PropertyBag): void;
  buildStableChangeInfo?(record: ChangeRecord): ChangeRecord;
}

/** What change handlers share. Those that keep the record's content as it is spread it into themselves. */
export default {
  completeChangeContent(change: Change, record: ChangeRecord): void {
    Object.assign(change.getContent(), record.content);
  },

  buildStableChangeInfo: (record: ChangeRecord): ChangeRecord => record,

  /** Stores a text where it can be translated. */
  setTextInChange(definition: ChangeDefinition, key: string, value: string, type: string): void {
    definition.texts = { ...definition.texts, [key]: { value, type } };
  },

  getTextOfChange(change: Change, key: string): string {
    const text = change.getDefinition().texts?.[key]?.value;
    if (typeof text !== "string") throw new Error(`The change has no text "${key}"`);
    return text;
  },

  /** Call it before the element leaves its place: one that the target refuses must not be lost. */
  checkFits(element: Element, parent: Element, aggregation: string): void {
    parent.validateAggregation(aggregation, element, true);
    for (let outer: ManagedObject | null = parent; outer; outer = outer.getParent()) {
      if (outer === element) throw new Error(`${element} can't be put into itself`);
    }
  },

  /** The control that a change can't do without. */
  findControl(selector: Selector | undefined, { modifier, appComponent, view }: PropertyBag): Element {
    const control = modifier.bySelector(selector, appComponent, view);
    if (!control) throw new Error(`There is no control "${selector?.id}"`);
    return control;
  },
};
