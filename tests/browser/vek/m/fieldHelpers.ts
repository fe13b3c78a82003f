import ComboBox from "vek/m/ComboBox";
import type InputBase from "vek/m/InputBase";
import MultiComboBox from "vek/m/MultiComboBox";
import VBox from "vek/m/VBox";
import type { VekEvent } from "vek/ui/base/Event";
import type EventProvider from "vek/ui/base/EventProvider";
import type Control from "vek/ui/core/Control";
import Item from "vek/ui/core/Item";
import Device from "vek/ui/Device";
import JSONModel from "vek/ui/model/json/JSONModel";
import { onTestFinished } from "vitest";
import { cdp, userEvent } from "vitest/browser";
import { show } from "../../show";
import withClipboard from "../../withClipboard";

/** Notes each of the events as its name and the value of one parameter; an item stands as its text. */
export function record(source: EventProvider, parameters: Record<string, string>): string[] {
  const notes: string[] = [];
  for (const [name, parameter] of Object.entries(parameters)) {
    source.attachEvent(name, (event: VekEvent) => {
      const value = event.getParameter(parameter);
      notes.push(`${name} ${value instanceof Item ? value.getText() : value}`);
    });
  }
  return notes;
}

/** Each item's key is its text in lower case; a text that ends in "!" makes a disabled item. */
export const itemsOf = (...texts: string[]): Item[] =>
  texts.map((text) => new Item({ text, key: text.toLowerCase(), enabled: !text.endsWith("!") }));

export function actAsPhone(): void {
  const { phone } = Device.system;
  Device.system.phone = true;
  onTestFinished(() => {
    Device.system.phone = phone;
  });
}

export const nodeOf = (element?: { getDomRef(suffix?: string): HTMLElement | null } | null, suffix?: string) =>
  element?.getDomRef(suffix) as HTMLElement;

export const textOf = (field: InputBase) => field._getInput()?.value;

/** Replaces the field's text and presses Enter. */
export async function enter(field: InputBase, text: string): Promise<void> {
  await userEvent.fill(nodeOf(field, "inner"), text);
  await userEvent.keyboard("{Enter}");
}

/** Notes each change of a picker as its value and whether that is valid. */
export function changesOf(picker: EventProvider): string[] {
  const notes: string[] = [];
  picker.attachEvent("change", (event: VekEvent) => {
    notes.push(`${event.getParameter("value")} ${event.getParameter("valid")}`);
  });
  return notes;
}

/** Copies the text in a plain editor, say, and pastes it over that of the field. */
export async function paste(text: string, field = document.activeElement as HTMLElement): Promise<void> {
  const source = document.createElement("textarea");
  source.value = text;
  await pasteFrom(source, () => source.select(), field);
}

/** Copies what a mail or a table program shows. */
export async function pasteMarkup(markup: string, field = document.activeElement as HTMLElement): Promise<void> {
  const source = document.createElement("div");
  source.innerHTML = markup;
  await pasteFrom(source, () => getSelection()?.selectAllChildren(source), field);
}

async function pasteFrom(source: HTMLElement, select: () => void, field: HTMLElement): Promise<void> {
  document.body.append(source);
  select();
  await withClipboard(async () => {
    await userEvent.copy();
    field.focus();
    (field as HTMLInputElement).select();
    source.remove();
    await userEvent.paste();
  });
}

// biome-ignore lint/suspicious/noExplicitAny: the fields have little in common.
export type Field = any;

/** The field in a form that shows the first of the records. */
export function showFirst(field: Control, ...values: unknown[]) {
  const model = new JSONModel(values.map((x, id) => ({ id, x })));
  const form = show(new VBox({ items: [field] }).bindElement("/0").setModel(model));
  const stored = () => model.getData().map(({ x }: { x: unknown }) => x);
  return { model, form, stored };
}

interface Browser {
  send(command: string, parameters: object): Promise<void>;
}

/** As Android's keyboards write each word, and input methods those of Japanese. It is whole once the user goes on. */
export async function compose(...states: string[]): Promise<void> {
  const browser = cdp() as unknown as Browser;
  for (const text of states) {
    const end = text.length;
    const key = { key: "Process", windowsVirtualKeyCode: 229 };
    for (const type of ["rawKeyDown", "keyUp"]) await browser.send("Input.dispatchKeyEvent", { type, ...key });
    await browser.send("Input.imeSetComposition", { text, selectionStart: end, selectionEnd: end });
  }
}

/** The Enter that takes a composed word. */
export const takeWord = (text: string) => (cdp() as unknown as Browser).send("Input.insertText", { text });

export const click = (node: Element | null | undefined) => userEvent.click(node as Element);

/** As a browser does it: in one field after the other, without the focus. */
export function fillIn(field: Field, text: string): void {
  const input: HTMLInputElement = field.getFocusDomRef();
  input.value = text;
  for (const type of ["input", "change"]) input.dispatchEvent(new Event(type, { bubbles: true }));
}

export const COUNTRIES = [
  { key: "at", text: "Austria" },
  { key: "at2", text: "Austria" },
  { key: "be", text: "Belgium" },
];

export const countryBox = () => {
  const items = { path: "/countries", template: new Item({ key: "{key}", text: "{text}" }), templateShareable: false };
  return new ComboBox({ selectedKey: "{x}", items });
};

export const tagBox = () => {
  const items = { path: "/countries", template: new Item({ key: "{key}", text: "{text}" }), templateShareable: false };
  return new MultiComboBox({ selectedKeys: "{x}", items });
};
