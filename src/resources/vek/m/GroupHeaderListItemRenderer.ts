/*
 * Draws the heading by overriding steps of ListItemBaseRenderer: as a table row with its own cells
 * when getTable finds a table, otherwise as a list item. The opening and closing steps ask the
 * same question, so their tags match.
 */
import Renderer from "vek/ui/core/Renderer";
import type RenderManager from "vek/ui/core/RenderManager";
import type GroupHeaderListItem from "./GroupHeaderListItem";
import dirOf from "./helpers/dirOf";
import ListItemBaseRenderer from "./ListItemBaseRenderer";

const GroupHeaderListItemRenderer = Renderer.extend(ListItemBaseRenderer, {
  openItemTag(output: RenderManager, item: GroupHeaderListItem): void {
    output.openStart(item.getTable() ? "tr" : "li");
  },

  closeItemTag(output: RenderManager, item: GroupHeaderListItem): void {
    output.close(item.getTable() ? "tr" : "li");
  },

  renderLIAttributes(output: RenderManager, item: GroupHeaderListItem): void {
    output.addClass("vekMGHLI").addClass(item.getUpperCase() && "vekMGHLIUpperCase");
  },

  renderLIContentWrapper(output: RenderManager, item: GroupHeaderListItem): void {
    const table = item.getTable();
    // One cell takes the width of the whole table, as a heading has no cells for single columns.
    if (table) output.open("td", { class: "vekMGHLICell", role: "gridcell", colspan: table.getColSpan() });
    // Called with this renderer as "this", so that steps which the base looks up there are the
    // ones overridden here.
    ListItemBaseRenderer.renderLIContentWrapper.call(this, output, item);
    if (table) output.close("td");
  },

  renderLIContent(output: RenderManager, item: GroupHeaderListItem): void {
    // The item's own count goes before the counter. A count of "0" is a non-empty string and shows
    // as " (0)", while a counter of 0 shows nothing.
    const count = item.getCount() || item.getCounter();
    output.element("span", { class: "vekMGHLITitle", dir: dirOf(item.getTitleTextDirection()) }, item.getTitle());
    if (count) output.element("span", { class: "vekMGHLICounter" }, ` (${count})`);
  },

  // Stays empty because renderLIContent already writes the counter after the title.
  renderCounter(): void {},

  renderType(output: RenderManager, item: GroupHeaderListItem): void {
    // Inside a row the type indicator needs a cell of its own.
    if (item.getTable()) output.open("td", { class: "vekMListTblNavCol", role: "gridcell" });
    ListItemBaseRenderer.renderType(output, item);
    if (item.getTable()) output.close("td");
  },

  getAriaRole: (item: GroupHeaderListItem): string =>
    item.getTable() ? "row" : ListItemBaseRenderer.getAriaRole(item),

  // Announces the group header first, then what the base has to say.
  getAriaDescribedBy(item: GroupHeaderListItem): string {
    return `${this.getAriaAnnouncement("group_header")} ${ListItemBaseRenderer.getAriaDescribedBy(item)}`;
  },
});

export default GroupHeaderListItemRenderer;
