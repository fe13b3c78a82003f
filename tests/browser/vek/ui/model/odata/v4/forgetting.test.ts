import Sorter from "vek/ui/model/Sorter";
import { expect, test } from "vitest";
import { cdp } from "vitest/browser";
import { type Any, connect, employees, Row, textsOf, until } from "./company";

const collectGarbage = () => (cdp() as Any).send("HeapProfiler.collectGarbage");

test.each([
  ["with the record", {}],
  ["by themselves", { sorter: new Sorter("Name") }],
])(
  "a record that was opened and changed is kept no longer than somebody shows it, if its rows came %s",
  async (_, more) => {
    const { create, model, service } = connect({ updateGroupId: "edit" });
    const template = new Row({ text: "{Name}" });
    const form = create({ text: "{Name}", rows: { path: "Members", template, templateShareable: false, ...more } });
    const open = async (id: string, names: string[]) => {
      form.bindObject({ path: `/TEAMS('${id}')`, parameters: { $expand: "Members" } });
      await until(() => expect([form.getText(), textsOf(form)]).toEqual([`Team ${id}`, names]));
    };
    await open("T2", ["Dee", "Eve", "O'Neil"]);
    await open("T1", ["Ada", "Ben", "Cy"]);
    const former = [form, form.getRows()[0]].map((shower) => new WeakRef(shower.getBindingContext()));
    form.setText("Blue");
    form.getRows()[0].setText("Al");
    await model.submitBatch("edit");
    expect((await service.call("edit", "EMPLOYEES('1')")).Name).toBe("Al");

    await open("T2", ["Dee", "Eve", "O'Neil"]);
    // The framework remembers the field that was changed last.
    form.getRows()[0].setText("Di");
    await until(async () => {
      await collectGarbage();
      expect(former.map((context) => context.deref()?.getPath())).toEqual([undefined, undefined]);
    });
  },
);

test("a list that is read again and again keeps only what it has read last", async () => {
  const { create, service } = connect();
  const list = create(employees());
  const shows = (name: string) => until(() => expect(textsOf(list)[0]).toBe(name));
  await shows("Ada");
  const former = new WeakRef(list.getBinding("rows").oCache);
  for (const Name of ["Al", "Amy", "Ann"]) {
    await service.call("edit", "EMPLOYEES('1')", { Name });
    list.getBinding("rows").refresh();
    await shows(Name);
  }
  await until(async () => {
    await collectGarbage();
    expect(former.deref()?.toString()).toBeUndefined();
  });
});
