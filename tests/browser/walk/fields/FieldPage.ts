// biome-ignore-all lint/suspicious/noExplicitAny: the controls are used as applications use them.
import Input from "vek/m/Input";
import Panel from "vek/m/Panel";
import VBox from "vek/m/VBox";
import JSONModel from "vek/ui/model/json/JSONModel";
import type { Target } from "./FieldReference";
import type { ITEMS, Kind } from "./kinds";

/** What users can press in a field, and in what it opens. */
const PARTS = "input, textarea, button, [role], [tabindex]";
const ROWS = "li, button, [role=option], [role=gridcell], [role=button]";

/** A form with the field, maybe its twin, and an ordinary one beside them; and a second such form, which is always new. */
export default class FieldPage {
  readonly choices = new JSONModel();
  readonly field: any;
  readonly form: any;
  private readonly hosts: HTMLElement[] = [];

  constructor(
    private readonly model: any,
    private readonly kind: Kind,
    private readonly pathOf: (member: "key" | "value" | "note") => string,
    private readonly hasTwin: boolean,
  ) {
    this.form = this.createForm();
    this.field = this.form.getItems()[0];
  }

  private createForm(model = this.model): any {
    const path = this.pathOf("value");
    const fields = Array.from({ length: this.hasTwin ? 2 : 1 }, () => this.kind.create(`{${path}}`, path));
    const items = [...fields, new Input({ value: `{${this.pathOf("note")}}` })];
    for (const field of items) field.setModel(this.choices, "choices");
    const host = document.body.appendChild(document.createElement("div"));
    this.hosts.push(host);
    const form: any = new VBox({ items }).setModel(model);
    new Panel({ expandable: true, expanded: true, content: form }).placeAt(host);
    vek.ui.getCore().getMessageManager().registerObject(form, true);
    return form;
  }

  /** The record that the form shows. It goes on showing the former one until a service has sent the next. */
  get shown(): Target {
    const context = this.form.getItems().at(-1).getBinding("value").getContext();
    const inAddress = /\('?(\d+)'?\)$/.exec(context?.getPath())?.[1];
    const read = (member: "key" | "value") =>
      context ? context.getProperty(this.pathOf(member)) : this.model.getProperty(this.pathOf(member));
    return { key: inAddress ?? read("key"), seen: read("value"), text: this.textFields[0]?.value };
  }

  /** The choices that the field gets: a model gives a list no more unless it is asked. */
  get offered(): (typeof ITEMS)[number][] {
    return this.choices.getData().slice(0, this.choices.iSizeLimit);
  }

  get isInForm(): boolean {
    return this.field.getParent() === this.form && this.field.getVisible() && this.panel.getExpanded();
  }

  get panel(): any {
    return this.form.getParent();
  }

  /** When the browser paints next, it takes the focus from what is hidden. No walk waits for that. */
  foldAway(): void {
    this.panel.setExpanded(false);
    const focused = document.activeElement;
    if (focused instanceof HTMLElement && !focused.checkVisibility()) focused.blur();
  }

  /** Whether anything in the form is marked. */
  get hasMark(): boolean {
    return this.form.getItems().some(isMarked);
  }

  get hasWarning(): boolean {
    const parts = this.form.getItems().flatMap((field: any) => [field, field._getInput?.()]);
    return parts.some((part: any) => part?.getValueState?.() === "Warning");
  }

  get isMarked(): boolean {
    return this.parts.some((part) => part.ariaInvalid === "true");
  }

  get popups(): Element[] {
    return [...document.querySelectorAll("[data-vek-ui-popup]")].filter((node) => node.checkVisibility());
  }

  /** Whether nobody is working in the field, or in what it has opened. */
  get isAtRest(): boolean {
    return !this.popups.length && !this.hosts[0].contains(document.activeElement);
  }

  get parts(): HTMLElement[] {
    const root: HTMLElement | null = this.field.getDomRef();
    return root ? [root, ...root.querySelectorAll<HTMLElement>(PARTS)].filter((node) => node.checkVisibility()) : [];
  }

  get input(): HTMLElement | undefined {
    return this.parts.find((part) => part.matches("input, textarea"));
  }

  /** In what the field has opened. */
  get rows(): HTMLElement[] {
    const rows = this.popups.flatMap((popup) => [...popup.querySelectorAll<HTMLElement>(ROWS)]);
    return rows.filter((node) => node.checkVisibility());
  }

  /** All that a browser would fill in. */
  get textFields(): (HTMLInputElement | HTMLTextAreaElement)[] {
    const fields = this.hosts[0].querySelectorAll<HTMLInputElement>("input:not([type=hidden]), textarea");
    return [...fields].filter((node) => node.checkVisibility() && !node.readOnly && !node.disabled);
  }

  /** What users read in the form, but for what is refused beside the field. */
  look(form = this.form): string {
    const isRefused = (index: number) => index > 0 && isMarked(this.form.getItems()[index]);
    const items: any[] = form.getItems().filter((_: any, index: number) => !isRefused(index));
    return items.map((item) => read(item.getDomRef())).join(" ");
  }

  /** What a new form shows of the same record. @param model Another one for the same data, where there can be one. */
  async lookAnew(settle: () => Promise<void>, model?: any): Promise<string> {
    const form = this.createForm(model);
    const context = this.form.getBindingContext();
    if (model && context) form.bindElement(context.getPath());
    else form.setBindingContext(context);
    // Some fields show their value in another way when they are read-only.
    if (this.field.getEditable?.() === false) form.getItems()[0].setEditable(false);
    await settle();
    const seen = this.look(form);
    this.remove(form, this.hosts.pop() as HTMLElement);
    model?.destroy();
    return seen;
  }

  /** Whether the field is marked once another record is shown. */
  async isMarkedAt(path: string, settle: () => Promise<void>): Promise<boolean> {
    const form = this.createForm().bindElement(path);
    await settle();
    const [field] = form.getItems();
    const isFound = isMarked(field);
    this.remove(form, this.hosts.pop() as HTMLElement);
    return isFound;
  }

  close(): void {
    if (this.field.getParent() !== this.form) this.field.destroy();
    this.remove(this.form, this.hosts[0]);
    this.choices.destroy();
  }

  private remove(form: any, host: HTMLElement): void {
    vek.ui.getCore().getMessageManager().unregisterObject(form);
    form.destroy();
    vek.ui.getCore().getUIArea(host)?.destroy();
    host.remove();
  }
}

/** Some fields are marked as a whole, others at a part. */
function isMarked(field: any): boolean {
  const root: Element | null = field.getDomRef();
  const mark = "[aria-invalid=true]";
  return Boolean(root?.matches(mark) || root?.querySelector(mark));
}

/** Texts and states, in the order of the page. */
function read(root: Element | null): string {
  const seen: string[] = [];
  const visit = (node: Element) => {
    if (
      !node.checkVisibility() ||
      node.ariaHidden === "true" ||
      node.matches(".vekUiInvisibleText, [aria-live]:not([role=combobox]), [class*=ShadowDiv]")
    )
      return;
    if (node instanceof HTMLInputElement || node instanceof HTMLTextAreaElement) {
      seen.push(`"${node.value}"`);
      return;
    }
    for (const state of [node.ariaValueNow, node.ariaChecked === "true" && "chosen:"]) if (state) seen.push(state);
    for (const child of node.childNodes) {
      if (child instanceof Element) visit(child);
      else if (child.textContent?.trim()) seen.push(child.textContent.trim());
    }
  };
  if (root) visit(root);
  return seen.join(" ");
}
