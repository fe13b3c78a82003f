// What becomes of the changes that an app has sent just before it ended.
import sentChanges, { type LostChange } from "vek/ui/model/sentChanges";
import { expect, onTestFinished, test, vi } from "vitest";
import { type Any, connect, next, until } from "./shop";

const edit = (model: Any, key: string, Name: string) => model.setProperty(`/${key}/Name`, Name);

/** What the user is told once the app has gone. */
function watchLosses(): string[] {
  const told: string[] = [];
  const listen = (event: Any) => {
    const { entries, reason }: LostChange = event.getParameters();
    told.push(`${entries}: ${reason}`);
  };
  sentChanges.losses.attachEvent("loss", listen);
  onTestFinished(() => void sentChanges.losses.detachEvent("loss", listen));
  return told;
}

test.each<[string, (tools: ReturnType<typeof connect>, callbacks: Any) => unknown]>([
  [
    "a save",
    ({ model }, callbacks) => {
      edit(model, "Suppliers(1)", "New");
      model.submitChanges(callbacks).completed.then(callbacks.success);
    },
  ],
  [
    "a save that waits for the one before",
    async ({ model, service }, callbacks) => {
      await service.hold("MERGE");
      edit(model, "Suppliers(1)", "Old");
      model.submitChanges(callbacks);
      await next(model, "requestSent");
      edit(model, "Suppliers(1)", "New");
      model.submitChanges(callbacks);
      await model.oMetadata.loaded();
    },
  ],
  [
    "a save that waits until a conflict is resolved",
    async ({ model, service, submit }, callbacks) => {
      await service.call("edit", "Suppliers(1)", {});
      edit(model, "Suppliers(1)", "New");
      await service.hold("GET");
      submit();
      await next(model, "requestCompleted");
      model.submitChanges(callbacks);
    },
  ],
  [
    "an edit that needs no save",
    ({ model }) => {
      model.setChangeGroups({ "*": { groupId: "automatic" } });
      edit(model, "Suppliers(1)", "New");
    },
  ],
  ["an update of the app's own", ({ model }, callbacks) => model.update("/Suppliers(1)", { Name: "New" }, callbacks)],
])("%s reaches the service although the app ends at once, and its page tells nobody", async (_name, send) => {
  for (const useBatch of [true, false]) {
    const tools = connect({ useBatch });
    const { model, read, service } = tools;
    const told = watchLosses();
    await read("/Suppliers(1)");
    const [success, error] = [vi.fn(), vi.fn()];
    await send(tools, { success, error });
    expect([model._hasUnsentChanges(), !!sentChanges.endOf(model)]).toEqual([false, true]);
    model.destroy();
    await service.release();
    await until(async () => expect((await service.call("stored", "Suppliers"))[0].Name).toBe("New"));
    await until(() => expect(sentChanges.areUnderWay()).toBe(false));
    expect([success.mock.calls, error.mock.calls, told, Object.keys(model.oData)]).toEqual([[], [], [], []]);
  }
});

test("a save doesn't wait for a name that was still being looked up when the app ended", async () => {
  const { model, read, service } = connect();
  await read("/Suppliers(1)");
  edit(model, "Suppliers(1)", "New");
  // Its answer would be for nobody.
  model._editLater("/Suppliers(1)/Opens", new Promise(() => {}), vi.fn());
  model.submitChanges();
  await model.oMetadata.loaded();
  model.destroy();
  await expect.poll(async () => (await service.call("stored", "Suppliers"))[0].Name).toBe("New");
});

const RELEASED = new Date(2027, 0, 8, 12);

test.each<[string, string, Any, boolean, RegExp[]]>([
  ["told with its values", "Suppliers(1)/Name", "New", false, [/^Title "New": Closed for the day$/]],
  [
    "told as users write it",
    "Products(1)/Released",
    RELEASED,
    false,
    [/^Released "Jan 8, 2027.*": Closed for the day$/],
  ],
  ["not told if a later save has stored it", "Suppliers(1)/Name", "New", true, []],
])("what the service refuses once the app has ended is %s", async (_name, path, value, isSavedAgain, expected) => {
  const { model, read, service } = connect();
  const told = watchLosses();
  await read(`/${path.split("/")[0]}`);
  const body = JSON.stringify({ error: { message: { value: "Closed for the day" } } });
  await service.call("rig", "MERGE", { status: 400, headers: { "Content-Type": "application/json" }, body });
  await service.delay("MERGE");
  model.setProperty(`/${path}`, value);
  model.submitChanges();
  await next(model, "requestSent");
  if (isSavedAgain) {
    model.setProperty("/Suppliers(1)/Opens", { ms: 0, __edmType: "Edm.Time" });
    model.submitChanges();
  }
  model.destroy();
  await service.release();
  await until(() => expect(sentChanges.areUnderWay()).toBe(false));
  await until(() => expect(told).toEqual(expected.map((text) => expect.stringMatching(text))));
});

test("an edit that gets a logon page for an answer once the app has ended is told as lost", async () => {
  const { model, read, service } = connect();
  const told = watchLosses();
  await read("/Suppliers(1)");
  await service.call("rig", "MERGE", { status: 200, headers: { "Content-Type": "text/html" }, body: "<html>" });
  edit(model, "Suppliers(1)", "New");
  model.submitChanges();
  model.destroy();
  await until(() => expect(told).toEqual(['Title "New": Your session has ended. Try again, or sign in again.']));
});

test("only edits that no save has been asked for count as unsent", async () => {
  const { model, read, service, submit } = connect();
  await read("/Suppliers");
  expect(model._hasUnsentChanges()).toBe(false);
  edit(model, "Suppliers(1)", "New");
  expect(model._hasUnsentChanges()).toBe(true);
  await service.hold("MERGE");
  const saved = submit();
  expect(model._hasUnsentChanges()).toBe(false);
  edit(model, "Suppliers(1)", "Newer");
  expect(model._hasUnsentChanges()).toBe(true);
  await Promise.all([saved, service.release()]);
  await service.call("rig", "MERGE", { status: 503, headers: {}, body: "" });
  await submit();
  await until(() => expect(model._hasUnsentChanges()).toBe(true));
  await submit();
  expect(model._hasUnsentChanges()).toBe(false);
});

test("a save of one group takes none of another's edits: who leaves meanwhile is asked about these", async () => {
  const { model, read, service, submit } = connect();
  model.setDeferredGroups(["names", "others"]);
  model.setChangeGroups({ Supplier: { groupId: "names" }, "*": { groupId: "others" } });
  await read("/Suppliers");
  await read("/Products");
  edit(model, "Suppliers(1)", "New");
  edit(model, "Products(1)", "New");
  await service.hold("MERGE");
  const saved = submit({ groupId: "names" });
  expect(model._hasUnsentChanges()).toBe(true);
  await service.release();
  await saved;
  expect(Object.keys(model.mChangedEntities)).toEqual(["Products(1)"]);
});
