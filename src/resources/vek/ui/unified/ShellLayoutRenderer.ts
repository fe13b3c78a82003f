/*
 * Writes a shell as a head followed by the side pane and the content. The head comes from
 * `_getHead`, so a subclass changes it there and needs no renderer of its own, while
 * `SplitContainerRenderer` draws the rest inside the same root.
 */
import IconPool from "vek/ui/core/IconPool";
import type RenderManager from "vek/ui/core/RenderManager";
import type ShellHeadItem from "./ShellHeadItem";
import type ShellLayout from "./ShellLayout";
import SplitContainerRenderer from "./SplitContainerRenderer";

/**
 * Hides an icon from screen readers, as the button's `title` or text already names it.
 */
const DECORATIVE = { title: null, "aria-label": null, "aria-hidden": true };

const ShellLayoutRenderer = {
  render(output: RenderManager, shell: ShellLayout): void {
    output.open("div", { root: shell, class: "vekUiUfdSplit vekUiUfdShell" });
    this.renderHead(output, shell);
    SplitContainerRenderer.renderAreas(output, shell);
    output.close("div");
  },

  renderHead(output: RenderManager, shell: ShellLayout): void {
    const { icon, start, end } = shell._getHead();
    // `setHeaderVisible` finds this element by its `-hdr` suffix and toggles `hidden`, so a hidden
    // head is still written.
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
      const text = item._getText();
      // The first that is not empty wins: tooltip, then text, then the name of the pool icon.
      const title =
        item.getTooltip_AsString() || text || (IconPool.isIconURI(icon) && IconPool.getIconInfo(icon)?.name);
      output.open("button", { root: item, type: "button", class: "vekUiUfdShellHeadItm", title });
      if (icon) output.writeIcon(icon, null, DECORATIVE);
      if (text) output.element("span", { class: "vekUiUfdShellHeadItmText", dir: "auto" }, text);
      output.close("button");
    }
  },
};

export default ShellLayoutRenderer;
