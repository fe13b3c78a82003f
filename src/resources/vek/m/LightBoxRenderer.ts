/*
 * Writes the light box as a dialog with a content area above a footer that has the title, the
 * optional subtitle and the close button. It reads the size, the item's state and the error view
 * that `onBeforeRendering` has prepared, and so relies on that having run first.
 */
import type RenderManager from "vek/ui/core/RenderManager";
import getText from "./helpers/getText";
import type LightBox from "./LightBox";

const LightBoxRenderer = {
  render(output: RenderManager, box: LightBox): void {
    const item = box._getImageContent();
    const state = item?._getImageState();
    const subtitle = item?.getSubtitle();
    // Exists only after a failed or timed-out load, so it decides the error classes and the alert
    // role.
    const error = box.getAggregation("_verticalLayout");
    const container = error ? "vekMLightBoxErrorContainer" : "vekMLightBoxImageContainer";
    // The size is written only for a loaded picture, as the stored numbers are 0 or belong to an
    // earlier picture until then. A box that is not open is written but hidden.
    output.open("div", {
      root: box,
      class: ["vekMLightBox", subtitle && "vekMLightBoxTwoLines", error && "vekMLightBoxError"],
      style: {
        ...(state === "Loaded" && { width: `${box._width}px`, height: `${box._height}px` }),
        display: !box.isOpen() && "none",
      },
      aria: { role: "dialog", modal: true, label: item?.getTitle() || getText("LIGHTBOX_LABEL") },
      tabindex: -1,
    });
    output.open("div", {
      class: [container, subtitle && `${container}TwoHeaders`],
      role: error && "alert",
    });
    // A loaded picture comes first, then the error view, and the busy sign if there is neither.
    output.renderControl(state === "Loaded" ? item?._getImage() : (error ?? box.getAggregation("_busy"))).close("div");

    output.open("div", { class: ["vekMLightBoxFooter", subtitle && "vekMLightBoxFooterTwoLines"] });
    output.open("div", { class: "vekMLightBoxTitleSection" });
    output.element("div", { class: "vekMLightBoxTitle" }, item?.getTitle() ?? "");
    if (subtitle) output.element("div", { class: "vekMLightBoxSubtitle" }, subtitle);
    output.close("div").renderControl(box._getCloseButton()).close("div").close("div");
  },
};

export default LightBoxRenderer;
