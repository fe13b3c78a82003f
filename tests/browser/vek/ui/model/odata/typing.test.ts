import Input from "vek/m/Input";
import VBox from "vek/m/VBox";
import { expect, test } from "vitest";
import { userEvent } from "vitest/browser";
import { show } from "../../../../show";
import { connect as connectV2 } from "./v2/shop";
import { type Any, connect as connectV4, until } from "./v4/company";

/** Each with two entities that have a name, and what is sent for a new name of the first. */
const SERVICES = {
  V2: {
    connect: (): Any => connectV2({ defaultBindingMode: "TwoWay" }),
    paths: ["/Products(1)", "/Products(2)"],
    names: ["P1", "P2"],
  },
  V4: { connect: (): Any => connectV4(), paths: ["/EMPLOYEES('1')", "/EMPLOYEES('2')"], names: ["Ada", "Ben"] },
};

test.each(Object.entries(SERVICES))(
  "what is typed into a form stays through a refresh, and goes to its entity of %s when the form moves on",
  async (_, { connect, paths, names }) => {
    const { model, service, submit } = connect();
    const input: Any = new Input({ value: "{Name}" });
    const form: Any = show(new VBox({ items: [input] })).setModel(model);
    const changed: string[] = [];
    input.attachChange(() => changed.push(input.getBindingContext().getPath()));
    form.bindElement(paths[0]);
    await until(() => expect(input.getValue()).toBe(names[0]));
    await userEvent.click(input.getFocusDomRef());
    await userEvent.keyboard("{End}!");

    await service.call("edit", paths[0].slice(1), { Name: "Theirs" });
    const isRead = new Promise((resolve) => form.getObjectBinding().attachEventOnce("dataReceived", resolve));
    form.getObjectBinding().refresh();
    await isRead;
    await new Promise((resolve) => setTimeout(resolve, 50));
    await userEvent.keyboard("?");
    expect([input.getValue(), document.activeElement]).toEqual([`${names[0]}!?`, input.getFocusDomRef()]);

    form.bindElement(paths[1]);
    await until(() => expect(input.getValue()).toBe(names[1]));
    await userEvent.keyboard("x");
    await submit?.();
    form.bindElement(paths[0]);
    await until(() => expect(input.getValue()).toBe(`${names[0]}!?`));
    expect(changed).toEqual([paths[0]]);
  },
);
