// Fields of apps, which keep what is entered in a setting of their own.
import HBox from "vek/m/HBox";
import Input from "vek/m/Input";
import Control from "vek/ui/core/Control";
import type Context from "vek/ui/model/Context";
import JSONModel from "vek/ui/model/json/JSONModel";
import { expect, test } from "vitest";
import { userEvent } from "vitest/browser";
import { draw, show } from "../../show";

const Minutes = Input.extend("test.own.Minutes", {
  metadata: { properties: { minutes: "int" } },
  renderer: {},
  init() {
    Input.prototype.init.call(this);
    this.attachChange(() => this.setMinutes(Number(this.getValue())));
  },
  setMinutes(minutes: number) {
    return this.setProperty("minutes", minutes).setValue(String(minutes));
  },
});

/** Draws an `Input` of its own. */
const Duration = Control.extend("test.own.Duration", {
  metadata: {
    properties: { minutes: "int" },
    aggregations: { _input: { type: "vek.m.Input", multiple: false, visibility: "hidden" } },
  },
  init() {
    const change = () => this.setMinutes(Number(this.getInput().getValue()));
    this.setAggregation("_input", new Input({ change }));
  },
  getInput() {
    return this.getAggregation("_input") as Input;
  },
  setMinutes(minutes: number) {
    this.getInput().setValue(String(minutes));
    return this.setProperty("minutes", minutes);
  },
  renderer(output, own) {
    output.open("div", { root: own });
    output.renderControl(own.getAggregation("_input") as Input);
    output.close("div");
  },
});

test.each([
  ["extends an Input", Minutes],
  ["draws one", Duration],
])("a field that %s: half-typed text reaches its record before the next one comes", async (_, Field) => {
  const model = new JSONModel([{ minutes: 1 }, { minutes: 2 }]);
  const field = new Field({ minutes: "{minutes}" } as object);
  const search = new Input();
  const form = show(new HBox({ items: [field, search], models: model } as object));
  form.setBindingContext(model.getContext("/0") as Context);
  draw();
  const typeInto = (one: Control) => userEvent.fill(one.getDomRef()?.querySelector("input") as HTMLElement, "90");
  await typeInto(field);
  form.setBindingContext(model.getContext("/1") as Context);
  expect([model.getData(), field.getMinutes()]).toEqual([[{ minutes: 90 }, { minutes: 2 }], 2]);
  // What is about no record goes on.
  await typeInto(search);
  form.setBindingContext(model.getContext("/0") as Context);
  expect(search.getDomRef()?.contains(document.activeElement)).toBe(true);
});
