/*
 * Draws a section as a labelled region with an optional header and a container for its
 * subsections. The label is created in the section's onBeforeRendering, which must have run first.
 */
import type InvisibleText from "vek/ui/core/InvisibleText";
import type RenderManager from "vek/ui/core/RenderManager";
import type ObjectPageSection from "./ObjectPageSection";

export default {
  render(output: RenderManager, section: ObjectPageSection): void {
    // A section that is not shown writes nothing, so it has no DOM element.
    if (!section._isShown()) return;
    const label = section.getAggregation<InvisibleText>("ariaLabelledBy").getId();
    output.open("section", {
      root: section,
      class: "vekUxAPObjectPageSection",
      role: "region",
      "aria-labelledby": label,
      tabindex: section._bFocusable ? 0 : -1,
    });
    // The outline of the page keeps a title that is not shown.
    if (section._getShownTitle().trim() && !(section.getShowTitle() && section._hasVisibleTitle())) {
      output.element("h3", { class: "vekUxAPObjectPageOutline", "aria-labelledby": label });
    }
    if (section.getShowTitle()) renderHeader(output, section);
    // The class must match the section's _sContainerSelector and the div must stay a direct child
    // of the root, or folding would not find it.
    output.open("div", { class: "vekUxAPObjectPageSectionContainer", style: { display: section._isHidden && "none" } });
    output.renderControls(section.getSubSections()).close("div").close("section");
  },
};

function renderHeader(output: RenderManager, section: ObjectPageSection): void {
  const id = section.getId();
  if (section._getInternalTitleVisible()) {
    // A blank title still gets the header for the sake of the buttons, but no heading role;
    // spreading false adds nothing.
    const heading = section._hasVisibleTitle() && { role: "heading", "aria-level": 3 };
    const name = "vekUxAPObjectPageSectionTitle";
    const title = { id: `${id}-title`, class: [name, section.getTitleUppercase() && `${name}Uppercase`] };
    output.open("div", { id: `${id}-header`, class: "vekUxAPObjectPageSectionHeader", ...heading });
    output.element("div", title, section._getShownTitle());
  } else {
    // The anchor bar names the section, but what is folded away must still be within reach.
    output.open("div", { class: "vekUxAPObjectPageSectionButtons" });
  }
  // Closes whichever of the two divs was opened above.
  output.renderControls([section._getShowHideAllButton(), section._getShowHideButton()]).close("div");
}
