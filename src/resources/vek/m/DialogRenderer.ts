/*
 * Draws the dialog as one root element holding header, sub-header, state label, scrollable content
 * and footer in that order, on desktop with a guard before and after them. The dialog decides what
 * there is to show and its frame supplies the size; the code here turns that into classes, ARIA
 * attributes and markup. Header and title also settle how the dialog gets its accessible name.
 */
import type Control from "vek/ui/core/Control";
import type RenderManager from "vek/ui/core/RenderManager";
import Device from "vek/ui/Device";
import Dialog from "./Dialog";
import popupParts from "./popupParts";

const DialogRenderer = {
  render(output: RenderManager, dialog: Dialog): void {
    const id = dialog.getId();
    const header = dialog._getAnyHeader();
    const isAlert = dialog.getState() === "Error" || dialog.getState() === "Warning";
    // A custom header names the dialog by its own id; otherwise the drawn title does, by the
    // dialog's id plus "-title". With a title but no header, the title text itself becomes the
    // aria label, since there is no element to point to.
    const label = dialog.getCustomHeader()?.getId() ?? (header && dialog.getTitle() ? `${id}-title` : null);
    const isMessage = dialog.getType() === "Message";
    output.open("div", {
      root: dialog,
      class: DialogRenderer.classesOf(dialog, Boolean(header)),
      style: { ...dialog._oFrame.getSize(), display: !dialog.isOpen() && "none" },
      aria: {
        role: isAlert ? "alertdialog" : "dialog",
        modal: true,
        label: label ? null : dialog.getTitle() || null,
        labelledby: label ? { value: label, append: true } : undefined,
        describedby: isMessage ? { value: `${id}-scrollCont`, append: true } : undefined,
      },
      title: dialog.getTooltip_AsString(),
      tabindex: -1,
    });
    if (Device.system.desktop && dialog.getResizable() && !dialog._isStretched()) {
      output.writeIcon("vek-icon://resize-corner", ["vekMDialogResizeHandler"], { title: "", "aria-hidden": true });
    }
    if (Device.system.desktop) popupParts.renderGuard(output, dialog, "firstfe");
    popupParts.renderBar(output, header, "header", "vekMDialogHeader");
    popupParts.renderBar(output, dialog.getSubHeader() as Control | null, "subheader", "vekMDialogSubHeader");
    output.renderControl(dialog.getAggregation("_valueState"));
    this.renderContent(output, dialog);
    // Without footer buttons the toolbar is passed as null, in line with the vekMDialog-NoFooter
    // class.
    const footer = dialog._getFooterButtons().length > 0 ? dialog._oBars.toolbar : null;
    popupParts.renderBar(output, footer, "footer", "vekMDialogFooter");
    if (Device.system.desktop) popupParts.renderGuard(output, dialog, "lastfe");
    output.close("div");
  },

  // Falsy entries stand for classes that don't apply. vekMDialogOpen needs both a shown popup and
  // a recorded last position; the popup's animations add and remove the same class on the element.
  classesOf(dialog: Dialog, hasHeader: boolean) {
    return [
      "vekMDialog vekMDialog-CTX vekMPopup-CTX",
      dialog.oPopup._isShown() && dialog.oPopup._oLastPosition && "vekMDialogOpen",
      devicePixelRatio > 1 && "vekMDialogHighPixelDensity",
      dialog._oFrame.isTouched() && "vekMDialogTouched",
      dialog._isStretched() && "vekMDialogStretched",
      Dialog._mStateClasses[dialog.getState()],
      dialog._getFooterButtons().length === 0 && "vekMDialog-NoFooter",
      !hasHeader && "vekMDialog-NoHeader",
      dialog._scrollsByItself() && "vekMDialogWithScrollCont",
      (dialog.getSubHeader() as Control | null)?.getVisible() && "vekMDialogWithSubHeader",
      dialog.getType() === "Message" && "vekMMessageDialog",
      !dialog.getVerticalScrolling() && "vekMDialogVerScrollDisabled",
      !dialog.getHorizontalScrolling() && "vekMDialogHorScrollDisabled",
      Device.system.phone && "vekMDialogPhone",
      dialog.getDraggable() && !dialog._isStretched() && "vekMDialogDraggable",
      popupParts.isLibraryCompact() && "vekUiSizeCompact",
    ];
  },

  renderContent(output: RenderManager, dialog: Dialog): void {
    const id = dialog.getId();
    // A height set by the frame counts like stretching: the inner content element then gets the
    // class vekMDialogStretchContent.
    const fills = dialog._isStretched() || dialog._oFrame.getSize().height;
    output.open("section", { id: `${id}-cont`, class: "vekMDialogSection" });
    output.open("div", { id: `${id}-scroll`, class: "vekMDialogScroll" });
    output.open("div", {
      id: `${id}-scrollCont`,
      class: ["vekMDialogScrollCont", fills && "vekMDialogStretchContent"],
    });
    this.renderChildren(output, dialog);
    output.close("div").close("div").close("section");
  },

  // Called through this, so a renderer that extends this one can draw other content inside the
  // same scroll elements.
  renderChildren(output: RenderManager, dialog: Dialog): void {
    output.renderControls(dialog.getContent());
  },
};

export default DialogRenderer;
