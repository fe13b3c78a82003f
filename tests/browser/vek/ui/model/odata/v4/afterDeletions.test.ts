import { expect, test } from "vitest";
import { type Any, connect, employees, Row, textsOf, until } from "./company";

// What others show, or go on to, when an entity has been deleted somewhere.

const flat = async (requests: () => Promise<Any>): Promise<string[]> => (await requests()).flat(9).map(String);

test("a deletion elsewhere leaves a list's way to its next page", async () => {
  const { create, model, service, requests } = connect({ updateGroupId: "edit" });
  await service.call("setPageSize", 2, true);
  const list = model.bindList("/EMPLOYEES");
  list.attachChange(() => {});
  list.getContexts(0, 2);
  await until(() => expect(list.getContexts(0, 2)).toHaveLength(2));
  list.getContexts(0, 4);
  await until(() => expect(list.getContexts(0, 4)).toHaveLength(4));
  const teams = create({ rows: { path: "/TEAMS", template: new Row({ text: "{Name}" }), templateShareable: false } });
  await until(() => expect(textsOf(teams)).toHaveLength(2));
  const before = (await flat(requests)).length;
  await teams.getRows()[1].getBindingContext().delete("$auto");
  list.getContexts(0, 6);
  await until(() => expect(list.getContexts(0, 6)).toHaveLength(6));
  const asked = (await flat(requests)).slice(before).filter((each: string) => each.startsWith("GET EMPLOYEES"));
  expect(asked).toHaveLength(1);
});

const showTeamOf = async (own?: object) => {
  const connection = connect({ updateGroupId: "edit" });
  const { create, service } = connection;
  const list = create(employees({ parameters: { $expand: "Team" } }));
  const teams = create({ rows: { path: "/TEAMS", template: new Row({ text: "{Name}" }), templateShareable: false } });
  await until(() => expect([...textsOf(list), ...textsOf(teams)]).toHaveLength(8));
  const form = create({ text: "{Name}" });
  const contextOf = (i: number) => list.getRows()[i].getBindingContext();
  const outer = create({ rows: form, bindingContexts: contextOf(0) });
  form.bindObject(own ? { path: "Team", parameters: own } : "Team");
  await until(() => expect(form.getText()).toBe("Team T1"));
  return { ...connection, list, teams, form, outer, contextOf, service };
};

test.each([undefined, { $select: "ID,Name" }])(
  "who comes back to a record whose former team was deleted sees its present one: %o",
  async (own) => {
    const { outer, form, contextOf, service, list, teams } = await showTeamOf(own);
    outer.setBindingContext(contextOf(3));
    await until(() => expect(form.getText()).toBe("Team T2"));
    for (const id of ["1", "2", "3"]) await service.call("edit", `EMPLOYEES('${id}')`, { TeamID: "T2" });
    list.getBinding("rows").refresh();
    await until(() => expect(contextOf(0).getProperty("Team/ID")).toBe("T2"));
    await teams.getRows()[0].getBindingContext().delete("$auto");
    expect(contextOf(0).getProperty("Team/ID")).toBe("T2");
    outer.setBindingContext(contextOf(0));
    await until(() => expect(form.getText()).toBe("Team T2"));
  },
);

test.each([undefined, { $select: "ID,Name" }].flatMap((own) => ["Team T2", "Team T1"].map((next) => ({ own, next }))))(
  "all that shows a record's team lets go when that is deleted, and shows the next one that the record gets: $next, $own",
  async ({ own, next }) => {
    const { create, form, contextOf, service, list, teams } = await showTeamOf(own);
    const field = create({ text: "{Team/Name}", bindingContexts: contextOf(0) });
    const shows = (name: string) => until(() => expect([form.getText(), field.getText()]).toEqual([name, name]));
    await shows("Team T1");
    await teams.getRows()[0].getBindingContext().delete("$auto");
    await shows("");
    expect(contextOf(0).getObject("Team")).toBeNull();
    await service.call("edit", "TEAMS('T2')", { Name: next });
    for (const id of ["1", "2", "3"]) await service.call("edit", `EMPLOYEES('${id}')`, { TeamID: "T2" });
    list.getBinding("rows").refresh();
    await until(() => expect(contextOf(0).getProperty("Team/ID")).toBe("T2"));
    await shows(next);
  },
);

test.each([undefined, { $select: "ID,Name" }].flatMap((own) => [false, true].map((isDeleted) => ({ own, isDeleted }))))(
  "a form on a record's team shows the next one that its user chooses; the former was deleted: $isDeleted, $own",
  async ({ own, isDeleted }) => {
    const connection = connect({ updateGroupId: "edit" });
    const { create, service, model } = connection;
    await service.call("describe", "members that go with their team");
    const list = create(employees({ template: new Row({ text: "{TeamID}" }), parameters: { $expand: "Team" } }));
    const teams = create({ rows: { path: "/TEAMS", template: new Row({ text: "{Name}" }), templateShareable: false } });
    await until(() => expect([...textsOf(list), ...textsOf(teams)]).toHaveLength(8));
    const form = create({ text: "{Name}" });
    create({ rows: form, bindingContexts: list.getRows()[0].getBindingContext() });
    form.bindObject(own ? { path: "Team", parameters: own } : "Team");
    await until(() => expect(form.getText()).toBe("Team T1"));
    if (isDeleted) await teams.getRows()[0].getBindingContext().delete("$auto");
    list.getRows()[0].setText("T2");
    await model.submitBatch("edit");
    await until(() => expect(form.getText()).toBe("Team T2"));
  },
);

test("a form on a row itself deletes it and lets go", async () => {
  const { create, service, messages } = connect({ updateGroupId: "edit" });
  const list = create(employees());
  await until(() => expect(textsOf(list)).toHaveLength(6));
  const form = create({ text: "{Name}" });
  create({ rows: form, bindingContexts: list.getRows()[0].getBindingContext() });
  form.bindObject("");
  await until(() => expect(form.getText()).toBe("Ada"));
  await form.getBindingContext().delete("$auto");
  await until(() => expect(textsOf(list)[0]).toBe("Ben"));
  expect([messages(), (await service.requests()).at(-1)]).toEqual([[], ["DELETE EMPLOYEES('1')"]]);
  await until(() => expect(form.getText()).toBe(""));
});

test("with a team's lead, a row loses nothing else of its team", async () => {
  const { create, service } = connect({ updateGroupId: "edit" });
  await service.call("edit", "TEAMS('T1')", { LeadID: "3" });
  const list = create(
    employees({ template: new Row({ text: "{Team/Name}" }), parameters: { $expand: "Team($expand=Lead)" } }),
  );
  const others = create(employees());
  await until(() => expect([...textsOf(list), ...textsOf(others)].filter(Boolean)).toHaveLength(12));
  const form = create({ text: "{Name}" });
  create({ rows: form, bindingContexts: list.getRows()[0].getBindingContext() });
  form.bindObject("Team/Lead");
  await until(() => expect(form.getText()).toBe("Cy"));
  await others.getRows()[2].getBindingContext().delete("$auto");
  await until(() => expect(textsOf(others)).toHaveLength(5));
  expect(textsOf(list)).toEqual(["Team T1", "Team T1", "Team T2", "Team T2", "Team T2"]);
  await until(() => expect(form.getText()).toBe(""));
});

test("a detail page with a list of its own on a row that was deleted asks for nothing that isn't there", async () => {
  const { create, model, service, messages, errors } = connect({ updateGroupId: "edit" });
  const teams = create({ rows: { path: "/TEAMS", template: new Row({ text: "{Name}" }), templateShareable: false } });
  await until(() => expect(textsOf(teams)).toHaveLength(2));
  const context = teams.getRows()[0].getBindingContext();
  const detail = create({ text: "{Name}", bindingContexts: context });
  const members = create(employees({ path: "Members", parameters: { $orderby: "Name" } }));
  members.setBindingContext(context);
  await until(() => expect(textsOf(members)).toHaveLength(3));
  await context.delete("$auto");
  const before = (await service.requests()).length;
  expect([textsOf(teams), detail.getText()]).toEqual([["Team T2"], "Team T1"]);
  model.refresh();
  teams.getBinding("rows").refresh();
  await until(async () => expect((await service.requests()).length).toBeGreaterThan(before));
  await new Promise((resolve) => setTimeout(resolve, 500));
  expect([messages(), String((await service.requests()).slice(before)), errors.mock.calls]).toEqual([
    [],
    expect.not.stringContaining("T1"),
    [],
  ]);
});

test.each<[string, string[], (form: Any) => Promise<void>, number[]]>([
  [
    "a record of which he deletes a part",
    ["E2", "T1"],
    (form) => form.getRows()[1].getBindingContext().delete("$auto"),
    [404],
  ],
  ["no record that he has deleted himself", ["E2"], (form) => form.getBindingContext().delete("$auto"), []],
  [
    "no record that a list leaves out",
    ["T1"],
    (form) => form.getModel().oRequestor.changes.exchange.read("TEAMS('T1')"),
    [],
  ],
])("a form tells its user that somebody else has deleted %s", async (_, removed, act, failures) => {
  const { create, service, messages } = connect({ updateGroupId: "edit" });
  const members = { path: "Members", template: new Row({ text: "{Name}" }), templateShareable: false };
  const form = create({ text: "{Name}", rows: members });
  const heard: Any[] = [];
  const dataReceived = (event: Any) => heard.push(event.getParameter("error")?.status);
  form.bindObject({ path: "/TEAMS('T1')", parameters: { $expand: "Members" }, events: { dataReceived } });
  await until(() => expect(textsOf(form)).toHaveLength(3));
  for (const id of removed) await service.call("remove", id === "T1" ? "TEAMS('T1')" : "EMPLOYEES('2')");
  await act(form);
  await until(() => expect(form.getText()).toBe(""));
  await new Promise((resolve) => setTimeout(resolve, 100));
  expect([heard, messages()]).toEqual([[undefined, ...failures], []]);
});

test("what was entered in a part ends in silence when its user deletes the record with it", async () => {
  const { create, model, service, messages } = connect({ updateGroupId: "edit" });
  const members = { path: "Members", template: new Row({ text: "{Name}" }), templateShareable: false };
  const form = create({ text: "{Name}", rows: members });
  form.bindObject({ path: "/TEAMS('T1')", parameters: { $expand: "Members" } });
  const teams = create({ rows: { ...members, path: "/TEAMS" } });
  await until(() => expect([textsOf(form).length, textsOf(teams).length]).toEqual([3, 2]));
  form.getRows()[1].setText("New");
  await service.call("remove", "EMPLOYEES('2')");
  await teams.getRows()[0].getBindingContext().delete("$auto");
  await model.submitBatch("edit");
  await until(() => expect(model.hasPendingChanges()).toBe(false));
  expect(messages()).toEqual([]);
});

test("no form says that somebody else has deleted what its user's own action has taken away", async () => {
  const { create, model, service } = connect({ updateGroupId: "edit" });
  const form = create({ text: "{Name}" });
  const heard: Any[] = [];
  const dataReceived = (event: Any) => heard.push(event.getParameter("error")?.status);
  form.bindObject({ path: "/EMPLOYEES('2')", events: { dataReceived } });
  await until(() => expect(form.getText()).toBe("Ben"));
  await service.call("setTerse", true);
  await service.hold("Celebrate");
  const action = model.bindContext("hr.Celebrate(...)", form.getBindingContext());
  const done = action.setParameter("Years", 1).execute("$auto");
  await until(async () => expect(JSON.stringify(await service.requests())).toContain("Celebrate"));
  await service.call("remove", "EMPLOYEES('2')");
  await service.release();
  await done;
  await until(() => expect(form.getText()).toBe(""));
  await new Promise((resolve) => setTimeout(resolve, 100));
  expect(heard).toEqual([undefined]);
});

test("who shows the result of an action that has gone with its record isn't kept waiting", async () => {
  const { create, model, service } = connect({ updateGroupId: "edit" });
  const list = create(employees());
  await until(() => expect(textsOf(list)[1]).toBe("Ben"));
  const ben = list.getRows()[1].getBindingContext();
  create({ text: "{Name}" }).setBindingContext(ben);
  const action = model.bindContext("hr.Celebrate(...)", ben);
  const ended = action
    .setParameter("Years", 1)
    .execute("edit")
    .catch(() => "given up");
  create({ text: "{Name}" }).setBindingContext(action.getBoundContext());
  await until(() => expect(model.oRequestor.changes.heart.changes).toHaveLength(1));
  await service.call("remove", "EMPLOYEES('2')");
  list.getBinding("rows").refresh();
  expect(await ended).toBe("given up");
  await action._whenCome();
});

test("a list that was read on behind a row that a colleague has deleted lacks nothing once that is known", async () => {
  const { create, model, service } = connect();
  const list = create(employees({ length: 4 }));
  await until(() => expect(textsOf(list)).toEqual(["Ada", "Ben", "Cy", "Dee"]));
  await service.call("remove", "EMPLOYEES('1')");
  await list.getRows()[1].getBindingContext().delete("$auto");
  await until(() => expect(textsOf(list)).toEqual(["Ada", "Cy", "Dee", "O'Neil"]));
  model.oRequestor.changes.exchange.read("EMPLOYEES('1')");
  await until(() => expect(textsOf(list)).toEqual(["Cy", "Dee", "Eve", "O'Neil"]));
});

test("rows that are read while a deletion is under way, and may be counted without it, lack none", async () => {
  const { model, service } = connect();
  const list = model.bindList("/EMPLOYEES");
  const names = (count: number) => list.getContexts(0, count).map((context: Any) => context.getProperty("Name"));
  await until(() => expect(names(3)).toEqual(["Ada", "Ben", "Cy"]));
  await service.hold("DELETE");
  const deleted = list.getContexts(0, 3)[0].delete("$auto");
  await until(async () => expect(JSON.stringify(await service.requests())).toContain("DELETE"));
  names(5);
  await until(async () => expect(JSON.stringify(await service.requests())).toContain("$skip=3"));
  await service.release();
  await deleted;
  await until(() => expect(names(5)).toEqual(["Ben", "Cy", "Dee", "Eve", "O'Neil"]));
});
