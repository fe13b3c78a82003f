/*
 * Writes the overlay as a modal dialog with a title bar above its content. Nothing is written
 * unless the popup is open.
 */
import type RenderManager from "vek/ui/core/RenderManager";
import getText from "./getText";
import type ShellOverlay from "./ShellOverlay";

const ShellOverlayRenderer = {
  render(output: RenderManager, overlay: ShellOverlay): void {
    if (!overlay.oPopup.isOpen()) return;
    const id = overlay.getId();
    // The label must name the id of the `h2` below, or the dialog has no accessible name.
    const aria = { role: "dialog", modal: true, labelledby: `${id}-title` };
    output.open("div", { root: overlay, class: "vekUiUfdShellOvrly", tabindex: -1, aria });
    output.open("div", { class: "vekUiUfdShellHead vekContrast" });
    output.element("h2", { id: `${id}-title`, class: "vekUiUfdShellOvrlyTitle" }, overlay.getTitle());
    output.open("div", { class: "vekUiUfdShellHeadCenter" }).renderControl(overlay.getHeader()).close("div");
    // `ShellOverlay.onclick` looks this button up by the `-close` suffix; with another id a click
    // would no longer close the overlay.
    output.open("button", {
      id: `${id}-close`,
      type: "button",
      class: "vekUiUfdShellHeadItm",
      title: getText("SHELL_OVERLAY_CLOSE"),
    });
    output.writeIcon("vek-icon://decline", null, { title: null, "aria-label": null, "aria-hidden": true });
    output.close("button").close("div");
    output
      .open("div", { class: "vekUiUfdShellOvrlyCntnt" })
      .renderControls(overlay.getContent())
      .close("div")
      .close("div");
  },
};

export default ShellOverlayRenderer;
