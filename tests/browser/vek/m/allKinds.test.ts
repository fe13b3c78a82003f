/*
 * Puts a value that the model refuses into fields of many kinds and checks that the refusal never
 * passes unnoticed. Two equal fields share one record: one is typed into, the other shows what the
 * record really holds. Afterwards the record must be unchanged, and either the search for refused
 * fields finds the field or it looks just like its untouched twin.
 */
import VBox from "vek/m/VBox";
import findRefusedField from "vek/ui/comp/findRefusedField";
import JSONModel from "vek/ui/model/json/JSONModel";
import Raw from "vek/ui/model/odata/type/Raw";
import type PropertyBinding from "vek/ui/model/PropertyBinding";
import ValidateException from "vek/ui/model/ValidateException";
import { expect, test } from "vitest";
import { userEvent } from "vitest/browser";
import { draw, show } from "../../show";
import { ITEMS, kinds } from "../../walk/fields/kinds";

// biome-ignore lint/suspicious/noExplicitAny: the fields have little in common.
type Any = any;

/** Reads and writes as before, and takes nothing. */
function makeFussy(binding: PropertyBinding): void {
  const refuse = () => {
    throw new ValidateException("Not today");
  };
  // The new type inherits formatting and parsing from the old one and overrides validation alone,
  // so the original object stays as it was.
  binding.setType(Object.create(binding.getType() ?? new Raw(), { validateValue: { value: refuse } }), "any");
}

const typed = Object.entries(kinds).filter(([, kind]) => kind.texts && !kind.isFor && kind.type);

test.each(typed)("%s: what the record does not take is told to whoever saves, or not on show", async (_, kind) => {
  const [value] = kind.values.filter(Boolean);
  const model = new JSONModel({ value });
  const create = (): Any => kind.create("{/value}", "/value").setModel(new JSONModel(ITEMS), "choices");
  const [field, other] = [create(), create()];
  const form = show(new VBox({ items: [field, other] }).setModel(model));
  // The property bound to the value differs from kind to kind, so it is found by its path.
  // Bindings to other paths keep their types.
  for (const name of Object.keys(field.mBindingInfos)) {
    const binding = field.getBinding(name);
    if (binding.getPath() === "/value") makeFussy(binding);
  }
  // Prefers a text that stands for something other than the present value, since typing the same
  // value again would prove nothing.
  const [text] = Object.entries(kind.texts ?? {}).find(([, { holds }]) => holds && holds !== value) ?? ["Austria"];
  await userEvent.fill(field.getFocusDomRef(), text);
  await userEvent.keyboard("{Enter}");
  (document.activeElement as HTMLElement).blur();
  draw();
  const seen = (one: Any) => `${one.getFocusDomRef().value} ${one.getDomRef().textContent}`;
  const isTold = (await findRefusedField(form)) === field;
  expect([model.getProperty("/value"), isTold || seen(field) === seen(other)]).toEqual([value, true]);
});
