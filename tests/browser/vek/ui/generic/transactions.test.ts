import Button from "vek/m/Button";
import Input from "vek/m/Input";
import VBox from "vek/m/VBox";
import SmartField from "vek/ui/comp/smartfield/SmartField";
import BusyIndicator from "vek/ui/core/BusyIndicator";
import View from "vek/ui/core/mvc/View";
import ApplicationController from "vek/ui/generic/app/ApplicationController";
import type { ChangedBinding } from "vek/ui/generic/app/transaction/records";
import sideEffects from "vek/ui/generic/app/transaction/sideEffects";
import type Context from "vek/ui/model/Context";
import ODataModel from "vek/ui/model/odata/v2/ODataModel";
import sentChanges from "vek/ui/model/sentChanges";
import type { Values } from "vek/ui/model/types";
import { expect, onTestFinished, test, vi } from "vitest";
import { page, userEvent } from "vitest/browser";
import { own, show } from "../../../show";
import { removeElsewhere } from "../model/odata/v2/shop";
import { closeDialogs, dialogText, startApplication } from "./application";

test("an order is edited through a draft, which is found again and activated with the last changes", async () => {
  const { model, service, drafts, toasts, batches, draft, order } = startApplication();
  const context = await draft(20391);
  expect([drafts.isActiveEntity(context), drafts.hasActiveEntity(context)]).toEqual([false, true]);
  expect((await drafts.getDraftForActiveEntity(await order(20391))).context?.getPath()).toBe(context.getPath());

  model.setProperty("Title", "Coils", context);
  const { context: active } = await drafts.activateDraftEntity(context);
  expect(active?.getObject()).toMatchObject({ Title: "Coils", IsActiveEntity: true, HasDraftEntity: false });
  expect((await batches()).at(-1)).toEqual([["MERGE Orders", "POST ActivateOrder"]]);
  expect(toasts).toEqual(["Draft for document was created", "Order PO-20391 was saved"]);
  expect(await service.call("stored", "Orders")).toHaveLength(6);
  await expect(drafts.getDraftForActiveEntity(active as Context)).rejects.toMatchObject({
    message: "No draft entity could be found",
  });
});

test("the annotations tell about drafts, and false is a key's value", async () => {
  const { drafts, order } = startApplication();
  const [context, facts] = [await order(20391), drafts.getDraftContext()];
  expect(
    ["Orders", "Items", "Plants", "Nothing"].map((set) => [facts.isDraftEnabled(set), facts.isDraftRoot(set)].join()),
  ).toEqual(["true,true", "true,false", "false,false", "false,false"]);
  expect(["A", ""].map((OrderID) => facts.isTechnicalKey("Orders", { OrderID, IsActiveEntity: false }))).toEqual([
    true,
    false,
  ]);
  expect([
    facts.hasPreserveChanges(context),
    facts.checkUpdateOnChange("Orders", "SupplierID"),
    facts.hasSiblingEntity("Items"),
  ]).toEqual([true, true, false]);
});

test("a lock is told; a colleague's old draft is dropped only when the caller tries again without keeping it", async () => {
  const { transaction, order } = startApplication();
  await expect(transaction.editEntity(await order(20466))).rejects.toMatchObject({ response: { statusCode: 423 } });
  await expect.poll(dialogText).toContain("Jonas Lind is editing PO-20466");
  const expired = await order(20470);
  const { context } = await transaction.editEntity(expired, true).catch(() => transaction.editEntity(expired, false));
  expect(context?.getProperty("IsActiveEntity")).toBe(false);
});

test("a new draft that is not complete stays a draft with its messages, and a refused creation is not repeated", async () => {
  const { model, service, drafts, transaction } = startApplication();
  await model.getMetaModel().loaded();
  await service.call("rig", "POST Orders", { status: 500 });
  await expect(drafts.createNewDraftEntity("Orders", "/Orders")).rejects.toBeTruthy();
  await expect.poll(dialogText).toContain("New draft document could not be created");
  await closeDialogs();

  const context = (await drafts.createNewDraftEntity("Orders", "/Orders")).context as Context;
  expect(await service.call("stored", "Orders")).toHaveLength(7);
  model.setProperty("Title", "Gloves", context);
  await expect(drafts.activateDraftEntity(context)).rejects.toMatchObject({ message: "Choose a known supplier" });
  expect(model.getMessagesByPath(`${context.getPath()}/DeliveryDate`)).toHaveLength(1);
  expect(context.getProperty("Title")).toBe("Gloves");
  await expect
    .poll(() => service.call("stored", "Orders"))
    .toContainEqual(expect.objectContaining({ Title: "Gloves", IsActiveEntity: false }));
  await transaction.deleteEntity(context);
  expect([await service.call("stored", "Orders"), model.hasPendingChanges()]).toMatchObject([{ length: 6 }, false]);
});

test("a lost submit is told, ends the busy state and cancels what waits; what was typed goes out first next time", async () => {
  const { model, service, drafts, transaction, batches, draft, order } = startApplication();
  const [context, other] = [await draft(20391), await order(20417)];
  const [fatal, hide] = [vi.fn(), vi.spyOn(BusyIndicator, "hide")];
  drafts.attachEvent("fatalError", fatal);
  await service.call("rig", "$batch", { status: 503 });
  await service.hold("$batch");
  model.setProperty("Title", "Coils", context);
  const activation = drafts.activateDraftEntity(context);
  await new Promise((resolve) => model.attachEventOnce("batchRequestSent", resolve));
  const outcomes = Promise.allSettled([activation, transaction.deleteEntity(other)]);
  await service.release();
  expect(await outcomes).toMatchObject([
    { reason: { response: { statusCode: 503 } } },
    { reason: { message: "Queue cancellation" } },
  ]);
  expect([fatal.mock.calls.length, hide.mock.calls.length]).toEqual([1, 1]);
  await expect.poll(dialogText).toContain("Activation of document failed");

  expect((await drafts.activateDraftEntity(context)).context?.getProperty("Title")).toBe("Coils");
  expect((await batches()).at(-1)).toEqual([["MERGE Orders", "POST ActivateOrder"]]);
});

test("a draft that is activated right after an entry leaves once the entry's side effects have run", async () => {
  const { model, application, drafts, service, toasts, batches, draft } = startApplication();
  const context = await draft(20391);
  const before = (await batches()).length;
  await service.hold("$batch");
  model.setProperty("Title", "Coils", context);
  const saved = application.triggerSubmitChanges({ batchGroupId: "Changes" });
  await new Promise((resolve) => model.attachEventOnce("batchRequestSent", resolve));
  // They wait behind the first save, and so does the activation.
  model.setProperty("SupplierID", "S-1020", context);
  const effects = application.executeSideEffects(context, ["SupplierID"]);
  const activation = drafts.activateDraftEntity(context);
  await service.release();
  await Promise.all([saved, effects, activation]);
  expect((await batches()).slice(before)).toEqual([
    [["MERGE Orders"]],
    [["MERGE Orders", "POST PrepareOrder"], "GET Orders"],
    [["POST ActivateOrder"]],
  ]);
  expect([dialogText(), toasts.at(-1)]).toEqual(["", "Order PO-20391 was saved"]);
});

test("what an action may have changed is read after it, also while entries still wait to be saved", async () => {
  const { model, application, transaction, service, batches, draft, order } = startApplication();
  const [context, other] = [await draft(20391), await order(20417)];
  show(new VBox().setModel(model).bindElement(other.getPath()));
  await service.hold("$batch");
  const save = (name: string) => {
    model.setProperty(name, "Gate 4", context);
    return application.executeSideEffects(context, []);
  };
  const first = save("Title");
  await new Promise((resolve) => model.attachEventOnce("batchRequestSent", resolve));
  const outcomes = [first, save("Note"), transaction.invokeAction("/Approve", other, {})];
  await service.release();
  await Promise.all(outcomes);
  expect((await batches()).slice(-3)).toEqual([
    [["MERGE Orders"]],
    [["MERGE Orders"]],
    [["POST Approve"], "GET Orders"],
  ]);
});

test("a refused change fails the submit, whatever travels with it; a submit with nothing to send answers", async () => {
  const { model, application, order, batches } = startApplication();
  const context = await order(20391);
  await application.triggerSubmitChanges({ batchGroupId: "Changes", forceSubmit: true });
  expect(await batches()).toHaveLength(1);
  model.setProperty("Title", "Not through a draft", context);
  await expect(application.executeSideEffects(context, ["SupplierID"])).rejects.toMatchObject({
    message: "A saved order is changed through a draft",
  });
});

test("leaving a field saves the draft and reads what the service recomputes; refused input sets nothing off", async () => {
  const { model, application, batches, draft } = startApplication();
  const context = await draft(20452);
  const fields = ["SupplierID", "DeliveryDate", "Total"].map((name) => new SmartField({ value: `{${name}}` }));
  const view = new View({ content: [new VBox({ items: [...fields, new Button({ text: "Elsewhere" })] })] });
  show(view.setModel(model).setBindingContext(context));
  application.registerView(view);
  const kinds: string[] = [];
  application.attachEvent("beforeSideEffectExecution", (event) =>
    kinds.push(Object.keys(event.getParameters()).join()),
  );
  const enter = async (field: SmartField, text: string) => {
    await userEvent.fill(field.getFocusDomRef() as Element, text);
    await page.getByText("Elsewhere").click();
  };

  await enter(fields[0], "S-1010");
  await expect.poll(() => fields[2].getDomRef()?.textContent).toBe("9,860.00 DKK");
  // A save that waits for the value list's answer goes ahead of what the answer sets off. Suggestions are asked for at any time.
  const sent = (await batches(/^(MERGE|POST) \w+|\?SideEffects.*/)).flat(2).filter(Boolean);
  expect(sent.slice(sent.indexOf("MERGE Orders"))).toEqual([
    "MERGE Orders",
    "POST PrepareOrder",
    "?SideEffectsQualifier=Supplier&$select=Items,SupplierName,Currency,Supplier/City&$expand=Items,Supplier",
  ]);
  await enter(fields[1], "Jan 1, 2001");
  await expect.poll(() => fields[1].getValueState()).toBe("Error");
  await enter(fields[1], "never");
  // The first entry sets nothing off until the value list has answered, which may be after the field was left.
  const since = () => kinds.slice(kinds.indexOf("promise,valueChange"));
  await expect.poll(since).toEqual(["promise,valueChange", "promise,validationMessage", "promise"]);
});

test.each([
  ["chosen from the value help", "{F4}", () => page.getByText("Nordhavn Steel").click()],
  ["typed and entered", "S-1010{Enter}", () => {}],
])("what follows from a value that was %s comes while its user stays in the field", async (_how, keys, choose) => {
  const { model, application, draft } = startApplication();
  const [supplier, name] = ["SupplierID", "SupplierName"].map((id) => new SmartField({ value: `{${id}}` }));
  const view = new View({ content: [supplier, name] });
  show(view.setModel(model).setBindingContext(await draft(20452)));
  application.registerView(view);
  await expect.poll(() => name.getDomRef()?.textContent).toBe("Brisa Polymers");
  await userEvent.tripleClick(supplier.getFocusDomRef() as Element);
  await userEvent.keyboard(keys);
  await choose();
  await expect.poll(() => name.getDomRef()?.textContent).toBe("Nordhavn Steel");
  expect(supplier.getDomRef()?.contains(document.activeElement)).toBe(true);
});

test("what is being typed when the page goes on to the next draft is saved in its own", async () => {
  const { model, application, service, draft } = startApplication();
  const [context, other] = [await draft(20391), await draft(20417)];
  const field = new SmartField({ value: "{Title}" });
  let saved: Promise<unknown> | undefined;
  field.attachChange(() => {
    saved = application.propertyChanged("Orders", "Title", field.getBinding("value") as ChangedBinding, field);
  });
  show(field.setModel(model).setBindingContext(context));
  await userEvent.fill(field.getFocusDomRef() as Element, "Coils");
  field.setBindingContext(other);
  await saved;
  expect(model.hasPendingChanges()).toBe(false);
  expect(await service.call("stored", "Orders")).toContainEqual(
    expect.objectContaining({ OrderID: "PO-20391", IsActiveEntity: false, Title: "Coils" }),
  );
});

test.each([
  ["activated", "Title", "Coils"],
  ["saved for a change", "Title", "Coils"],
  ["saved for a change with side effects", "SupplierID", "S-1030"],
])(
  "a draft that is %s before its user can have read what is there keeps its %s the first time",
  async (kind, name, text) => {
    const { service, draft, toasts, batches } = startApplication();
    const path = (await draft(20391)).getPath();
    const stored = async () =>
      (await service.call("stored", "Orders")).find((one: Values) => one.OrderID === "PO-20391" && !one.IsActiveEntity);
    const held = (await stored())[name];
    const model = new ODataModel(service.url, { annotationURI: `${service.url}annotations` });
    const application = own(new ApplicationController(model));
    onTestFinished(() => model.destroy());
    await model.getMetaModel().loaded();
    await service.hold(path.slice(1));
    const field = new Input({ value: `{${name}}` });
    show(field.setModel(model).bindElement(path));
    await userEvent.type(field.getFocusDomRef() as Element, `${text}{Enter}`);
    const transaction = application.getTransactionController();
    const save = () => {
      if (kind === "activated") return transaction.getDraftController().activateDraftEntity(model.getContext(path));
      return transaction.propertyChanged("Orders", name, field.getElementBinding() as ChangedBinding);
    };

    const before = (await batches()).length;
    if (name === "SupplierID") {
      // On a busy machine, the save could come so late that there was time.
      vi.spyOn(performance, "now").mockReturnValue(performance.now());
      await service.release();
      await expect.poll(() => field.getValueState()).toBe("Warning");
    }
    // Edits don't need each other.
    const isOfEdits = kind === "saved for a change";
    if (isOfEdits) model.setProperty(`${path}/Note`, "Gate 4");
    const saved = save().then(
      () => "saved",
      ({ message }) => message,
    );
    await service.release();
    expect(await saved).toContain(`“${held}”`);
    const sent = (await batches())
      .slice(before)
      .flat(2)
      .filter((line) => !String(line).startsWith("GET"))
      .join();
    expect([(await stored())[name], sent]).toEqual([held, isOfEdits ? "MERGE Orders" : ""]);
    // A save that nobody has pressed for stops nobody.
    await expect.poll(() => (isOfEdits ? toasts.join() : dialogText())).toContain(`“${held}”`);
    await closeDialogs();
    await save();
    const orders = await service.call("stored", "Orders");
    expect(orders.filter((one: Values) => one.OrderID === "PO-20391").map((one: Values) => one[name])).toContain(text);
  },
);

test.each([true, false])(
  "who types in a draft that is still on its way, and saves it at once, has saved it (batch: %s)",
  async (useBatch) => {
    const { service, draft } = startApplication();
    const path = (await draft(20391)).getPath();
    const model = new ODataModel(service.url, { annotationURI: `${service.url}annotations`, useBatch });
    const application = own(new ApplicationController(model));
    onTestFinished(() => model.destroy());
    await model.getMetaModel().loaded();
    await service.hold(path.slice(1));
    const field = new Input({ value: "{Note}" });
    show(field.setModel(model).bindElement(path));
    await userEvent.type(field.getFocusDomRef() as Element, "Gate 4{Enter}");
    const saved = application
      .getTransactionController()
      .getDraftController()
      .activateDraftEntity(model.getContext(path));
    await service.release();
    await saved;
    expect(await service.call("stored", "Orders")).toContainEqual(
      expect.objectContaining({ OrderID: "PO-20391", IsActiveEntity: true, Note: "Gate 4" }),
    );
  },
);

test.each([true, false])(
  "a draft of which an entry is refused isn't activated without that (batch: %s)",
  async (useBatch) => {
    const { model, service, drafts, draft } = startApplication();
    const context = await draft(20391);
    model.setUseBatch(useBatch);
    await service.call("rig", "MERGE Orders", { status: 400 });
    model.setProperty("Title", "Coils", context);
    const activate = () =>
      drafts.activateDraftEntity(context).then(
        () => "saved",
        () => "refused",
      );
    const outcome = await activate();
    await closeDialogs();
    const orders = await service.call("stored", "Orders");
    expect([outcome, orders.filter((one: Values) => one.OrderID === "PO-20391").length]).toEqual(["refused", 2]);
    await activate();
    expect((await service.call("stored", "Orders")).map((one: Values) => one.Title)).toContain("Coils");
  },
);

test.each([true, false])(
  "whoever saves a draft that he has discarded in another window is told so, however often he tries (batch: %s)",
  async (useBatch) => {
    const { model, service, drafts, draft } = startApplication();
    model.setUseBatch(useBatch);
    const context = await draft(20391);
    await removeElsewhere(service, context.getPath());
    for (let times = 0; times < 2; times++)
      await expect(drafts.activateDraftEntity(context)).rejects.toMatchObject({
        message: "There is no such draft: PO-20391",
      });
    expect(String(await service.requests())).not.toContain("Orders()");
  },
);

test("a side effect that failed runs again with the next change", async () => {
  const { model, application, service, draft } = startApplication();
  const context = await draft(20452);
  const [supplier, name, note] = ["SupplierID", "SupplierName", "Note"].map(
    (id) => new SmartField({ value: `{${id}}` }),
  );
  const view = new View({ content: [supplier, name, note, new Button({ text: "Elsewhere" })] });
  show(view.setModel(model).setBindingContext(context));
  application.registerView(view);

  await service.call("rig", "PrepareOrder", { status: 503 });
  await userEvent.fill(supplier.getFocusDomRef() as Element, "S-1010");
  await page.getByText("Elsewhere").click();
  await expect.poll(dialogText).toContain("The service is busy");
  await closeDialogs();
  model.setProperty("Note", "Gate 4", context);
  await application.propertyChanged("Orders", "Note", note.getBinding("value") as ChangedBinding, note);
  await expect.poll(() => name.getDomRef()?.textContent).toBe("Nordhavn Steel");
});

test("targets that an entity covers are not read twice; without targets all bindings are", async () => {
  const { model, application, batches, draft } = startApplication();
  const context = await draft(20452);
  const meta = model.getMetaModel();
  const read = (entities: string[], properties: string[]) =>
    sideEffects.readParametersOf(
      {
        TargetEntities: entities.map((NavigationPropertyPath) => ({ NavigationPropertyPath })),
        TargetProperties: properties.map((PropertyPath) => ({ PropertyPath })),
      },
      meta,
      meta.getODataEntityType("purchasing.Order"),
    );
  expect([read([""], ["Total"]), read(["Items"], ["Items/Amount"])]).toEqual([
    ["$select=*"],
    ["$select=Items", "$expand=Items"],
  ]);

  show(new VBox().setModel(model).bindElement(context.getPath()));
  await application.executeSideEffects(context);
  expect((await batches()).at(-1)).toEqual([["POST PrepareOrder"], "GET Orders"]);
});

test("an action on several orders has an outcome for each, and sends nothing if one can't be prepared", async () => {
  const { model, application, batches, order, read } = startApplication();
  const contexts = [await order(20391), await order(20452)];
  await read("/Plants('GENT')");
  expect(() => application.invokeActions("/Approve", [contexts[0], model.getContext("/Plants('GENT')")])).toThrow(
    "key property: Code",
  );

  const operationGrouping = "com.vek.vocabularies.UI.v1.OperationGroupingType/ChangeSet";
  await expect(application.invokeActions("/Approve", contexts, { operationGrouping })).rejects.toMatchObject([
    { error: {} },
    { error: {} },
  ]);
  expect((await batches()).at(-1)).toEqual([["POST Approve", "POST Approve"]]);
  // Nobody knows whose fault it is.
  await expect.poll(dialogText).toContain("ListOrder PO-20452 is approved already");
  await closeDialogs();

  const [first, second] = await application.invokeActions("Purchasing/Approve", contexts);
  expect([first.response?.context?.getProperty("Status"), second.error?.message]).toEqual([
    "Approved",
    "Order PO-20452 is approved already",
  ]);
  expect(second.actionContext).toBe(contexts[1]);
  await expect.poll(dialogText).toMatch(/^Error.*PO-20452 is approved already.*PO-20391 was approved/);
});

test("the app component has two names", () => {
  const AppComponent = vek.util.getObject("vek.ui.generic.app.AppComponent");
  expect(AppComponent.getMetadata().getName()).toBe("vek.suite.ui.generic.template.lib.AppComponent");
  vek.ui.getCore().loadLibrary("vek.ui.generic.template");
  expect(Object.keys(vek.ui.getCore().getLoadedLibraries())).toEqual(
    expect.arrayContaining(["vek.suite.ui.generic.template", "vek.ui.comp"]),
  );
});

test("a changed property is saved quietly, or with a preparation where it has a side effect", async () => {
  const { model, application, transaction, toasts, batches, draft } = startApplication();
  const context = await draft(20452);
  const field = show(new SmartField({ value: "{Title}" }).setModel(model).bindElement(context.getPath()));
  const binding = field.getElementBinding() as ChangedBinding;
  field.setValue("Seals");
  const saved = application.propertyChanged("Orders", "Title", binding, field);
  // Whoever ends the page now is asked.
  expect(sentChanges.areUnderWay()).toBe(true);
  await saved;
  await transaction.propertyChanged("Orders", "Title", binding);
  model.setProperty("SupplierID", "S-1030", context);
  await transaction.propertyChanged("Orders", "SupplierID", binding);
  expect((await batches()).slice(2)).toEqual([
    [["MERGE Orders"]],
    [["MERGE Orders", "POST PrepareOrder"], "GET Orders"],
  ]);
  expect([context.getProperty("Currency"), toasts.slice(1)]).toEqual(["GBP", ["Saved"]]);
});

test.each([true, false])("an action and deletions answer, in batches: %s", async (useBatch) => {
  const { model, transaction, order } = startApplication();
  model.setUseBatch(useBatch);
  const [first, second, third] = [await order(20391), await order(20417), await order(20470)];
  expect((await transaction.invokeAction("/Approve", first, {})).context?.getProperty("Status")).toBe("Approved");
  expect(await transaction.deleteEntities([second, third.getPath()])).toHaveLength(2);
  const refusal = { message: "Order PO-20391 is approved and can't be deleted" };
  await expect(transaction.deleteEntities([first])).rejects.toMatchObject([refusal, refusal]);
});
