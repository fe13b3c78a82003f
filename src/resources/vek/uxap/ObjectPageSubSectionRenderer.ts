/*
 * Draws a subsection as a div with an optional header, its block grid and the button for more. The
 * grid stands for the blocks, so they are not drawn here directly.
 */
import type RenderManager from "vek/ui/core/RenderManager";
import type ObjectPageSubSection from "./ObjectPageSubSection";

const HEADER = "vekUxAPObjectPageSubSectionHeader";
const OWN_GROUP = { "data-vek-ui-customfastnavgroup": "true" };

export default {
  render(output: RenderManager, subSection: ObjectPageSubSection): void {
    if (!subSection._isShown()) return;
    const hasTitle = subSection._hasVisibleTitle();
    output.open("div", {
      root: subSection,
      class: "vekUxAPObjectPageSubSection ui-helper-clearfix",
      role: hasTitle && "region",
      "aria-labelledby": hasTitle ? `${subSection.getId()}-headerTitle` : null,
      tabindex: subSection._bFocusable ? 0 : -1,
    });
    if (hasTitle || subSection.getActions().length > 0) renderHeader(output, subSection, hasTitle);
    // Folding looks for vekUxAPBlockContainer among the direct children of the root, so this div
    // must keep both its class and its place.
    output.open("div", {
      class: "ui-helper-clearfix vekUxAPBlockContainer vekUiResponsiveMargin",
      style: { display: subSection._isHidden && "none" },
    });
    output.renderControl(subSection._getGrid());
    // The button is drawn even when nothing more is offered; refreshSeeMoreVisibility tells the
    // cases apart by a class.
    output.open("div", { class: "vekUxAPSubSectionSeeMoreContainer" }).renderControl(subSection._getSeeMoreButton());
    output.close("div").close("div").close("div");
  },
};

function renderHeader(output: RenderManager, subSection: ObjectPageSubSection, hasTitle: boolean): void {
  const id = subSection.getId();
  // Must agree with _titleOnLeftSynchronizeLayouts, which toggles the same class when the range
  // changes.
  const isOnLeft = subSection._getUseTitleOnTheLeft() && subSection._onDesktopMediaRange();
  output.open("div", { id: `${id}-header`, class: [HEADER, isOnLeft && "titleOnLeftLayout"] });
  // With actions alone this div stays empty and gets neither a heading role nor a tab stop.
  output.element(
    "div",
    {
      id: `${id}-headerTitle`,
      class: [`${HEADER}Title`, subSection.getTitleUppercase() && `${HEADER}TitleUppercase`],
      ...OWN_GROUP,
      ...(hasTitle && { role: "heading", "aria-level": 4, tabindex: 0 }),
    },
    hasTitle ? subSection.getTitle() : "",
  );
  if (subSection.getActions().length > 0) {
    output.open("div", { class: `${HEADER}Actions`, ...OWN_GROUP });
    output.renderControls(subSection.getActions()).close("div");
  }
  output.close("div");
}
