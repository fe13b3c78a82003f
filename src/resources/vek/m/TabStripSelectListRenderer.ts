/*
 * Writes the content of one entry in the select's list: the text, then the star and the close
 * button if the entry is a tab.
 */
import Renderer from "vek/ui/core/Renderer";
import type RenderManager from "vek/ui/core/RenderManager";
import Device from "vek/ui/Device";
import SelectListRenderer from "./SelectListRenderer";
import TabStripItem from "./TabStripItem";
import TabStripRenderer from "./TabStripRenderer";
import type TabStripSelectList from "./TabStripSelectList";

const TabStripSelectListRenderer = Renderer.extend(SelectListRenderer, {
  renderItemContent(output: RenderManager, list: TabStripSelectList, item: TabStripItem): void {
    const text = item.getText();
    const length = Device.system.phone ? text.length : TabStripItem.DISPLAY_TEXT_MAX_LENGTH;
    // Away from phones a text of 30 characters is cut to 25 plus three dots, while one of exactly
    // 25 stays whole. On phones the limit is the text's own length, so nothing is cut.
    const shown = text.length > length ? `${text.slice(0, length)}...` : text;
    output.element("p", { class: "vekMSelectListItemText" }, shown);
    if (!(item instanceof TabStripItem)) return;
    output.element("p", { class: TabStripRenderer.getMarkClasses(item) }, "*");
    // The button's class is set before the button is drawn, so it appears in the right state at
    // once.
    list._showCloseButton(item, item === list.getSelectedItem());
    output.renderControl(item._getCloseButton());
  },
});

export default TabStripSelectListRenderer;
