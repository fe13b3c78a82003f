// biome-ignore-all lint/suspicious/noExplicitAny: the tests use the models as applications do.
import Element from "vek/ui/core/Element";
import Message from "vek/ui/core/message/Message";
import JSONModel from "vek/ui/model/json/JSONModel";
import Integer from "vek/ui/model/type/Integer";
import { expect, test, vi } from "vitest";
import { own } from "../../../show";

const manager = vek.ui.getCore().getMessageManager();
const all = (): Message[] => manager.getMessageModel().getData();

/** Keeps the types of the messages that it is told to show. */
const Field = (Element as any).extend("test.messages.Field", {
  metadata: { properties: { value: "string" } },
  refreshDataState(this: any, _name: string, state: any) {
    this.shown = state.getMessages().map((message: Message) => message.getType());
  },
});

test("refused input is one message, until it is mended or its record or field goes", () => {
  const model = own(new JSONModel([{ age: 5 }, { age: 5 }]));
  const field = new Field({ value: { path: "age", type: new Integer(null, { maximum: 9 }) }, models: model });
  manager.registerObject(field.setBindingContext(model.getContext("/0")), true);
  const endings = [() => field.setValue("5"), () => field.setBindingContext(model.getContext("/1"))];
  for (const end of endings) {
    field.setValue("x").setValue("10");
    expect([all().map(({ target }) => target), field.shown]).toEqual([[`${field.getId()}/value`], ["Error"]]);
    expect(field.getBinding("value").getDataState().getInvalidValue()).toBe("10");
    end();
    expect([all(), field.shown, field.getValue()]).toEqual([[], [], "5"]);
  }
  field.setValue("x");
  expect(all()[0].processor?.getMetadata().getName()).toBe("vek.ui.core.message.ControlMessageProcessor");
  field.destroy();
  expect(all()).toEqual([]);
});

test("a model's messages reach simple and composite bindings of their paths, the gravest first", () => {
  const model = own(new JSONModel({ amount: 12, unit: "EUR" }));
  const fields = ["{/amount}", { parts: ["/amount", "/unit"] }].map((value) =>
    own(new Field({ value, models: model })),
  );
  manager.addMessages([
    new Message({ type: "Warning", target: "/amount", processor: model }),
    new Message({ type: "Error", target: "/unit", processor: model }),
  ]);
  expect(fields.map((field) => field.shown)).toEqual([["Warning"], ["Error", "Warning"]]);

  fields[1].setValue("15 USD");
  expect(model.getData()).toEqual({ amount: "15", unit: "USD" });
  model.refresh(true);
  expect([all(), ...fields.map((field) => field.shown)]).toEqual([[], [], []]);
});

test("a message stays with the record that it is about, and marks no other", () => {
  const data = ["A", "B", "C"].map((name) => ({ name }));
  const model = own(new JSONModel(data));
  const rows = model.bindList("/").getContexts();
  const fields = rows.map((row) => own(new Field({ value: "{name}", models: model }).setBindingContext(row)));
  const marked = () => fields.filter(({ shown }) => shown?.length).map((field) => field.getValue());
  const message = new Message({ type: "Error", target: "/1/name", processor: model });
  const tellMore = () => manager.addMessages(new Message({ type: "Error", target: "/", processor: model }));
  manager.addMessages(message);
  data.shift();
  model.refresh();
  tellMore();
  expect([marked(), message.getTarget()]).toEqual([["B"], "/0/name"]);
  data.shift();
  model.refresh();
  tellMore();
  expect(marked()).not.toContain("C");
});

test("a list of messages tells which one changed", () => {
  const processor = own(new JSONModel());
  const messages = ["a", "b"].map((message) => new Message({ message, processor }));
  processor.fireMessageChange({ newMessages: messages });
  const list = own(manager.getMessageModel().bindList("/"));
  const heard = vi.fn();
  list.enableExtendedChangeDetection(true);
  list.attachChange(heard);
  list.getContexts();

  manager.getMessageModel().refresh();
  messages[1].setMessage("c");
  manager.getMessageModel().refresh();
  expect(heard).toHaveBeenCalledOnce();
  expect(list.getContexts().diff).toEqual([
    { index: 1, type: "delete" },
    { index: 1, type: "insert" },
  ]);
});
