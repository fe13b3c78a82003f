// biome-ignore-all lint/suspicious/noExplicitAny: the controls are used as applications use them.
import Button from "vek/m/Button";
import Column from "vek/m/Column";
import ColumnListItem from "vek/m/ColumnListItem";
import Input from "vek/m/Input";
import ListTable from "vek/m/Table";
import VBox from "vek/m/VBox";
import StringType from "vek/ui/model/type/String";
import GridColumn from "vek/ui/table/Column";
import Grid from "vek/ui/table/Table";
import type { Backend } from "./backends";
import { LONGEST_TEXT } from "./Reference";

export type Place = "row" | "form";

/** A record as the user sees it: in a row of the table, or in the form. */
export interface Shown {
  place: Place;
  key: string;
  fields: HTMLInputElement[];
  isTicked: boolean;
  tickBox: Element | null;
  opener: Element;
}

/** A table whose rows can be typed in, and a form that shows the record whose button was pressed. */
export default class Page {
  readonly table: any;
  private readonly form: any;
  private readonly host = document.body.appendChild(document.createElement("div"));
  private readonly content: any;

  constructor(
    backend: Backend,
    private readonly kind: "table" | "grid",
  ) {
    const { id, members, model, rows } = backend;
    const type = new StringType(null, { maxLength: LONGEST_TEXT });
    const createCells = () => [
      new Button({ text: `{${id}}`, press: (event: any) => this.open(event.getSource().getBindingContext()) }),
      ...members.map((member) => new Input({ value: { path: member, type } })),
    ];
    const columns = [id, ...members];
    if (kind === "grid") {
      this.table = new Grid({
        columns: createCells().map((template, index) => new GridColumn({ label: columns[index], template })),
        visibleRowCount: 5,
        rows,
      } as any);
    } else {
      this.table = new ListTable({
        columns: columns.map(() => new Column()),
        mode: "MultiSelect",
        items: { ...rows, template: new ColumnListItem({ cells: createCells() }), templateShareable: false },
      } as any);
    }
    this.form = new VBox({ items: createCells(), visible: false });
    this.content = new VBox({ items: [this.table, this.form] }).setModel(model).placeAt(this.host);
  }

  get binding(): any {
    return this.table.getBinding(this.kind === "grid" ? "rows" : "items");
  }

  get selectedContexts(): any[] {
    if (this.kind === "table") return this.table.getSelectedContexts();
    return this.table.getSelectedIndices().flatMap((index: number) => this.table.getContextByIndex(index) ?? []);
  }

  look(): Shown[] {
    const rows = [...this.table.getDomRef().querySelectorAll("tr[aria-selected]:not([aria-hidden])")];
    const form = this.form.getDomRef();
    return [...rows.map((node) => look(node, "row")), ...(form ? [look(form, "form")] : [])].filter(({ key }) => key);
  }

  private open(context: unknown): void {
    this.form.setBindingContext(context).setVisible(true);
  }

  close(): void {
    this.content.destroy();
    vek.ui.getCore().getUIArea(this.host)?.destroy();
    this.host.remove();
  }
}

function look(node: Element, place: Place): Shown {
  const opener = node.querySelector(".vekMBtn") as Element;
  return {
    place,
    opener,
    key: opener.textContent?.trim() ?? "",
    fields: [...node.querySelectorAll("input")],
    isTicked: node.ariaSelected === "true",
    tickBox: node.querySelector(".vekMLIBCheck, .vekMCb"),
  };
}
