import { expect, test } from "vitest";
import { type Any, connect, employees, textsOf, until } from "./company";
import showEmployees from "./showEmployees";

// Entries and saves that follow each other quickly.

test("of two saves under way the later text wins, though the first one fails", async () => {
  const { rows, service, model, requests, nameOf, save } = await showEmployees();
  rows[0].setText("Al");
  await service.hold('"Al"');
  await service.call("rig", "PATCH", 500);
  const first = save();
  await until(async () => expect(await requests()).toHaveLength(2));
  rows[0].setText("Alma");
  const second = save();
  await service.release();
  await Promise.all([first, second]);
  await save();
  expect([await nameOf("1"), rows[0].getText(), model.hasPendingChanges()]).toEqual(["Alma", "Alma", false]);
});

test.each([true, false])("of two quick edits the later one wins (ETags: %s)", async (hasETags) => {
  const { service, model, create, nameOf } = connect({ groupId: "$direct" }) as Any;
  if (!hasETags) await service.call("dropETags");
  const list = create(employees());
  await until(() => expect(textsOf(list)[0]).toBe("Ada"));
  list.getRows()[0].setText("Be");
  await until(() => expect(model.hasPendingChanges()).toBe(false));
  await service.hold("PATCH");
  list.getRows()[0].setText("Al").setText("Alma");
  await until(() => expect(model.hasPendingChanges()).toBe(false));
  expect([(await service.call("edit", "EMPLOYEES('1')")).Name, nameOf]).toEqual(["Alma", undefined]);
});

test.each<[string, (model: Any) => unknown, string]>([
  [
    "goes with the save after one that tells what it replaces",
    (model) => model.submitBatch("edit").catch(() => {}),
    "Al",
  ],
  ["outlasts a refresh", (model) => model.refresh(), "Al"],
  ["can be given up", (model) => model.resetChanges(), "Ada"],
])("an edit of an entity that is still being read %s", async (_, act, name) => {
  const { model, create, service, requests } = connect({ updateGroupId: "edit" });
  await service.hold("('1')");
  const form = create({ text: "{Name}" }).bindObject("/EMPLOYEES('1')");
  await until(async () => expect(await requests()).toHaveLength(1));
  form.setText("Al");
  expect(model.hasPendingChanges()).toBe(true);
  const done = act(model);
  await service.release();
  await done;
  await until(() => expect(form.getBindingContext().getProperty("Name")).toBe(name));
  await model.submitBatch("edit").catch(() => model.submitBatch("edit"));
  await until(() => expect(form.getText()).toBe(name));
  expect((await service.call("edit", "EMPLOYEES('1')")).Name).toBe(name);
});

test("a save that has to wait leaves to the next one what is edited meanwhile", async () => {
  const { rows, service, model, nameOf, save } = await showEmployees();
  await service.lose('"Al"');
  rows[0].setText("Al");
  await save();
  await service.hold("GET");
  const saved = save();
  rows[1].setText("Bo");
  await service.release();
  await saved;
  expect([await nameOf("1"), await nameOf("2"), model.hasPendingChanges()]).toEqual(["Al", "Ben", true]);
  await save();
  expect([await nameOf("2"), model.hasPendingChanges()]).toEqual(["Bo", false]);
});

test.each([
  [200, ["saved", "saved"]],
  // The second press tries again.
  [500, ["failed", "saved"]],
])("who saves twice hears of it both times when the service has answered: %i", async (status, ends) => {
  const { rows, service, model } = await showEmployees();
  if (status === 500) await service.call("rig", "$batch", status);
  await service.hold("$batch");
  rows[0].setText("Al");
  const heard: string[] = [];
  const save = () =>
    model.submitBatch("edit").then(
      () => heard.push("saved"),
      () => heard.push("failed"),
    );
  const saves = [save(), save()];
  await service.requests();
  const before = heard.length;
  await service.release();
  await Promise.all(saves);
  expect([before, heard]).toEqual([0, ends]);
});
