/*
 * Holds the controls of the header content and an edit button that is created on demand. Before a
 * drawing, `onBeforeRendering` asks the page whether the button is wanted; the renderer then
 * decides whether to place it. The renderer also asks here for the layout data of each control.
 */
import Button from "vek/m/Button";
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import Control from "vek/ui/core/Control";
import findLayoutData from "vek/ui/layout/findLayoutData";
import getText from "./getText";
import pageOf from "./header/pageOf";
import ObjectPageHeaderLayoutData from "./ObjectPageHeaderLayoutData";

interface ObjectPageHeaderContent extends Declared<typeof ObjectPageHeaderContent> {}

/** The key facts of an object, under its title. */
const ObjectPageHeaderContent = defineClass("vek.uxap.ObjectPageHeaderContent").extends(
  Control,
  {
    library: "vek.uxap",
    properties: { contentDesign: { type: "vek.uxap.ObjectPageHeaderDesign", group: "Misc", defaultValue: "Light" } },
    aggregations: {
      content: { type: "vek.ui.core.Control", singularName: "content" },
      _editHeaderButton: { type: "vek.m.Button", multiple: false, visibility: "hidden" },
    },
  },
  {
    onBeforeRendering(): void {
      // An existing button ends the method, so the press handler is attached once and not again at
      // each drawing.
      if (this.getAggregation("_editHeaderButton") || !pageOf(this)?.getShowEditHeaderButton()) return;
      const button = this._getInternalBtnAggregation(
        "_editHeaderButton",
        "EDIT_HEADER",
        "-editHeaderBtn",
        "Transparent",
      );
      // Looks the page up at the time of the press, so the event goes to the page that holds the
      // content then.
      button.attachPress(() => pageOf(this)?.fireEditHeaderButtonPress());
    },

    // Width, separators and hiding classes are written while drawing, so changed layout data needs
    // a redraw.
    onLayoutDataChange(): void {
      this.invalidate();
    },

    _getInternalBtnAggregation(
      name: string,
      textKey: string,
      idSuffix: string,
      type: VekTypes["vek.m.ButtonType"],
    ): Button {
      if (!this.getAggregation(name)) {
        this.setAggregation(name, new Button(this.getId() + idSuffix, { type }).setText(getText(textKey)));
      }
      return this.getAggregation<Button>(name);
    },

    _getLayoutDataForControl(control: Control): ObjectPageHeaderLayoutData | undefined {
      return findLayoutData(control, ObjectPageHeaderLayoutData);
    },
  },
);

declare global {
  interface VekTypes {
    "vek.uxap.ObjectPageHeaderContent": ObjectPageHeaderContent;
  }
}

export default ObjectPageHeaderContent;
