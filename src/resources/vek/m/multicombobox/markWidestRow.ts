import type List from "../List";
import type StandardListItem from "../StandardListItem";

const WIDEST = "vekMMultiComboBoxWidestItem";

let context: CanvasRenderingContext2D | null | undefined;

/** Rows out of sight aren't laid out, except for this one: without it the list would grow wider while it is scrolled. */
export default function markWidestRow(list: List): void {
  context ??= document.createElement("canvas").getContext("2d");
  if (!context) return;
  const { fontFamily } = getComputedStyle(document.body);
  context.font = `16px ${fontFamily}`;
  let widest: StandardListItem | undefined;
  let most = 0;
  const rows = list.getItems() as StandardListItem[];
  for (const row of rows) {
    const width = row.getVisible() ? context.measureText(row.getTitle()).width : 0;
    if (width > most) [widest, most] = [row, width];
  }
  if (widest?.hasStyleClass(WIDEST)) return;
  for (const row of rows) if (row.hasStyleClass(WIDEST)) row.removeStyleClass(WIDEST);
  widest?.addStyleClass(WIDEST);
}
