import type InputBase from "vek/m/InputBase";
import type { VekEvent } from "vek/ui/base/Event";
import type EventProvider from "vek/ui/base/EventProvider";
import Item from "vek/ui/core/Item";
import Device from "vek/ui/Device";
import { onTestFinished } from "vitest";
import { userEvent } from "vitest/browser";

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

/** Copies the text in a table program, say, and pastes it over that of the field. */
export async function paste(text: string, field = document.activeElement as HTMLElement): Promise<void> {
  const source = document.body.appendChild(document.createElement("textarea"));
  source.value = text;
  source.select();
  await userEvent.copy();
  field.focus();
  (field as HTMLInputElement).select();
  source.remove();
  await userEvent.paste();
}
