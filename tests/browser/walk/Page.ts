// biome-ignore-all lint/suspicious/noExplicitAny: the controls are used as applications use them.
import Button from "vek/m/Button";
import Column from "vek/m/Column";
import ColumnListItem from "vek/m/ColumnListItem";
import Input from "vek/m/Input";
import ListTable from "vek/m/Table";
import VBox from "vek/m/VBox";
import Popup from "vek/ui/core/Popup";
import StringType from "vek/ui/model/type/String";
import GridColumn from "vek/ui/table/Column";
import Grid from "vek/ui/table/Table";
import TreeTable from "vek/ui/table/TreeTable";
import type { Backend, Way } from "./backends";
import { LONGEST_TEXT } from "./Reference";
import touchyParts from "./touchyParts";
import user from "./user";

/** Both show the same record. */
export const FORMS = ["form", "second form"] as const;

/** Where others insert records while pages are read, a record can come twice. */
export type Place = "row" | "repeated row" | (typeof FORMS)[number];
export type Control = "table" | "growing table" | "grid" | "tree";

/** A record as the user sees it: in a row of the table, or in the form. */
export interface Shown {
  place: Place;
  key: string;
  fields: HTMLInputElement[];
  /** What is drawn for the first field by parts that fail for some texts. */
  touchyText?: string;
  isTicked: boolean;
  tickBox: Element | null;
  opener: HTMLElement;
  /** Asks "Delete?". */
  deleter: Element | null;
}

/** A table whose rows can be typed in, and forms that show the record that was opened. */
export default class Page {
  readonly table: any;
  /** Each in a frame, for a record by way of which the form's comes. */
  private forms: { form: any; frame: any }[] = [];
  /** "Delete?", and the button that has asked it. */
  private question?: { button: any; popup: Popup };
  private readonly host = document.body.appendChild(document.createElement("div"));
  private readonly content: any;

  constructor(
    private readonly backend: Backend,
    private readonly control: Control,
  ) {
    const { id, members, model, outer, rows } = backend;
    const columns = [id, "", ...members];
    if (this.isGrid) {
      const Table = control === "grid" ? Grid : TreeTable;
      this.table = new Table({
        columns: [...this.createCells(), this.createDeleter()].map(
          (template, index) => new GridColumn({ label: columns[index], template }),
        ),
        visibleRowCount: 5,
        rows,
      } as any);
    } else {
      this.table = new ListTable({
        columns: [...columns, ""].map(() => new Column()),
        mode: "MultiSelect",
        growing: this.isGrowing,
        growingThreshold: 4,
        items: {
          ...rows,
          template: new ColumnListItem({ cells: [...this.createCells(), this.createDeleter()] }),
          templateShareable: false,
        },
      } as any);
    }
    this.content = new VBox({ items: [this.table] }).setModel(model).placeAt(this.host);
    if (outer) this.content.bindObject(outer);
    this.createForms();
  }

  private createCells(from?: string): any[] {
    const { id, members } = this.backend;
    const pathOf = (member: string) => (from ? `${from}/${member}` : member);
    const type = this.backend.typesOf ? undefined : new StringType(null, { maxLength: LONGEST_TEXT });
    return [
      new Button({ text: `{${pathOf(id)}}`, press: (event: any) => this.open(event.getSource().getBindingContext()) }),
      // What fails comes first, so that it could keep the fields from their record.
      touchyParts.create(pathOf(members[0])),
      ...members.map(
        (member) =>
          new Input({
            value: { path: pathOf(member), type },
            change: (event: any) => touchyParts.hear(event.getParameter("value")),
          }),
      ),
    ];
  }

  private createDeleter(): any {
    const ask = (button: any) => {
      const popup = new Popup(new Button({ text: "Yes" }), true);
      this.question = { button, popup };
      popup.open(0);
    };
    return new Button({ icon: "vek-icon://delete", press: (event: any) => ask(event.getSource()) });
  }

  get isAsked(): boolean {
    return this.question !== undefined;
  }

  /** @returns The context that the button has now, for an app that asks for it only then. */
  answer(): any {
    const { button, popup } = this.question ?? {};
    this.question = undefined;
    const content = popup?.getContent() as Button | undefined;
    popup?.close(0);
    const context = button?.getBindingContext();
    popup?.destroy();
    content?.destroy();
    return context;
  }

  private createForms(): void {
    this.forms = FORMS.map(() => {
      const form = new VBox({ items: this.createCells(this.backend.single), visible: false });
      const frame = new VBox({ items: [form] });
      this.content.addItem(frame);
      return { form, frame };
    });
  }

  /** Only these draw no more rows than are in view. */
  get isGrid(): boolean {
    return this.control === "grid" || this.control === "tree";
  }

  /** Its rows are asked for page by page. */
  get isGrowing(): boolean {
    return this.control === "growing table";
  }

  get binding(): any {
    return this.table.getBinding(this.isGrid ? "rows" : "items");
  }

  get selectedContexts(): any[] {
    return this.table.getSelectedContexts(true);
  }

  /** The box that ticks all rows. */
  get allTicker(): Element | null {
    if (this.isGrid) return this.table.getDomRef("selectAll")?.querySelector("[role=checkbox]") ?? null;
    return this.table._getSelectAllCheckbox().getDomRef();
  }

  /** Whether a grid's rows look as if others were on their way. */
  get isOutdated(): boolean {
    return Boolean(this.isGrid && this.table.getDomRef("body")?.matches(".vekUiTableOutdated"));
  }

  look(): Shown[] {
    const rows = [...(this.table.getDomRef()?.querySelectorAll("tr[aria-selected]:not([aria-hidden])") ?? [])];
    const all = [...rows.map((node) => look(node, "row")), ...this.lookAtForms()];
    const seen = new Set<string>();
    for (const shown of all) {
      if (shown.place === "row" && seen.has(shown.key)) shown.place = "repeated row";
      seen.add(shown.key);
    }
    return all.filter(({ key }) => key);
  }

  /** While its record is being read, it has no key. */
  lookAtForms(): Shown[] {
    return this.forms.flatMap(({ form }, index) => {
      const node = form.getDomRef();
      return node ? [look(node, FORMS[index])] : [];
    });
  }

  /** Those that are there; what is below a node is read then. */
  openNodes(): void {
    if (this.control === "tree") for (let row = this.binding.getLength() - 1; row >= 0; row--) this.table.expand(row);
  }

  open(context: unknown): void {
    for (const { form, frame } of this.forms) {
      frame.unbindElement();
      form.unbindElement().setBindingContext(context).setVisible(true);
    }
  }

  /** What can't be read leaves a form empty, and not with the record that it was given before. */
  openWay({ path, parameters, single }: Way): void {
    for (const { form, frame } of this.forms) {
      if (single) {
        frame.bindElement({ path, parameters });
        form.setBindingContext(undefined).setVisible(true);
        if (!this.backend.single) form.bindElement(single);
      } else {
        frame.unbindElement();
        const dataReceived = (event: any) => event.getParameter("data") || form.setBindingContext(null);
        form.bindElement({ path, events: { dataReceived } }).setVisible(true);
      }
    }
  }

  closeForms(isForGood: boolean): void {
    for (const { form, frame } of this.forms) {
      if (isForGood) frame.destroy();
      else form.setVisible(false);
    }
    if (isForGood) this.createForms();
  }

  showLastField(isVisible: boolean): void {
    this.table.getColumns().at(-2).setVisible(isVisible);
  }

  /** As the user does: a grid to a row, a growing table to its next page. */
  scroll(row: number): void {
    const bar = this.table.getDomRef("vsb");
    if (bar) {
      bar.scrollTop = row * this.table.getRows()[0].getDomRef().offsetHeight;
      bar.dispatchEvent(new Event("scroll"));
    }
    const trigger = this.table.getDomRef("trigger");
    if (trigger?.checkVisibility()) user.click(trigger);
  }

  close(): void {
    this.answer();
    this.content.destroy();
    vek.ui.getCore().getUIArea(this.host)?.destroy();
    this.host.remove();
  }
}

function look(node: Element, place: Place): Shown {
  const opener = node.querySelector(".vekMBtn") as HTMLElement;
  return {
    place,
    opener,
    // Long ones have commas among their digits.
    key: opener.textContent?.replace(/\D/g, "").slice(-2) ?? "",
    fields: [...node.querySelectorAll("input")],
    touchyText: touchyParts.textIn(node),
    isTicked: node.ariaSelected === "true",
    tickBox: node.querySelector(".vekMLIBCheck, .vekMCb"),
    deleter: node.querySelectorAll(".vekMBtn")[1] ?? null,
  };
}
