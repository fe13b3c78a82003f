import Input from "vek/m/Input";
import MessageToast from "vek/m/MessageToast";
import NavContainer from "vek/m/NavContainer";
import Page from "vek/m/Page";
import SmartField from "vek/ui/comp/smartfield/SmartField";
import Documents from "vek/ui/generic/app/transaction/Documents";
import { expect, test, vi } from "vitest";
import { userEvent } from "vitest/browser";
import { show } from "../../../show";
import { closeDialogs, dialogText, startApplication } from "./application";

/** As a service writes it that doesn't say whether the message is about the request or about the data. */
const refusal = (text: string) => ({
  status: 400,
  headers: { "Content-Type": "application/json" },
  body: JSON.stringify({ error: { message: { value: text } } }),
});

const linesOf = () => [...document.querySelectorAll(".vekMDialog .vekMText")].map((node) => node.textContent);

test.each([false, true])(
  "an entry that is refused is told with its order, and holds up no other; single change sets: %s",
  async (isSingle) => {
    const { model, service, application, transaction, drafts, toasts, batches, draft, order } = startApplication();
    transaction.setBatchStrategy(isSingle);
    const context = await draft(20391);
    await service.call("rig", "MERGE Orders", refusal("Too long"));
    model.setProperty("Note", "Gate 4", context);
    await expect(application.executeSideEffects(context, [])).rejects.toMatchObject({ message: "Too long" });
    await expect.poll(linesOf).toEqual(["PO-20391: Too long"]);
    await closeDialogs();

    const { context: other } = await transaction.editEntity(await order(20417), true);
    model.setProperty("Title", "Drives", other);
    await drafts.activateDraftEntity(other as typeof context);
    await application.invokeActions("/Approve", [await order(20417)]);
    await transaction.deleteEntity(await order(20470));
    expect(toasts.slice(-2)).toEqual(["Order PO-20417 was approved", "Deleted"]);
    expect([dialogText(), model.hasPendingChanges()]).toEqual(["", true]);

    await service.call("rig", "MERGE Orders", refusal("Too long"));
    await expect(drafts.activateDraftEntity(context)).rejects.toMatchObject({ message: "Too long" });
    expect(context.getProperty("Note")).toBe("Gate 4");
    await closeDialogs();
    const { context: active } = await drafts.activateDraftEntity(context);
    expect((await batches()).at(-1)).toEqual([["MERGE Orders", "POST ActivateOrder"]]);
    expect([active?.getProperty("Note"), model.hasPendingChanges()]).toEqual(["Gate 4", false]);
  },
);

test.each([true, false])(
  "an item's entries go with its order, and are dropped with its draft; its key tells the order: %s",
  async (tells) => {
    if (!tells) vi.spyOn(Documents.prototype as unknown as { parentsOf(): [] }, "parentsOf").mockReturnValue([]);
    const { model, service, transaction, drafts, batches, draft, read } = startApplication();
    const [first, second] = [await draft(20391), await draft(20417)];
    await read(`${first.getPath()}/Items`);
    await read(`${second.getPath()}/Items`);
    const item = (id: number) => `/Items(OrderID='PO-${id}',Position=10,IsActiveEntity=false)`;
    model.setProperty(`${item(20391)}/Quantity`, 5);
    model.setProperty(`${item(20417)}/Quantity`, 7);
    await drafts.activateDraftEntity(first);
    expect((await batches()).at(-1)).toEqual([["MERGE Items", "POST ActivateOrder"]]);
    await service.call("rig", "MERGE Items", refusal("Too many"));
    await transaction.deleteEntity(second);
    expect([model.hasPendingChanges(), (await batches()).at(-1)]).toEqual([false, [["DELETE Orders"]]]);
  },
);

test("after an action on several orders each refusal is told with its order", async () => {
  const { service, application, transaction, order } = startApplication();
  const contexts = [await order(20391), await order(20417), await order(20452), await order(20470)];
  await service.call("rig", "POST Approve?OrderID='PO-20417'", refusal("Over budget"));
  await application.invokeActions("/Approve", contexts);
  await expect
    .poll(linesOf)
    .toEqual([
      "Order PO-20452 is approved already",
      "Mara Okafor has changes of PO-20470 that are not saved",
      "PO-20417: Over budget",
      "Order PO-20391 was approved",
    ]);
  await closeDialogs();

  const outcomes = await transaction.deleteEntities([await order(20488), await order(20417)]);
  expect(outcomes).toMatchObject([{ message: "Order PO-20488 is approved and can't be deleted" }, {}, {}]);
  await expect.poll(linesOf).toEqual(["Order PO-20488 is approved and can't be deleted"]);
  expect(await service.call("stored", "Orders")).toHaveLength(5);
});

test("what waits behind a refused entry is carried out, unless it is for the same order", async () => {
  const { model, service, application, drafts, draft, order } = startApplication();
  const [context, other] = [await draft(20391), await order(20417)];
  await service.call("rig", "MERGE Orders", refusal("Too long"));
  await service.hold("$batch");
  model.setProperty("Note", "Gate 4", context);
  const save = application.executeSideEffects(context, []);
  await new Promise((resolve) => model.attachEventOnce("batchRequestSent", resolve));
  const outcomes = Promise.allSettled([
    save,
    drafts.activateDraftEntity(context),
    application.invokeActions("/Approve", [other]),
  ]);
  await service.release();
  expect(await outcomes).toMatchObject([
    { reason: { message: "Too long" } },
    { reason: { message: "Queue cancellation" } },
    { status: "fulfilled" },
  ]);
  expect(other.getProperty("Status")).toBe("Approved");
  await expect.poll(() => linesOf().sort()).toEqual(["Order PO-20417 was approved", "PO-20391: Too long"]);
});

test("a warning that comes with a success is told, unless a field on show has it", async () => {
  const { model, service, application, order } = startApplication();
  const context = await order(20391);
  const warn = (target: string) => {
    const message = { severity: "warning", message: "Over budget", target };
    const headers = { "Content-Type": "application/json", "vek-message": JSON.stringify(message) };
    const body = JSON.stringify({ d: { __metadata: { uri: context.getPath().slice(1) } } });
    return service.call("rig", "POST Approve", { status: 200, headers, body });
  };
  await warn("");
  await application.invokeActions("/Approve", [context]);
  await expect.poll(linesOf).toEqual(["PO-20391: Over budget"]);
  await closeDialogs();

  show(new Input({ value: "{Total}" }).setModel(model).setBindingContext(context));
  await warn("Total");
  await application.invokeActions("/Approve", [context]);
  expect(dialogText()).toBe("");
});

test.each([
  ["those that no field on show has", "Not complete", ["Not complete", "Wrong Total"]],
  ["all others, if it is one of them", "Wrong Total", ["Wrong Total", "Wrong Note"]],
])("beside a refusal's main reason, the values' own are told: %s", async (_, value, expected) => {
  const { model, service, drafts, draft } = startApplication();
  const context = await draft(20391);
  const errordetails = ["Note", "Total"].map((target) => ({ message: `Wrong ${target}`, severity: "error", target }));
  const body = JSON.stringify({ error: { message: { value }, innererror: { errordetails } } });
  await service.call("rig", "POST ActivateOrder", { ...refusal(""), body });
  const note = show(new Input({ value: "{Note}" }).setModel(model).setBindingContext(context));
  await expect(drafts.activateDraftEntity(context)).rejects.toBeTruthy();
  await expect.poll(linesOf).toEqual(expected.map((reason) => `PO-20391: ${reason}`));
  expect(note.getValueStateText()).toBe("Wrong Note");
});

test("a success is told while the toast of the one before is open", async () => {
  const { application, draft, order, toasts } = startApplication();
  vi.spyOn(MessageToast, "show").mockImplementation((text) => void toasts.push(text));
  await application.invokeActions("/Approve", [await order(20391)]);
  await draft(20417);
  expect(toasts).toEqual(["Order PO-20391 was approved", "Draft for document was created"]);
});

test("an order isn't saved, nor anything done with it, while a field on any page holds an entry for it", async () => {
  const { model, service, application, transaction, drafts, draft, order, read } = startApplication();
  const context = await draft(20391);
  await read(`${context.getPath()}/Items`);
  const item = "/Items(OrderID='PO-20391',Position=10,IsActiveEntity=false)";
  const quantity = new Input({ value: { path: "Quantity", type: "vek.ui.model.odata.type.Int32" } });
  const title = new Input({ value: "{Title}" });
  const pages = show(new NavContainer({ pages: [new Page({ content: quantity }), new Page({ content: title })] }));
  pages.setModel(model);
  quantity.bindElement(item);
  title.bindElement(context.getPath());
  await userEvent.fill(quantity.getFocusDomRef() as Element, "many");
  await userEvent.tab();
  pages.to(pages.getPages()[1], "show");

  await expect(drafts.activateDraftEntity(context)).rejects.toMatchObject({ message: expect.stringContaining("many") });
  await expect.poll(linesOf).toEqual(['Check what you have entered: PO-20391, 10: Quantity "many"']);
  await closeDialogs();
  await expect(application.invokeActions("/Approve", [await order(20417), context])).rejects.toMatchObject([{}, {}]);
  await expect.poll(linesOf).toEqual(['Check what you have entered: PO-20391, 10: Quantity "many"']);
  await closeDialogs();
  await transaction.invokeAction("/Approve", await order(20417), {});
  expect(await service.call("stored", "Orders")).toHaveLength(7);

  pages.back();
  await userEvent.fill(quantity.getFocusDomRef() as Element, "5");
  await drafts.activateDraftEntity(context);
  expect(((await service.call("stored", "Items")) as { Quantity: number }[]).map((one) => one.Quantity)).toContain(5);
});

test("a draft isn't saved without what its fields need, also if nobody has touched them", async () => {
  const { model, drafts, draft } = startApplication();
  const context = await draft(20391);
  const note = show(new SmartField({ value: "{Note}", mandatory: true }).setModel(model).setBindingContext(context));
  await expect(drafts.activateDraftEntity(context)).rejects.toMatchObject({ message: expect.stringContaining("Note") });
  expect(note.getValueState()).toBe("Error");
  await closeDialogs();
  await userEvent.fill(note.getFocusDomRef() as Element, "By noon");
  await drafts.activateDraftEntity(context);
});
