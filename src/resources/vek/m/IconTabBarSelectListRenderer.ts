/*
 * Draws the content of one entry in the list of tabs: its icon, if it has one, then text and
 * count.
 */
import Renderer from "vek/ui/core/Renderer";
import type RenderManager from "vek/ui/core/RenderManager";
import type IconTabFilter from "./IconTabFilter";
import type SelectList from "./SelectList";
import SelectListRenderer from "./SelectListRenderer";

const IconTabBarSelectListRenderer = Renderer.extend(SelectListRenderer, {
  renderItemContent(output: RenderManager, list: SelectList, entry: IconTabFilter): void {
    if (entry.getIcon()) output.renderControl(entry._getImageControl([`vekMITBFilter${entry.getIconColor()}`], list));
    // An entry without a text shows its tooltip, so an icon-only tab can still be read.
    output.element("span", { class: "vekMSelectListCell" }, entry.getText() || entry.getTooltip_AsString());
    output.element("span", { class: "vekMSelectListLastCell" }, entry.getCount());
  },
});

export default IconTabBarSelectListRenderer;
