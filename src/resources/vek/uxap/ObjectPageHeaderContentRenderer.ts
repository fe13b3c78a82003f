/*
 * Draws the header content as a row of items, optionally with the picture and title of the object
 * in front and an edit button at the side. Picture and title come from the page's header title and
 * are drawn by `ObjectPageHeaderRenderer` in their content variant. `render` sets up the frame and
 * `renderItem` wraps a single control according to its layout data.
 */
import type Control from "vek/ui/core/Control";
import type RenderManager from "vek/ui/core/RenderManager";
import pageOf from "./header/pageOf";
import type ObjectPageHeader from "./ObjectPageHeader";
import type ObjectPageHeaderContent from "./ObjectPageHeaderContent";
import ObjectPageHeaderRenderer from "./ObjectPageHeaderRenderer";

const HEADER = "vekUxAPObjectPageHeader";
const ITEM = `${HEADER}ContentItem`;

export default {
  render(output: RenderManager, content: ObjectPageHeaderContent): void {
    const page = pageOf(content);
    const header = page?.getHeaderTitle();
    // Null unless the page wants the title here; the checks below rest on that.
    const title = page?.getShowTitleInHeaderContent() ? header : null;
    const items = content.getContent();
    // Without items there is no edit button, even if the page asks for one.
    const isEditable = page?.getShowEditHeaderButton() && items.length > 0;
    const look = [
      `${HEADER}ContentDesign-${content.getContentDesign()}`,
      header && `vekUxAPObjectPageContentObjectImage-${header.getObjectImageShape()}`,
    ];
    const row = `ui-helper-clearfix ${HEADER}Content`;

    output.open("div", { root: content, class: [look, isEditable ? `${HEADER}ContentFlexBox` : row] });
    if (isEditable) output.open("div", { class: [`${HEADER}ContentCellLeft`, row] });
    if (page?.getIsChildPage()) output.element("div", { class: "vekUxAPObjectChildPage" });
    if (title?._hasPicture()) {
      const shape = `${HEADER}ObjectImage-${title.getObjectImageShape()}`;
      output.open("span", { class: [`${HEADER}ContentImageContainer`, shape] });
      ObjectPageHeaderRenderer._renderPicture(output, title, true);
      output.close("span");
    }
    // With no items the title still gets a wrapper of its own; otherwise it stands above the first
    // item.
    if (title && items.length === 0) renderItem(output, content, null, title);
    for (const item of items) renderItem(output, content, item, item === items[0] ? title : null);
    // Closes the left cell if the content is editable, otherwise the root. In the editable case
    // the root stays open for the right cell and is closed last.
    output.close("div");
    if (!isEditable) return;
    output.open("div", { class: `${HEADER}ContentCellRight` });
    output.renderControl(content.getAggregation("_editHeaderButton")).close("div").close("div");
  },
};

/** @param title Stands above the item. */
function renderItem(
  output: RenderManager,
  content: ObjectPageHeaderContent,
  item: Control | null,
  title?: ObjectPageHeader | null,
): void {
  const data = item && content._getLayoutDataForControl(item);
  // With neither layout data nor a title no wrapper is needed, and the control itself carries the
  // item class.
  if (!data && !title) {
    output.renderControl(item?.addStyleClass(ITEM));
    return;
  }
  const [before, after] = [data?.getShowSeparatorBefore(), data?.getShowSeparatorAfter()];
  // Each size that is switched off adds a class: `visibleS` set to false gives the one ending in
  // `LayoutHiddenS`.
  const hidden = ["L", "M", "S"].map(
    (size) => data && !data.getProperty(`visible${size}`) && `${HEADER}LayoutHidden${size}`,
  );
  output.open("span", {
    class: [data && `${HEADER}WidthContainer`, ITEM, (before || after) && `${HEADER}SeparatorContainer`, hidden],
    style: { width: data?.getWidth() },
  });
  if (before) output.element("span", { class: `${HEADER}SeparatorBefore` });
  if (title) ObjectPageHeaderRenderer._renderObjectPageTitle(output, title, true);
  output.renderControl(item);
  if (after) output.element("span", { class: `${HEADER}SeparatorAfter` });
  output.close("span");
}
