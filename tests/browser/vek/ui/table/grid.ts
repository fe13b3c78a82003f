import Text from "vek/m/Text";
import JSONModel from "vek/ui/model/json/JSONModel";
import Column from "vek/ui/table/Column";
import Table from "vek/ui/table/Table";
import { draw, show } from "../../../show";

export type Settings = ConstructorParameters<typeof Table>[1];

export const records = (length: number) => Array.from({ length }, (_, id) => ({ id, name: `n${id}`, note: "" }));

export const column = (path: string, settings?: ConstructorParameters<typeof Column>[1]) =>
  new Column({ label: path, ...settings, template: settings?.template ?? new Text({ text: `{${path}}` }) });

/** Three rows of a list, with the columns "name" and "id" unless others are given. */
export function showGrid(length: number, settings?: Settings) {
  const data = records(length);
  const model = new JSONModel(data);
  const columns = settings?.columns ?? [column("name"), column("id")];
  const table = new Table({ visibleRowCount: 3, rows: { path: "/" }, ...settings, columns });
  return { table: show(table.setModel(model)), model, data };
}

export const part = (table: Table, suffix: string) => table.getDomRef(suffix) as HTMLElement;

export const rowNodes = (table: Table) => [...part(table, "body").children] as HTMLTableRowElement[];

/** The first text of each row that can be seen, from the page; "-" for an empty row. */
export function seen(table: Table): string {
  draw();
  const area = part(table, "area").getBoundingClientRect();
  const inView = rowNodes(table).filter((row) => {
    const { top, bottom } = row.getBoundingClientRect();
    return bottom > area.top + 1 && top < area.bottom - 1;
  });
  return inView
    .map((row) => row.querySelector(".vekMText"))
    .map((text) => (text?.checkVisibility({ visibilityProperty: true }) ? text.textContent : "-"))
    .join(" ");
}

export function cellAt(table: Table, index: number, place: number): HTMLElement {
  return rowNodes(table)[index - table.getFirstVisibleRow()].cells[place];
}

/** The row and the column that the focus is in, as screen readers count them. */
export function focused(): string {
  const cell = document.activeElement?.closest("td, th");
  return `${cell?.parentElement?.ariaRowIndex}/${cell?.ariaColIndex}`;
}
