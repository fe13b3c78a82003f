/*
 * Draws a small form with a bound field and a button, then places markup built from that form's
 * own DOM before and after it, once for each kind of control. A user's click, typing and press
 * follow. The typed amount has to reach the model and the press handler has to run exactly once.
 */
import Button from "vek/m/Button";
import FeedListItem from "vek/m/FeedListItem";
import FormattedText from "vek/m/FormattedText";
import Input from "vek/m/Input";
import List from "vek/m/List";
import type Control from "vek/ui/core/Control";
import HTML from "vek/ui/core/HTML";
import JSONModel from "vek/ui/model/json/JSONModel";
import { expect, test, vi } from "vitest";
import { userEvent } from "vitest/browser";
import { createHost, draw } from "../../show";
import writeAgainst from "../../writeAgainst";
import { enter, nodeOf } from "./fieldHelpers";

test.each<[string, (markup: string) => Control]>([
  ["FormattedText", (markup) => new FormattedText({ htmlText: markup })],
  [
    "FeedListItem",
    (markup) => new List({ items: [new FeedListItem({ text: markup, sender: "A", maxCharacters: 999 })] }),
  ],
  ["HTML", (markup) => new HTML({ content: markup, sanitizeContent: true })],
])("what others have written in a %s changes nothing in a form beside it", async (_name, create) => {
  const model = new JSONModel({ amount: "7" });
  const press = vi.fn();
  const [before, host, after] = [createHost(), createHost(), createHost()];
  const [field, button] = [new Input("amount", { value: "{/amount}" }), new Button({ text: "Pay", press })];
  for (const control of [field, button]) control.setModel(model).placeAt(host);
  draw();
  // The form is drawn by now, so its host has elements to write against. Braces are escaped
  // because a control reads "{" in a string setting as the start of a binding.
  const markup = writeAgainst(host).replaceAll("{", "\\{");
  for (const place of [before, after]) create(markup).placeAt(place);
  draw();
  await userEvent.click(nodeOf(field, "inner"));
  await enter(field, "99");
  await userEvent.click(nodeOf(button));
  // Rendering again has to find the field's own place, which the last of the three values checks.
  field.rerender();
  expect([model.getProperty("/amount"), press.mock.calls.length, host.contains(field.getDomRef())]).toEqual([
    "99",
    1,
    true,
  ]);
});
