import Button from "vek/m/Button";
import MessageToast from "vek/m/MessageToast";
import SmartField from "vek/ui/comp/smartfield/SmartField";
import Message from "vek/ui/core/message/Message";
import View from "vek/ui/core/mvc/View";
import ApplicationController from "vek/ui/generic/app/ApplicationController";
import ActionUtil from "vek/ui/generic/app/util/ActionUtil";
import MessageUtil from "vek/ui/generic/app/util/MessageUtil";
import { expect, test, vi } from "vitest";
import { page, userEvent } from "vitest/browser";
import { own, show } from "../../../show";
import type { Any } from "../model/odata/v4/company";
import { closeDialogs, dialogText, startApplication } from "./application";

async function startAction(number: number) {
  const started = startApplication();
  const context = await started.order(number);
  const view = show(new View().setModel(started.model));
  const action = new ActionUtil().setController({ getView: () => view }).setContexts([context]);
  return { ...started, context, view, action: own(action.setApplicationController(started.application)) };
}

const press = (name: string) => page.getByRole("button", { name, exact: true }).last().click();

test("a critical action runs only when the user agrees", async () => {
  const { action, context } = await startAction(20391);
  await expect(action.call("/Shred")).rejects.toThrow("Unknown Function Import Shred");
  const declined = action.call("/Approve");
  await press("Cancel");
  expect([await declined, action.getExecutedSuccessfully()]).toEqual([null, undefined]);
  const agreed = action.call("/Approve");
  await press("OK");
  await agreed;
  expect([context.getProperty("Status"), action.getExecutedSuccessfully()]).toEqual(["Approved", true]);
});

test("a double click calls an action once, however soon the service answers", async () => {
  const { application, batches, context } = await startAction(20391);
  const approve = vi.fn(() => void application.invokeActions("/Approve", [context]));
  const button = show(new Button({ text: "Approve", press: approve }));
  await userEvent.dblClick(button.getDomRef() as Element, { delay: 90 });
  await expect.poll(() => context.getProperty("Status")).toBe("Approved");
  expect([approve.mock.calls.length, (await batches()).length]).toEqual([1, 2]);
});

test("an action that was decided by what somebody else has changed since is refused, and can be decided anew", async () => {
  const { action, context, model, service } = await startAction(20391);
  const change = (Title: string) => service.call("edit", context.getPath().slice(1), { Title });
  const read = () => new Promise((success, error) => model.read(context.getPath(), { success, error }));
  await change("Gold coils");
  const refused = expect(action.call("/Approve")).rejects.toMatchObject([{ error: { response: { statusCode: 412 } } }]);
  await expect.poll(dialogText).toContain("PO-20391");
  // What comes while the user is asked is not what he was asked about.
  await read();
  await press("OK");
  await refused;
  await closeDialogs();
  expect([context.getProperty("Status"), context.getProperty("Title")]).toEqual(["Open", "Gold coils"]);

  await change("Silver coils");
  const late = expect(action.call("/Approve")).rejects.toBeTruthy();
  await press("OK");
  await late;
  await closeDialogs();
  await expect.poll(() => context.getProperty("Title")).toBe("Silver coils");
  const seen = action.call("/Approve");
  await press("OK");
  await seen;
  expect(context.getProperty("Status")).toBe("Approved");
});

test("an action goes for what its user saw when it asked for its parameters, not for what has been read beneath its dialog", async () => {
  const { action, context, model, service } = await startAction(20391);
  const outcome = action.call("/Postpone");
  await page.getByRole("textbox", { name: "Reason" }).fill("Strike");
  await page.getByLabelText("New delivery date").fill("Mar 4, 2091");
  await service.call("edit", context.getPath().slice(1), { Title: "Gold coils" });
  await new Promise((success, error) => model.read(context.getPath(), { success, error }));
  const refused = expect(outcome).rejects.toMatchObject({ response: { statusCode: 412 } });
  await press("Postpone");
  await refused;
  expect(context.getObject()).toMatchObject({ Title: "Gold coils" });
});

test("an action whose parameters an app has edited goes for what its user saw before", async () => {
  const { application, context, model, service } = await startAction(20391);
  await service.call("edit", context.getPath().slice(1), { Title: "Gold coils" });
  const keys = { OrderID: "PO-20391", IsActiveEntity: true };
  const opened = application.getNewActionContext("/Postpone", context, { urlParameters: keys });
  const parameters = await opened.context;
  const entered = { ...keys, Reason: "Strike", DeliveryDate: new Date("2091-03-04Z") };
  for (const [name, value] of Object.entries(entered)) model.setProperty(name, value, parameters);
  // Until then, the model has had time to send what it should keep.
  await new Promise((resolve) => setTimeout(resolve, 100));
  application.submitActionContext(parameters, "Postpone");
  await expect(opened.result).rejects.toMatchObject({ response: { statusCode: 412 } });
});

test("an action asks for its parameters, and no other submit takes it along meanwhile", async () => {
  const { action, application, context, model, batches, toasts } = await startAction(20391);
  const outcome = action.call("/Postpone", "Postpone {order}");
  await press("Postpone {order}");
  await expect.element(page.getByText('Enter a value for "Reason".')).toBeVisible();
  await press("Close");
  await page.getByLabelText("New delivery date").fill("Mar 4, 2091");
  await userEvent.tab();
  await application.triggerSubmitChanges({ batchGroupId: "Changes", forceSubmit: true });
  await model.submitChanges().completed;
  // Another view of the app starts late, and sets the model up anew.
  own(new ApplicationController(model));
  await page.getByRole("textbox", { name: "Reason" }).fill("Strike & storm");
  await userEvent.tab();
  await application.triggerSubmitChanges();
  expect(await batches()).toHaveLength(1);

  await press("Postpone {order}");
  await outcome;
  expect(context.getObject()).toMatchObject({
    Note: "Postponed: Strike & storm",
    DeliveryDate: new Date("2091-03-04Z"),
  });
  expect((await batches(/^POST \w+|\$select.*/)).at(-1)).toEqual([
    ["POST Postpone"],
    "$select=Items,Note&$expand=Items",
  ]);
  expect(toasts).toEqual(["Order PO-20391 was postponed"]);
});

test("an action that asks for parameters is not carried out without an entry that its order's field has refused", async () => {
  const { action, application, context, model, batches } = await startAction(20391);
  const field = show(new SmartField({ value: "{DeliveryDate}" }).setModel(model).setBindingContext(context));
  await userEvent.fill(field.getFocusDomRef() as Element, "never");
  const held = 'PO-20391: Delivery date "never"';
  await expect(action.call("/Postpone")).rejects.toMatchObject([{ error: { message: expect.stringContaining(held) } }]);
  await closeDialogs();
  const opened = application.getNewActionContext("/Postpone", context, { urlParameters: {} });
  application.submitActionContext(await opened.context, "Postpone");
  await expect(opened.result).rejects.toMatchObject({ message: expect.stringContaining(held) });
  expect([await batches(), model.hasPendingChanges()]).toEqual([[["GET Orders"]], false]);
});

test("an action takes 0 for a number that it must have", async () => {
  const { action, model, service } = await startAction(20391);
  const { parameter } = model.getMetaModel().getODataFunctionImport("Postpone");
  parameter.push({ name: "Days", type: "Edm.Int32", mode: "In", nullable: "false" });
  const outcome = action.call("/Postpone");
  await page.getByRole("textbox", { name: "Reason" }).fill("Strike");
  await page.getByLabelText("New delivery date").fill("Mar 4, 2091");
  await page.getByLabelText("Days").fill("0");
  await press("Postpone");
  await outcome;
  expect(JSON.stringify(await service.requests())).toContain("Days=0");
});

test("an action on several orders asks once, and applies to all", async () => {
  const { action, context, order, batches } = await startAction(20391);
  const other = await order(20417);
  const outcome = action.setContexts([context, other]).call("/Postpone");
  await page.getByRole("textbox", { name: "Reason" }).fill("Strike");
  await page.getByLabelText("New delivery date").fill("Mar 4, 2091");
  await press("Postpone");
  await outcome;
  expect([context, other].map((one) => one.getProperty("Note"))).toEqual(["Postponed: Strike", "Postponed: Strike"]);
  expect((await batches()).at(-1)).toEqual([["POST Postpone"], ["POST Postpone"], "GET Orders", "GET Orders"]);
});

test("an action waits until the name that was typed for a parameter is understood", async () => {
  const { action, context, model, service } = await startAction(20391);
  const { parameter } = model.getMetaModel().getODataFunctionImport("Postpone");
  const valueListProperty = (name: string) => ({ ValueListProperty: { String: name } });
  parameter.find(({ name }: { name: string }) => name === "Reason")["com.vek.vocabularies.Common.v1.ValueList"] = {
    CollectionPath: { String: "Suppliers" },
    Parameters: [
      { LocalDataProperty: { PropertyPath: "Reason" }, ...valueListProperty("SupplierID") },
      valueListProperty("Name"),
    ],
  };
  const outcome = action.call("/Postpone");
  await page.getByLabelText("New delivery date").fill("Mar 4, 2091");
  const [{ SupplierID, Name }] = (await service.call("stored", "Suppliers")) as Record<string, string>[];
  const reason = page.getByLabelText("Reason");
  await service.hold("GET Suppliers");
  for (const text of ["Nobody", Name]) {
    await reason.fill(text);
    await press("Postpone");
    await service.release();
    if (text === "Nobody")
      await expect.element(page.getByRole("tooltip")).toHaveTextContent("Choose a value from the list");
  }
  await outcome;
  expect(context.getProperty("Note")).toBe(`Postponed: ${SupplierID}`);
});

test.each(["Escape", "the view's end"])("an action left by %s never goes out", async (way) => {
  const { action, model, view, batches } = await startAction(20391);
  const outcome = action.call("/Postpone");
  await page.getByRole("textbox", { name: "Reason" }).fill("No matter");
  await userEvent.keyboard("{Enter}");
  if (way === "Escape") await userEvent.keyboard("{Escape}");
  else view.destroy();
  expect([await outcome, model.hasPendingChanges()]).toEqual([undefined, false]);
  await model.submitChanges().completed;
  expect(await batches()).toHaveLength(1);
});

test("messages are shown once, under the gravest title, and only those that were shown are removed", async () => {
  const { view } = await startAction(20391);
  const manager = vek.ui.getCore().getMessageManager();
  const tell = (type: string, message: string) => {
    manager.addMessages(new Message({ type, message, persistent: true }));
    MessageUtil.handleTransientMessages({ owner: view });
  };
  const left = () => manager.aMessages.map(({ message }) => message);
  const toast = vi.spyOn(MessageToast, "show").mockImplementation(() => {});
  manager.addMessages(new Message({ type: "Error", message: "About a field" }));
  tell("Success", "Saved");
  tell("Warning", "Low stock");
  tell("Success", "Booked");
  await expect.poll(dialogText).toMatch(/^Warning.*Low stock.*Booked/);
  expect(dialogText()).not.toMatch(/Saved|About a field/);
  toast.mock.calls[0][1]?.onClose?.();
  expect(left()).toEqual(["About a field", "Low stock", "Booked"]);

  vek.ui.getCore().byId("Close")?.fireEvent("press");
  tell("Error", "Meanwhile");
  await expect.poll(dialogText).toMatch(/^Error.*Meanwhile/);
  await userEvent.keyboard("{Escape}");
  await expect.poll(left).toEqual(["About a field"]);
});

test.each([
  [new Error(""), "An unknown error occurred."],
  [
    {
      response: {
        message: "failed",
        headers: { "Content-Type": "application/json;charset=utf-8" },
        responseText: '{"error":{"message":{"value":"X"}}}',
      },
    },
    "X",
  ],
  [
    { response: { message: "failed", headers: { "content-type": "application/json" }, responseText: "<html>" } },
    "failed",
  ],
  [{ message: "outer", response: { message: "failed", headers: { "Content-Type": "text/plain" } } }, "outer"],
  [
    { response: { statusCode: 200, headers: { "Content-Type": "text/html" }, responseText: "<html>Log on" } },
    "Your session has ended. Try again, or sign in again.",
  ],
  [
    { response: { message: "failed", statusCode: 401, headers: {} } },
    "Your session has ended. Try again, or sign in again.",
  ],
])("the text of the error %j", (error, text) => {
  expect(MessageUtil.parseErrorResponse(error).messageText).toBe(text);
});

test.each<[string, (service: Any, order: string, item: (at: number) => string) => unknown, boolean]>([
  ["only the service has worked out a total", () => {}, true],
  ["a colleague has renamed the order", (service, order) => service.call("edit", order, { Title: "Theirs" }), false],
  [
    "a colleague has changed another item",
    (service, _, item) => service.call("edit", item(20), { Price: "9.00" }),
    false,
  ],
])("after a change of its item an order can be approved if %s", async (_, act, isDone) => {
  const { action, context, model, service, read, application } = await startAction(20391);
  const order = context.getPath().slice(1);
  const items: Any = await read(`${context.getPath()}/Items`);
  const keys = items.results.map((item: Any) => model.getKey(item));
  model.setProperty(`/${keys[0]}/Quantity`, 7);
  await service.call("rig", "MERGE Items", { status: 204 });
  await application.triggerSubmitChanges();
  await service.call("edit", keys[0], { Quantity: 7, Amount: "77.00" });
  await service.call("edit", order, { Total: "1234.00" });
  await act(service, order, (at) => keys.find((key: string) => key.includes(`Position=${at}`)));
  const outcome = action.call("/Approve");
  const end = isDone ? outcome : expect(outcome).rejects.toMatchObject([{ error: { response: { statusCode: 412 } } }]);
  await press("OK");
  await end;
  await closeDialogs();
  expect((await service.call("edit", order)).Status).toBe(isDone ? "Approved" : "Open");
});
