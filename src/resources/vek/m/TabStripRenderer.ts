/*
 * Draws the strip as a scrollable row of tabs, followed by the select if there is one. On phones
 * an existing select replaces the row. `getMarkClasses` is also used by the renderers of the
 * select and its list, so the star for unsaved changes looks up its state in one place.
 */
import type RenderManager from "vek/ui/core/RenderManager";
import Device from "vek/ui/Device";
import dirOf from "./helpers/dirOf";
import getText from "./helpers/getText";
import type TabStrip from "./TabStrip";
import TabStripItem from "./TabStripItem";

const TabStripRenderer = {
  render(output: RenderManager, strip: TabStrip): void {
    // The strip creates or destroys the select just before drawing, so this is empty without
    // `hasSelect` and also when there are no tabs.
    const select = strip._getSelect();
    output.open("div", { root: strip, class: "vekMTabStrip" });
    if (!select || !Device.system.phone) {
      output.open("div", { class: "vekMTabStripScroller" });
      output.open("div", { id: `${strip.getId()}-tabs`, class: "vekMTabStripTabs", role: "tablist" });
      for (const item of strip.getItems()) this.renderItem(output, item, item.getId() === strip.getSelectedItem());
      output.close("div").close("div");
    }
    output.renderControl(select).close("div");
  },

  renderItem(output: RenderManager, item: TabStripItem, isSelected: boolean): void {
    output.open("div", {
      root: item,
      class: [
        "vekMTabStripItem",
        isSelected && "vekMTabStripItemSelected",
        !item.getEnabled() && "vekMTabStripItemDisabled",
      ],
      title: item.getTooltip_AsString(),
    });
    // The strip focuses this inner element and matches taps against it. The close button lies
    // outside, so that pressing it does not select the tab.
    output.open("div", {
      id: `${item.getId()}-tab`,
      class: "vekMTabStripItemTab",
      role: "tab",
      "aria-selected": isSelected,
      "aria-disabled": item.getEnabled() ? null : true,
      "aria-keyshortcuts": "Delete",
      "aria-description": item.getModified() ? getText("TABSTRIP_ITEM_MODIFIED") : null,
    });
    output.element("span", { class: "vekMTabStripItemText", dir: dirOf(item) }, item.getText());
    // The star is hidden from screen readers because the description above already tells of the
    // change.
    output.element("span", { class: this.getMarkClasses(item), "aria-hidden": true }, "*").close("div");
    // Screen readers know only tabs in a tab list; they are told of the key instead.
    output.open("span", { "aria-hidden": true }).renderControl(item._getCloseButton()).close("span").close("div");
  },

  getMarkClasses(item: TabStripItem | null): string[] {
    const { CSS_CLASS_STATE, CSS_CLASS_STATE_INVISIBLE } = TabStripItem;
    // An unmodified tab keeps the state class and gets the invisible one as well, so the star can
    // be found and toggled later without a new drawing. No item, or one without `getModified`,
    // counts as unmodified.
    return item?.getModified?.() ? [CSS_CLASS_STATE] : [CSS_CLASS_STATE, CSS_CLASS_STATE_INVISIBLE];
  },
};

export default TabStripRenderer;
