/*
 * Draws the line of tabs and below it the content of the selected one. Tabs without content are
 * skipped while the index goes on counting, so each badge stays with its tab. If nothing valid is
 * selected, or the selected tab has no content, arrow and container are missing too, and the
 * control's lookups by their ids find nothing.
 */
import type RenderManager from "vek/ui/core/RenderManager";
import isRetired from "./isRetired";
import type TabContainer from "./TabContainer";

const CLASS = "vekUIMeTabContainer";

const TabContainerRenderer = {
  render(output: RenderManager, container: TabContainer): void {
    if (isRetired("TabContainer", "vek.m.IconTabBar")) return;
    const selected = container._getSelectedIcon();
    output.open("div", { root: container, class: CLASS }).open("div", { class: `${CLASS}Buttons` });
    for (const [index, tab] of container._getTabs().entries()) {
      if (!container._getContentForBtn(tab)) continue;
      const badge = container._getBadges()[index];
      output.open("div", { class: [`${CLASS}Tab`, tab === selected && `${CLASS}TabSelected`] });
      // A count of 0 has the text "0" and is drawn; its style class marks it as hidden.
      if (badge.getText()) output.renderControl(badge);
      output.renderControl(tab).close("div");
    }
    output.close("div");

    const content = selected && container._getContentForBtn(selected);
    if (content) {
      output
        .open("div", { class: `${CLASS}Content` })
        .element("div", { id: `${container.getId()}-arrow`, class: `${CLASS}ContentArrow` })
        .open("div", { id: `${container.getId()}-container`, style: { height: "auto" }, class: `${CLASS}TabContent` })
        .renderControl(content)
        .close("div")
        .close("div");
    }
    output.close("div");
  },
};

export default TabContainerRenderer;
