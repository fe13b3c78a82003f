// What becomes of the changes that an app has sent just before it ended.
import sentChanges from "vek/ui/model/sentChanges";
import { expect, onTestFinished, test, vi } from "vitest";
import { type Any, connect, employees, textsOf, until } from "./company";

test.each([
  ["$auto", false],
  ["$direct", false],
  ["edit", false],
  ["edit", true],
])(
  "an edit in the group %s reaches the service although the app ends at once (waits for another: %s)",
  async (updateGroupId, isSecond) => {
    const { model, create, service, shownMessages: messages } = connect({ updateGroupId });
    const told = vi.fn();
    const list = create(employees());
    await until(() => expect(textsOf(list)[0]).toBe("Ada"));
    const [row] = list.getRows();
    const save = () => updateGroupId === "edit" && void model.submitBatch("edit").then(() => told(model.bDestroyed));
    if (isSecond) {
      await service.hold('"Al"');
      row.setText("Al");
      save();
    }
    row.setText("Alma");
    expect(model._hasUnsentChanges()).toBe(updateGroupId === "edit");
    save();
    expect([model._hasUnsentChanges(), !!sentChanges.endOf(model)]).toEqual([false, true]);
    list.destroy();
    model.destroy();
    await service.release();
    await until(() => expect(sentChanges.areUnderWay()).toBe(false));
    expect([(await service.call("edit", "EMPLOYEES('1')")).Name, ...messages()]).toEqual(["Alma"]);
    expect(told).not.toHaveBeenCalledWith(true);
  },
);

test.each([["$auto"], ["edit"]])(
  "an edit in the group %s that is refused is unsaved work, or is told if the app has gone",
  async (updateGroupId) => {
    const { model, create, service, shownMessages: messages } = connect({ updateGroupId });
    const told: Any[] = [];
    const listen = (event: Any) => told.push(event.getParameters());
    sentChanges.losses.attachEvent("loss", listen);
    onTestFinished(() => void sentChanges.losses.detachEvent("loss", listen));
    const list = create(employees());
    await until(() => expect(textsOf(list)[0]).toBe("Ada"));
    const enter = (name: string) => {
      list.getRows()[0].setText(name);
      if (updateGroupId === "edit") model.submitBatch("edit").catch(() => {});
    };
    await service.call("rig", "PATCH", 400);
    enter("Al");
    await until(() => expect(messages()).toHaveLength(1));
    await until(() => expect(model._hasUnsentChanges()).toBe(true));

    await service.call("rig", "PATCH", 400);
    enter("Alma");
    list.destroy();
    model.destroy();
    await until(() => expect(told).toMatchObject([{ model, entries: 'Name "Alma"' }]));
    expect(messages()).toEqual([]);
  },
);

test("who has left an app, and then his session ends, is told so of what is lost by that", async () => {
  const { model, create, service } = connect({ updateGroupId: "$auto" });
  const told = vi.fn();
  sentChanges.losses.attachEvent("loss", told);
  onTestFinished(() => void sentChanges.losses.detachEvent("loss", told));
  const list = create(employees());
  await until(() => expect(textsOf(list)[0]).toBe("Ada"));
  for (const request of ["$batch", "GET EMPLOYEES('1')"]) await service.call("rig", request, 200);
  list.getRows()[0].setText("Alma");
  list.destroy();
  model.destroy();
  await until(() => expect(told).toHaveBeenCalled());
  const loss = { entries: 'Name "Alma"', reason: expect.stringContaining("session") };
  expect(told.mock.calls.map(([event]) => event.getParameters())).toMatchObject([loss]);
});
