/*
 * Decides what can be edited, hidden or added in a simple form and names the commands and change
 * types for it. Elements are led back to their form by formOf, and one without such a form is not
 * editable. Rows and groups are represented by their label or title, whose id stands for them in
 * the lists and the changes. The lists are filled by prepare, which has to run before they are
 * read.
 */
import type Label from "vek/m/Label";
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import type Element from "vek/ui/core/Element";
import type ElementOverlay from "vek/ui/dt/ElementOverlay";
import FlexUtils from "vek/ui/fl/Utils";
import type FormElement from "vek/ui/layout/form/FormElement";
import controlTree from "../util/controlTree";
import simpleForms from "../util/simpleForms";
import Base, { type ChangeData, type ListItem } from "./Base";

interface Form extends Declared<typeof Form> {}

const { formOf, captionOf, isGroup, isRow } = simpleForms;

/**
 * Actions missing here, such as Rename, get their command from Base.
 */
const COMMANDS: Record<string, string | undefined> = { Hide: "HideForm", Unhide: "UnhideForm", Add: "AddSimple" };

/** The row's own `visible` follows its fields only at the next drawing. */
const isShown = (row: FormElement) => row.getFields().some(controlTree.isVisible);

/** The groups and rows of a simple form can be adapted where their titles and labels have stable ids. */
const Form = defineClass("vek.ui.rta.controlAnalyzer.Form").extends(
  Base,
  { library: "vek.ui.rta" },
  {
    // Without a simple form both lists stay empty.
    async prepare(): Promise<void> {
      const groups = formOf(this.getControl())?._getForm().getFormContainers() ?? [];
      for (const row of groups.flatMap((group) => group.getFormElements())) {
        const label = captionOf(row) as Label | undefined;
        // Such a row appears in neither list, since its label's id is the key and is what a change
        // would refer to.
        if (!label || !FlexUtils.checkControlId(label)) continue;
        // One visible field is enough: a row with one hidden and one visible field counts as shown
        // and is not offered.
        const list = isShown(row) ? this._mHiddenElements : this._mAvailableElements;
        list[label.getId()] = { controlId: label.getId(), fieldLabel: label.getText(), quickInfo: "" };
      }
      this.setPrepared(true);
    },

    /** The inner form stands for the whole, since the groups are dropped into it. */
    isEditable(element: Element): boolean {
      const form = formOf(element);
      // The simple form itself is refused, only what lies inside it can be editable.
      if (!form || form === element || !form.getVisible() || !FlexUtils.checkControlId(form)) return false;
      if (!isRow(element) && !isGroup(element)) return true;
      // A group needs just a title with a stable id, a row also needs a visible field.
      return FlexUtils.checkControlId(captionOf(element)) && (!isRow(element) || isShown(element as FormElement));
    },

    isHideable(element: Element): boolean {
      return this.isEditable(element) && Boolean(captionOf(element));
    },

    getRenamableControl: (element: Element): Element | null => captionOf(element) ?? null,

    // A group is judged by the id of its title, as in isEditable.
    hasParentStableId(overlay: ElementOverlay): boolean {
      const parent = overlay.getParentElementOverlay()?.getElementInstance();
      return FlexUtils.checkControlId(isGroup(parent) ? captionOf(parent) : parent);
    },

    checkTargetZone: (parent: Element, _aggregation: string, moved: Element): boolean =>
      formOf(parent) === formOf(moved),

    getClosestType: (control: Element): Element | undefined => formOf(control),

    getSelectedBlock: (control: Element): Element | undefined => formOf(control),

    getConfiguredElement: (element: Element): Element => formOf(element) ?? element,

    _getStableElementForCommand: (element: Element): Element | undefined => captionOf(element),

    // The analyzer's own control decides: Hide gives vek.ui.rta.command.HideForm inside a simple
    // form and vek.ui.rta.command.Hide elsewhere.
    getCommandClass(action: string): string | undefined {
      const own = formOf(this.getControl()) && COMMANDS[action];
      return own ? `vek.ui.rta.command.${own}` : Base.prototype.getCommandClass.call(this, action);
    },

    // Add is answered first, whatever the element is. A group has a type of its own for Hide only,
    // so Unhide on a group gives null, as does Rename on a row.
    getFlexChangeType(action: string, element: Element): string | null {
      if (!formOf(element)) return null;
      if (action === "Add") return "addSimpleFormGroup";
      if (action === "Hide" && isGroup(element)) return "removeSimpleFormGroup";
      return (isRow(element) && { Hide: "hideSimpleFormField", Unhide: "unhideSimpleFormField" }[action]) || null;
    },

    // The controlId is that of the row's label, as prepare has listed it, and is undefined for an
    // item without a binding context.
    async createChangeData(item: ListItem, _block: Element | undefined, hide: boolean): Promise<ChangeData> {
      const controlId = item.getBindingContext()?.getObject().controlId;
      return { changeType: hide ? "hideControl" : "unhideControl", controlId, controlType: "SimpleForm" };
    },
  },
);

declare global {
  interface VekTypes {
    "vek.ui.rta.controlAnalyzer.Form": Form;
  }
}

export default Form;
