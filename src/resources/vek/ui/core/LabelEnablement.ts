import bindingFaults from "vek/ui/base/bindingFaults";
import type Control from "./Control";
import type Element from "./Element";
import ElementRegistry from "./ElementRegistry";
import type RenderManager from "./RenderManager";

/** What `enrich` adds to a label class. */
export interface Labelling {
  /** The id of the labelled control: `labelFor`, or else the alternative. */
  getLabelForRendering(): string | null;
  /** For containers that pair labels with fields; counts while `labelFor` is empty. */
  setAlternativeLabelFor<This>(this: This, target?: Element | string | null): This;
  /** Whether the label or the labelled control is marked as required. */
  isRequired(): boolean;
}

interface Label extends Control, Labelling {
  _sAlternativeId?: string | null;
  /** The control under which the label stands in the registry. */
  _sLabelledId?: string | null;
}

/** What a label points at may be made after it. */
const PATIENCE = 5000;

/** The ids of labels, by the id of the control that they point at. */
const labelsByTarget = new Map<string, string[]>();

/** Keeps track of which labels point at which control. */
const LabelEnablement = {
  /** @param labelClass The class or its prototype; it needs the association `labelFor`. */
  enrich(labelClass: Control | { prototype: Control }): void {
    const prototype = ("prototype" in labelClass ? labelClass.prototype : labelClass) as Label;
    const { setAssociation, setProperty, destroy } = prototype;
    const members: Labelling & ThisType<Label> = {
      getLabelForRendering() {
        return (this.getAssociation("labelFor") as string | null) || this._sAlternativeId || null;
      },

      setAlternativeLabelFor(target) {
        const label = this as Label;
        label._sAlternativeId = typeof target === "string" ? target : target?.getId();
        if (pointAt(label, label.getLabelForRendering()) && label.bOutput) label.invalidate();
        return this;
      },

      isRequired() {
        return isMarkedRequired(this) || isMarkedRequired(ElementRegistry.byId(this.getLabelForRendering()));
      },
    };
    Object.assign(prototype, members, {
      setAssociation(this: Label, ...args: Parameters<Label["setAssociation"]>) {
        setAssociation.apply(this, args);
        if (args[0] === "labelFor") pointAt(this, this.getLabelForRendering());
        return this;
      },

      setProperty(this: Label, ...args: Parameters<Label["setProperty"]>) {
        const wasRequired = args[0] === "required" && isMarkedRequired(this);
        setProperty.apply(this, args);
        if (args[0] === "required" && wasRequired !== isMarkedRequired(this)) redraw(this._sLabelledId);
        return this;
      },

      destroy(this: Label, ...args: Parameters<Label["destroy"]>) {
        pointAt(this, null);
        destroy.apply(this, args);
      },
    });
  },

  getReferencingLabels: (element?: Element | null): string[] => [...(labelsByTarget.get(element?.getId() ?? "") ?? [])],

  /** Whether the element, or a label that points at it, is marked as required. */
  isRequired(element?: Element | null): boolean {
    const labels = LabelEnablement.getReferencingLabels(element);
    return isMarkedRequired(element) || labels.some((id) => isMarkedRequired(ElementRegistry.byId(id)));
  },

  writeLabelForAttribute(output: RenderManager, label: Pick<Labelling, "getLabelForRendering">): void {
    const id = label.getLabelForRendering();
    const target = ElementRegistry.byId(id) as Partial<Control> | undefined;
    if (id) output.writeAttributeEscaped("for", target?.getIdForLabel?.() ?? id);
    if (id && !target) setTimeout(() => tellIfMissing(label as Label, id), PATIENCE);
  },
};

function isMarkedRequired(element?: Element | null): boolean {
  return (element as { getRequired?(): boolean } | undefined)?.getRequired?.() === true;
}

/** @returns Whether the label pointed elsewhere before. */
function pointAt(label: Label, target: string | null): boolean {
  const former = label._sLabelledId ?? null;
  if (former === target) return false;
  label._sLabelledId = target;
  if (former) {
    const others = (labelsByTarget.get(former) ?? []).filter((id) => id !== label.getId());
    if (others.length > 0) labelsByTarget.set(former, others);
    else labelsByTarget.delete(former);
  }
  if (target) labelsByTarget.set(target, [...(labelsByTarget.get(target) ?? []), label.getId()]);
  redraw(former);
  redraw(target);
  return true;
}

/** The ARIA state of a control names its labels. */
function redraw(id?: string | null): void {
  const target = ElementRegistry.byId(id);
  if (target?.isActive()) target.invalidate();
}

function tellIfMissing(label: Label, id: string): void {
  if (label.bIsDestroyed || label.getLabelForRendering() !== id || document.getElementById(id)) return;
  if (!ElementRegistry.byId(id)) bindingFaults.tellOfNames(label, `points at "${id}", which no control is called`);
}

export default LabelEnablement;
