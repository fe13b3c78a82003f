/*
 * Keeps a group's fold state and the button that switches it, and links the rows with the form. A
 * press flips the expanded property; its setter refreshes the button and has the form show or hide
 * the content. Calls from rows go up through the group to the form, and the nodes found for them
 * come back the same way. The parent need not offer the form's methods, so these calls are
 * optional.
 */
import "../library";
import type Button from "vek/m/Button";
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import type Control from "vek/ui/core/Control";
import Element from "vek/ui/core/Element";
import Parameters from "vek/ui/core/theming/Parameters";
import type { ControlEvent } from "vek.util.events";
import log from "vek.util.log";
import getText from "../getText";
import type Form from "./Form";
import type FormElement from "./FormElement";
import FormHelper from "./FormHelper";

interface FormContainer extends Declared<typeof FormContainer> {
  _oExpandButton: Button | undefined;
}

/** A group of rows in a form. */
const FormContainer = defineClass("vek.ui.layout.form.FormContainer").extends(
  Element,
  {
    library: "vek.ui.layout",
    designTime: true,
    properties: {
      expanded: { type: "boolean", defaultValue: true },
      /** The expander stands in the title, so the group needs one. */
      expandable: { type: "boolean", defaultValue: false },
      visible: { type: "boolean", defaultValue: true },
    },
    defaultAggregation: "formElements",
    aggregations: {
      formElements: { type: "vek.ui.layout.form.FormElement", singularName: "formElement" },
      title: { type: "vek.ui.core.Title", altTypes: ["string"], multiple: false },
      /** Takes the place of the title. */
      toolbar: { type: "vek.ui.core.Toolbar", multiple: false },
    },
    associations: { ariaLabelledBy: { multiple: true, singularName: "ariaLabelledBy" } },
  },
  {
    setExpandable<This>(this: This, expandable?: boolean | null): This {
      const group = (this as FormContainer).setProperty("expandable", expandable);
      if (!group.getExpandable()) return this;
      const toggle = () => group.setExpanded(!group.getExpanded());
      // The button is made once and kept even if the group stops being expandable. It gets the
      // group as parent without being in an aggregation, so exit has to destroy it.
      group._oExpandButton ??= FormHelper.createButton.call(group, `${group.getId()}--Exp`, toggle).setParent(group);
      group._refreshExpander();
      return this;
    },

    setExpanded<This>(this: This, expanded?: boolean | null): This {
      // Invalidation is suppressed, because the layout folds the content in place through
      // toggleContainerExpanded.
      const group = (this as FormContainer).setProperty("expanded", expanded, true);
      group._refreshExpander();
      group._getForm()?.toggleContainerExpanded?.(group);
      return this;
    },

    // An open group is left alone, which saves a needless refresh and a call to the layout.
    _reveal(): void {
      if (!this.getExpanded()) this.setExpanded(true);
    },

    setToolbar<This>(this: This, toolbar?: Control | null): This {
      (this as FormContainer).setAggregation("toolbar", FormHelper.setToolbar.call(this, toolbar));
      return this;
    },

    // The button's images come from the theme, so they are looked up again when it changes.
    onThemeChanged(): void {
      this._refreshExpander();
    },

    // The button's tooltip is a translated text and has to follow the language.
    onLocalizationChanged(): void {
      this._refreshExpander();
    },

    _refreshExpander(): void {
      if (!this._oExpandButton) return;
      // The button shows what a press will do: an expanded group gets the Col images and the text
      // FORM_COLLAPSE, a collapsed one Exp and FORM_EXPAND.
      const [action, sign, key] = this.getExpanded() ? ["Col", "-", "FORM_COLLAPSE"] : ["Exp", "+", "FORM_EXPAND"];
      const image = Parameters._getThemeImage(`vekUiFormContainer${action}ImageURL`);
      const pressedImage = Parameters._getThemeImage(`vekUiFormContainer${action}ImageDownURL`);
      // The plus or minus sign stands in only where the theme has no image.
      FormHelper.setButtonContent(this._oExpandButton, image ? "" : sign, getText(key), image, pressedImage);
    },

    // Other children keep their state as it is; the expander alone announces whether the group is
    // open.
    enhanceAccessibilityState(child: Element, state: Record<string, unknown>): void {
      if (child === this._oExpandButton) state.expanded = this.getExpanded();
    },

    // A group that isn't expandable never counts as collapsed, even with expanded set to false.
    _isCollapsed(): boolean {
      return this.getExpandable() && !this.getExpanded();
    },

    _getVisibleElements(): FormElement[] {
      return this.getFormElements().filter((row) => row.getVisible());
    },

    /** @returns The number of faults found. */
    _checkProperties(): number {
      // A toolbar displaces the title and the expander with it, so an expandable group with both a
      // title and a toolbar is reported too.
      if (!this.getExpandable() || (this.getTitle() && !this.getToolbar())) return 0;
      log.warning("Expander only displayed if title is set", this.getId(), "FormContainer");
      return 1;
    },

    _getForm(): Partial<Form> | null {
      return this.getParent() as Partial<Form> | null;
    },

    contentOnAfterRendering(row: FormElement, control: Control): void {
      this._getForm()?.contentOnAfterRendering?.(row, control);
    },

    onLayoutDataChange(event: ControlEvent): void {
      this._getForm()?.onLayoutDataChange?.(event);
    },

    getRenderedDomRef(): HTMLElement | null {
      return this._getForm()?.getContainerRenderedDomRef?.(this) ?? null;
    },

    getElementRenderedDomRef(row: FormElement): HTMLElement | null {
      return this._getForm()?.getElementRenderedDomRef?.(row) ?? null;
    },

    exit() {
      this._oExpandButton?.destroy();
      this._oExpandButton = undefined;
    },
  },
);

declare global {
  interface VekTypes {
    "vek.ui.layout.form.FormContainer": FormContainer;
  }
}

export default FormContainer;
