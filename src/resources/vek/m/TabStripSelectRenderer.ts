/*
 * Draws the select as a button that opens the list of all tabs. On phones it has the label and the
 * star of the selected tab beside the icon; elsewhere it is the icon alone. The star is written
 * even when it is hidden, because the select's `setValue` switches it in place.
 */
import Renderer from "vek/ui/core/Renderer";
import type RenderManager from "vek/ui/core/RenderManager";
import ValueStateSupport from "vek/ui/core/ValueStateSupport";
import Device from "vek/ui/Device";
import getText from "./helpers/getText";
import SelectRenderer from "./SelectRenderer";
import type TabStripItem from "./TabStripItem";
import TabStripRenderer from "./TabStripRenderer";
import type TabStripSelect from "./TabStripSelect";

const TabStripSelectRenderer = Renderer.extend(SelectRenderer, {
  render(this: typeof SelectRenderer, output: RenderManager, select: TabStripSelect): void {
    const isEnabled = select.getEnabled();
    output.openStart("button");
    this.addClass(output, select);
    // The button starts outside the Tab order, as the row of tabs takes the focus. On phones,
    // where there is no row, the strip sets the tabindex to 0 after each drawing of the select.
    output.attributes({
      root: select,
      type: "button",
      class: [`vekMTSSlt vekMSlt vekMSlt${select.getType()} vekMSltWithArrow`, !isEnabled && "vekMSltDisabled"],
      style: { "max-width": select.getMaxWidth() },
      aria: {
        role: this.getAriaRole(select),
        haspopup: "listbox",
        expanded: select.isOpen(),
        label: getText("ICONTABBAR_ALL_TABS"),
      },
      title: ValueStateSupport.enrichTooltip(select, select.getTooltip_AsString()),
      tabindex: -1,
    });
    output.openEnd().open("div", { class: ["vekMSltInner", isEnabled && Device.system.desktop && "vekMSltHoverable"] });
    if (Device.system.phone) {
      this.renderLabel(output, select);
      // With nothing selected the star gets the invisible class.
      const classes = TabStripRenderer.getMarkClasses(select.getSelectedItem() as TabStripItem | null);
      output.element("span", { class: classes, style: { position: "absolute" } }, "*");
    }
    output.element("span", { class: "vekMSltIcon vekUiIcon vekUiIconMirrorInRTL" }).close("div").close("button");
  },
});

export default TabStripSelectRenderer;
