import type RenderManager from "vek/ui/core/RenderManager";
import getText from "./helpers/getText";
import type Panel from "./Panel";

export default {
  render(output: RenderManager, panel: Panel): void {
    const id = panel.getId();
    const toolbar = panel.getHeaderToolbar();
    const labelId = toolbar ? toolbar.getTitleId() : panel.getHeaderText() && `${id}-header`;
    output.open("div", {
      root: panel,
      class: ["vekMPanel", `vekMPanelBG${panel.getBackgroundDesign()}`, panel._isCollapsed() && "vekMPanelCollapsed"],
      style: { width: panel.getWidth(), height: panel.getHeight() },
      aria: labelId ? { role: "group", labelledby: labelId } : undefined,
      title: panel.getTooltip_AsString(),
    });
    if (toolbar || labelId || panel.getExpandable()) this.renderHeader(output, panel, labelId);
    output.renderControl(panel.getInfoToolbar());
    output.open("div", { id: `${id}-content`, class: "vekMPanelContent" });
    output.renderControls(panel.getContent()).close("div").close("div");
  },

  renderHeader(output: RenderManager, panel: Panel, labelId: string): void {
    const id = panel.getId();
    const toolbar = panel.getHeaderToolbar();
    output.open("div", { class: "vekMPanelHdr" });
    if (panel.getExpandable()) {
      output.element("button", {
        id: `${id}-toggle`,
        type: "button",
        class: ["vekMPanelToggle", !toolbar && "vekMPanelToggleWide"],
        "aria-expanded": !panel._isCollapsed(),
        "aria-controls": `${id}-content`,
        "aria-labelledby": labelId || null,
        "aria-label": labelId ? null : getText("PANEL_TOGGLE"),
      });
    }
    if (toolbar) output.renderControl(toolbar);
    else if (labelId) {
      const heading = { id: labelId, class: "vekMPanelHdrText", aria: { role: "heading", level: 2 } };
      output.element("div", heading, panel.getHeaderText());
    }
    output.close("div");
  },
};
