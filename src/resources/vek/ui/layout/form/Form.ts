/*
 * Holds the groups and leaves whatever depends on their arrangement to the layout: folding,
 * rendered fields, layout data changes, fast navigation and the lookup of DOM nodes. Groups pass
 * such calls up to the form, and the form passes them on to its layout. Without a layout the calls
 * do nothing and the lookups return null.
 */
import "../library";
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import type ManagedObject from "vek/ui/base/ManagedObject";
import Control from "vek/ui/core/Control";
import type { FastNavigationEvent } from "vek/ui/core/input/fastNavigation";
import type { ControlEvent } from "vek.util.events";
import type FormContainer from "./FormContainer";
import type FormElement from "./FormElement";
import FormHelper from "./FormHelper";

interface Form extends Declared<typeof Form> {}

/** Groups of labelled fields. How they are arranged is up to the form's layout. */
const Form = defineClass("vek.ui.layout.form.Form").extends(
  Control,
  {
    library: "vek.ui.layout",
    designTime: true,
    properties: {
      width: { type: "vek.ui.core.CSSSize" },
      /** Lines the labels up with input fields instead of texts. It does not change the fields. */
      editable: { type: "boolean", defaultValue: false },
    },
    defaultAggregation: "formContainers",
    aggregations: {
      formContainers: { type: "vek.ui.layout.form.FormContainer", singularName: "formContainer" },
      title: { type: "vek.ui.core.Title", altTypes: ["string"], multiple: false },
      /** Takes the place of the title. */
      toolbar: { type: "vek.ui.core.Toolbar", multiple: false },
      layout: { type: "vek.ui.layout.form.FormLayout", multiple: false },
    },
    associations: { ariaLabelledBy: { multiple: true, singularName: "ariaLabelledBy" } },
  },
  {
    /** On while the layout builds its inner controls. */
    _bNoInvalidate: false as boolean,

    // The third argument keeps setProperty from invalidating the form, so the two classes are
    // switched in place. Before the first rendering there is no node, and only the property
    // changes.
    setEditable<This>(this: This, editable?: boolean | null): This {
      const form = (this as Form).setProperty("editable", editable, true);
      for (const name of ["vekUiFormEdit", "vekUiFormEdit-CTX"]) {
        // The value is read back from the property, as the argument may be null or undefined.
        form.getDomRef()?.classList.toggle(name, form.getEditable());
      }
      return this;
    },

    // The helper runs first, because what it returns is what gets stored.
    setToolbar<This>(this: This, toolbar?: Control | null): This {
      (this as Form).setAggregation("toolbar", FormHelper.setToolbar.call(this, toolbar));
      return this;
    },

    // A request made while the flag is on is dropped, not queued. Whoever sets the flag must clear
    // it again, or the form stops reacting to changes.
    invalidate(origin?: ManagedObject): void {
      if (!this._bNoInvalidate) Control.prototype.invalidate.call(this, origin);
    },

    // Only the visible property counts: a collapsed group, or one without visible rows, is still
    // in the list.
    _getVisibleContainers(): FormContainer[] {
      return this.getFormContainers().filter((group) => group.getVisible());
    },

    toggleContainerExpanded(group: FormContainer): void {
      this.getLayout()?.toggleContainerExpanded(group);
    },

    contentOnAfterRendering(row: FormElement, control: Control): void {
      this.getLayout()?.contentOnAfterRendering(row, control);
    },

    onLayoutDataChange(event: ControlEvent): void {
      this.getLayout()?.onLayoutDataChange(event);
    },

    onBeforeFastNavigationFocus(event: FastNavigationEvent): void {
      this.getLayout()?.onBeforeFastNavigationFocus(event);
    },

    getContainerRenderedDomRef(group: FormContainer): HTMLElement | null {
      return this.getLayout()?.getContainerRenderedDomRef(group) ?? null;
    },

    getElementRenderedDomRef(row: FormElement): HTMLElement | null {
      return this.getLayout()?.getElementRenderedDomRef(row) ?? null;
    },
  },
);

declare global {
  interface VekTypes {
    "vek.ui.layout.form.Form": Form;
  }
}

export default Form;
