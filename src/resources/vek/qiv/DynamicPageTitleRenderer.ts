/*
 * Draws the title as a heading with a left part, for the heading and the two contents, and a right
 * part for the actions. Visibility is only partly settled here: the title completes it after
 * rendering, finding the wrappers by their ids.
 */
import type RenderManager from "vek/ui/core/RenderManager";
import type DynamicPageTitle from "./DynamicPageTitle";

const DynamicPageTitleRenderer = {
  render(output: RenderManager, title: DynamicPageTitle): void {
    // The title can be focused only if a press has an effect, that is, when the page has a header.
    output.open("div", {
      root: title,
      class: "vekFDynamicPageTitle",
      aria: { role: "heading", level: 2 },
      tabindex: title._bPressable && 0,
    });
    output.open("div", { class: "vekFDynamicPageTitleLeft" }).open("div", { class: "vekFDynamicPageTitleLeftInner" });
    output.open("div", { class: "vekFDynamicPageTitleLeftHeading" }).renderControl(title.getHeading()).close("div");
    DynamicPageTitleRenderer.renderWrappers(output, title);
    output.close("div").close("div");

    output.open("div", { class: "vekFDynamicPageTitleRight" });
    output.open("div", { class: "vekFDynamicPageTitleRightActions" });
    // Asks for the actions first, so that no empty toolbar is drawn.
    if (title.getActions().length > 0) output.renderControl(title._getOverflowToolbar());
    output.close("div").close("div").close("div");
  },

  renderWrappers(output: RenderManager, title: DynamicPageTitle): void {
    const [snapped, expanded] = [title.getSnappedContent(), title.getExpandedContent()];
    // Neither content, no area; the title's methods cope with the missing wrappers.
    if (snapped.length + expanded.length === 0) return;
    output.open("div", { class: "vekFDynamicPageTitleLeftSnappedExpandContent" });
    if (snapped.length > 0) {
      // Hidden from the start unless the title says otherwise, so it does not show up before the
      // state is set.
      output.open("div", {
        id: `${title.getId()}-snapped-wrapper`,
        class: [!title._getShowSnapContent() && "vekUiHidden", "vekFDynamicPageTitleSnapped"],
      });
      output.renderControls(snapped).close("div");
    }
    if (expanded.length > 0) {
      // Carries no hiding class yet; `onAfterRendering` of the title adds it if the header is
      // snapped.
      output.open("div", { id: `${title.getId()}-expand-wrapper` });
      output.renderControls(expanded).close("div");
    }
    output.close("div");
  },
};

export default DynamicPageTitleRenderer;
