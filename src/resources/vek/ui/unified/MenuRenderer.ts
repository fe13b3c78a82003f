import type RenderManager from "vek/ui/core/RenderManager";
import type Menu from "./Menu";

const MenuRenderer = {
  render(output: RenderManager, menu: Menu): void {
    output.open("div", {
      root: menu,
      class: ["vekUiMnu", menu._sDensity],
      tabindex: menu.bOpen ? 0 : -1,
      title: menu.getTooltip_AsString(),
      aria: { role: "menu" },
      "aria-labelledby": menu.isSubMenu() && !menu.getAriaLabelledBy().length ? menu.getParent()?.getId() : null,
    });
    this.renderItems(output, menu);
    output.close("div");
  },

  renderItems(output: RenderManager, menu: Menu): void {
    const items = menu.getItems().filter((item) => item.getVisible());
    const hasIcons = items.some((item) => item._getIcon());
    output.open("ul", { class: ["vekUiMnuLst", !hasIcons && "vekUiMnuNoIco"], role: "none" });
    for (const item of items) {
      if (item.getStartsSection() && item !== items[0])
        output.element("li", { class: "vekUiMnuDiv", role: "separator" });
      item.render(output, menu);
    }
    output.close("ul");
  },
};

export default MenuRenderer;
