/*
 * Writes a calendar's markup in a fixed order: header, content with the grids, overlay and
 * optional picker, then the cancel button and an end marker. The ids of the inner nodes are built
 * from the calendar's id, and other code finds them by their suffix, as in `getDomRef("content")`.
 */
import type Control from "vek/ui/core/Control";
import type RenderManager from "vek/ui/core/RenderManager";
import getText from "../getText";
import type CalendarBase from "./CalendarBase";

/**
 * The frame that all calendars share.
 * @param addAttributes Adds to the root's start tag.
 * @param picker Drawn with the content, though nobody has opened it.
 */
export default function renderCalendar(
  output: RenderManager,
  calendar: CalendarBase,
  addAttributes: () => void,
  picker?: Control,
): void {
  const id = calendar.getId();
  const dialog = calendar._bPoupupMode ? { role: "dialog", label: getText("CALENDAR_DIALOG") } : {};
  output.openStart("div", {
    root: calendar,
    class: "vekUiCal",
    tabindex: -1,
    title: calendar.getTooltip_AsString(),
    style: { width: calendar.getWidth() },
    aria: { labelledby: "", ...dialog },
  });
  // Has to run before `openEnd`, while the root's start tag can still take attributes.
  addAttributes();
  output.openEnd().renderControl(calendar._getHeader());
  output.open("div", { id: `${id}-content`, class: "vekUiCalContent" }).renderControls(calendar._getGrids());
  output.element("div", { id: `${id}-contentOver`, class: "vekUiCalContentOver", style: { display: "none" } });
  output.renderControl(picker).close("div");
  const cancel = { id: `${id}-cancel`, type: "button", class: "vekUiCalCancel", tabindex: -1 };
  output.element("button", cancel, getText("CALENDAR_CANCEL"));
  const style = { width: 0, height: 0, position: "absolute", right: 0, bottom: 0 };
  // Has no size but isn't hidden, because it must be able to take focus: `tabOrder` catches Tab
  // coming backwards into the calendar here.
  output.element("div", { id: `${id}-end`, tabindex: 0, style }).close("div");
}
