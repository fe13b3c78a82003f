import type { Holding } from "vek/ui/base/classMetadata";
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import type Element from "vek/ui/core/Element";
import ElementRegistry from "vek/ui/core/ElementRegistry";
import type FormContainer from "vek/ui/layout/form/FormContainer";
import type FormElement from "vek/ui/layout/form/FormElement";
import type SimpleForm from "vek/ui/layout/form/SimpleForm";
import log from "vek.util.log";
import ElementUtil from "../ElementUtil";
import BaseCommand from "./BaseCommand";
import moveProperties from "./moveProperties";

interface Reorder {
  changeType: "reorder_aggregation";
  /** The ids of the whole content, in the order that it is to have. */
  source: { elements: string[] };
  target: { parent: string; aggregation: "content" };
}

interface SimpleFormMove extends Declared<typeof SimpleFormMove> {
  _oReverseAction: Reorder | undefined;
}

const is = (element: Element | null, name: string) => ElementUtil.isInstanceOf(element, `vek.ui.layout.form.${name}`);

/** Moves a row or a group of a simple form, by giving the form its flat list in a new order. */
const SimpleFormMove = defineClass("vek.ui.dt.command.SimpleFormMove").extends(
  BaseCommand,
  {
    library: "vek.ui.dt",
    properties: {
      ...moveProperties,
      changeType: { type: "string", defaultValue: "moveSimpleFormElement" },
      action: { type: "object" as Holding<Reorder | null> },
    },
  },
  {
    _executeWithElement(element: Element): void {
      const form = simpleFormAround(element);
      if (form && !this.getAction()) this._prepare(form);
      const action = this.getAction();
      if (action) apply(action);
    },

    _prepare(form: SimpleForm): void {
      const [{ element, targetIndex }, ...others] = this.getMovedElements();
      if (others.length > 0) log.warning("Moving more than 1 Formelement is not yet supported.");
      const content = form.getContent();
      this.setAction(toReorder(form, reorder(form, element, this.getTarget().parent, targetIndex)));
      this._oReverseAction = toReorder(form, content);
    },

    /** Undoing twice brings the move back. */
    _undoWithElement(element: Element): void {
      const [forward, reverse] = [this.getAction(), this._oReverseAction];
      if (!forward || !reverse) return;
      this._oReverseAction = forward;
      this.setAction(reverse)._executeWithElement(element);
    },
  },
);

function simpleFormAround(element: Element | null): SimpleForm | undefined {
  if (is(element, "SimpleForm")) return element as SimpleForm;
  const isInner = ["Form", "FormContainer", "FormElement"].some((name) => is(element, name));
  return isInner ? simpleFormAround(element?.getParent() as Element | null) : undefined;
}

/** Holds whether or not a drag has moved the part within the inner form already. */
function reorder(form: SimpleForm, moved: Element, parent: Element, index: number): Element[] {
  const block = entriesOf(moved);
  const rest = form.getContent().filter((entry) => !block.includes(entry));
  if (simpleFormAround(parent) !== form) return rest;
  const siblings = ElementUtil.getAggregation(parent, is(moved, "FormContainer") ? "formContainers" : "formElements");
  const passed = siblings.filter((sibling) => sibling !== moved).slice(0, index);
  const before = [...(is(parent, "FormContainer") ? headingOf(parent) : []), ...passed.flatMap(entriesOf)];
  return rest.toSpliced(rest.indexOf(before.at(-1) as Element) + 1, 0, ...block);
}

/** The stretch of the flat list that a row or a group stands for. */
function entriesOf(part: Element): Element[] {
  if (!is(part, "FormContainer")) return (part as FormElement)._getControls();
  return [...headingOf(part), ...(part as FormContainer).getFormElements().flatMap(entriesOf)];
}

function headingOf(group: Element): Element[] {
  return ["title", "toolbar"].flatMap((name) => ElementUtil.getAggregation(group, name));
}

function toReorder(form: SimpleForm, entries: Element[]): Reorder {
  return {
    changeType: "reorder_aggregation",
    source: { elements: entries.map((entry) => entry.getId()) },
    target: { parent: form.getId(), aggregation: "content" },
  };
}

/** Entries that have ended since are passed over. */
function apply({ source, target }: Reorder): void {
  const form = ElementRegistry.byId(target.parent) as SimpleForm | undefined;
  form?.removeAllContent();
  for (const entry of source.elements.flatMap((id) => ElementRegistry.byId(id) ?? [])) form?.addContent(entry);
}

declare global {
  interface VekTypes {
    "vek.ui.dt.command.SimpleFormMove": SimpleFormMove;
  }
}

export default SimpleFormMove;
