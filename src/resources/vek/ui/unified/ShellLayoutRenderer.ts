import IconPool from "vek/ui/core/IconPool";
import type RenderManager from "vek/ui/core/RenderManager";
import type ShellHeadItem from "./ShellHeadItem";
import type ShellLayout from "./ShellLayout";

const DECORATIVE = { title: null, "aria-label": null, "aria-hidden": true };

const ShellLayoutRenderer = {
  render(output: RenderManager, shell: ShellLayout): void {
    const id = shell.getId();
    output.open("div", { root: shell, class: "vekUiUfdShell" });
    this.renderHead(output, shell);
    output
      .open("div", { id: `${id}-pane`, class: "vekUiUfdShellPane", hidden: !shell.getShowPane() })
      .renderControls(shell.getPaneContent())
      .close("div")
      .open("div", { id: `${id}-cntnt`, class: "vekUiUfdShellCntnt" })
      .renderControls(shell.getContent())
      .close("div")
      .close("div");
  },

  renderHead(output: RenderManager, shell: ShellLayout): void {
    const { icon, start, end } = shell._getHead();
    output.open("header", {
      id: `${shell.getId()}-hdr`,
      class: ["vekUiUfdShellHead", "vekContrast"],
      hidden: !shell.getHeaderVisible(),
    });
    this.renderHeadItems(output, start);
    if (icon) output.writeIcon(icon, "vekUiUfdShellIco", DECORATIVE);
    output.open("div", { class: "vekUiUfdShellHeadCenter" }).renderControl(shell.getHeader()).close("div");
    this.renderHeadItems(output, end);
    output.close("header");
  },

  renderHeadItems(output: RenderManager, items: ShellHeadItem[]): void {
    for (const item of items.filter((item) => item.getVisible())) {
      const icon = item.getIcon();
      const title = item.getTooltip_AsString() || (IconPool.isIconURI(icon) && IconPool.getIconInfo(icon)?.name);
      output.open("button", { root: item, type: "button", class: "vekUiUfdShellHeadItm", title });
      if (icon) output.writeIcon(icon, null, DECORATIVE);
      output.close("button");
    }
  },
};

export default ShellLayoutRenderer;
