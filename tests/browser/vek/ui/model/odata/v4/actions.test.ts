import { expect, test } from "vitest";
import { type Any, connect, Row, textsOf, until } from "./company";

/** A team with its members, who can celebrate as it can. A change of a member changes the team, too. */
async function showTeam(parameters: object = {}) {
  const connection = connect({ updateGroupId: "edit", ...parameters });
  const { create, model, service } = connection;
  await service.call("addUp");
  const rows = { path: "Members", template: new Row({ text: "{Name}" }), templateShareable: false };
  const bindingInfo = { path: "/TEAMS('T1')", parameters: { $expand: "Members" } };
  const team = create({ text: "{Motto}", rows }).bindObject(bindingInfo);
  await until(() => expect(textsOf(team)[0]).toBe("Ada"));
  const [ada] = team.getRows();
  const celebrate = (who: Any, group?: string) =>
    model.bindContext("hr.Celebrate(...)", who.getBindingContext()).setParameter("Years", 1).execute(group);
  const save = (who: Any, text: string) => {
    who.setText(text);
    return model.submitBatch("edit");
  };
  const stored = async () => {
    const [{ Motto, Age: feasts }, { Name, Age }] = await Promise.all(
      ["TEAMS('T1')", "EMPLOYEES('1')"].map((path) => service.call("edit", path)),
    );
    return { Motto, feasts, Name, Age };
  };
  const asked = (text: string) =>
    until(async () => expect(JSON.stringify(await service.requests())).toContain(text.replaceAll('"', '\\"')));
  return { ...connection, team, ada, celebrate, save, stored, asked };
}
type Team = Awaited<ReturnType<typeof showTeam>>;

test.each<[string, string, (page: Team) => unknown, (page: Team) => unknown, object]>([
  [
    "a save during an action",
    "Celebrate",
    ({ ada, celebrate }) => celebrate(ada),
    ({ ada, save }) => save(ada, "Al"),
    { Name: "Al", Age: 31 },
  ],
  [
    "an action during another one",
    "Celebrate",
    ({ ada, celebrate }) => celebrate(ada),
    ({ ada, celebrate }) => celebrate(ada),
    { Age: 32 },
  ],
  [
    "an action during a save",
    "PATCH",
    ({ ada, save }) => save(ada, "Al"),
    ({ ada, celebrate }) => celebrate(ada, "$direct"),
    { Name: "Al", Age: 31 },
  ],
  [
    "a team's action during a member's save",
    "PATCH",
    ({ ada, save }) => save(ada, "Al"),
    ({ team, celebrate }) => celebrate(team),
    { Name: "Al", feasts: 1 },
  ],
  [
    "a team's save during a member's save",
    "PATCH",
    ({ ada, save }) => save(ada, "Al"),
    ({ team, save }) => save(team, "Go"),
    { Name: "Al", Motto: "Go" },
  ],
  [
    "a team's action during a member's deletion",
    "DELETE",
    ({ team }) => team.getRows()[1].getBindingContext().delete("$auto"),
    ({ team, celebrate }) => celebrate(team),
    { feasts: 1 },
  ],
])("nobody is told of a conflict by %s", async (_name, request, first, second, result) => {
  for (const isTerse of [false, true]) {
    const page = await showTeam();
    const { service, messages, stored, asked } = page;
    await service.call("setTerse", isTerse);
    await service.hold(request);
    const ended = [first(page)];
    await asked(request);
    ended.push(second(page));
    await service.release();
    await Promise.all(ended);
    expect([await stored(), messages()]).toMatchObject([result, []]);
  }
});

test.each<[string, (page: Team) => unknown, string, (page: Team) => unknown, object]>([
  [
    "an action",
    ({ ada, celebrate }) => celebrate(ada),
    "EMPLOYEES('1') ",
    ({ ada, celebrate }) => celebrate(ada),
    { Age: 32 },
  ],
  [
    "an action",
    ({ ada, celebrate }) => celebrate(ada),
    "EMPLOYEES('1') ",
    ({ ada, save }) => save(ada, "Al"),
    { Age: 31, Name: "Al" },
  ],
  [
    "a member's save",
    ({ ada, save }) => save(ada, "Al"),
    "TEAMS('T1') ",
    ({ team, celebrate }) => celebrate(team),
    { Name: "Al", feasts: 1 },
  ],
])("after %s nobody is told of a conflict, though what has changed is still being read", async (...given) => {
  const [, first, read, second, result] = given;
  const page = await showTeam();
  const { service, messages, stored } = page;
  await service.call("setTerse", true);
  await service.hold(read);
  await first(page);
  const ended = second(page);
  await service.release();
  await ended;
  expect([await stored(), messages()]).toMatchObject([result, []]);
});

test("what is typed and done in one save is stored as a whole, or not at all", async () => {
  const page = await showTeam();
  const { ada, celebrate, service, messages, model, stored } = page;
  ada.setText("Al");
  const action = celebrate(ada, "edit");
  const next = celebrate(ada, "edit");
  await service.call("edit", "EMPLOYEES('1')", { Age: 50 });
  await model.submitBatch("edit");
  expect(await Promise.allSettled([action, next])).toMatchObject([{ status: "rejected" }, { status: "rejected" }]);
  expect([await stored(), messages()]).toMatchObject([{ Name: "Ada", Age: 50 }, ["Changed by somebody else"]]);
  await Promise.all([celebrate(ada, "edit"), celebrate(ada, "edit"), model.submitBatch("edit")]);
  expect([await stored(), messages().length]).toMatchObject([{ Name: "Al", Age: 52 }, 1]);
});

test.each(["a save", "an action"])("after %s whose answer was lost, an action is no conflict", async (what) => {
  const { ada, celebrate, save, service, messages, stored } = await showTeam();
  await service.lose(what === "a save" ? "PATCH" : "Celebrate");
  await (what === "a save" ? save(ada, "Al") : celebrate(ada)).catch(() => {});
  expect(messages()).toEqual(["Network error"]);
  const { Age } = await stored();
  await celebrate(ada);
  expect([await stored(), messages().length]).toMatchObject([{ Age: Age + 1 }, 1]);
});

test("a list that was asked for before an action, and comes after it, takes nothing back", async () => {
  const { ada, celebrate, create, model, service, messages, save } = await showTeam();
  const age = create({ text: "{Age}", bindingContexts: ada.getBindingContext() });
  await service.hold("TEAMS('T1')");
  model.refresh();
  await until(async () => expect(String(await service.requests()).match(/GET TEAMS/g)).toHaveLength(2));
  await celebrate(ada);
  await service.release();
  await save(ada, "Al");
  expect([age.getText(), messages()]).toEqual(["31", []]);
});

test("what an action makes of a field that is being edited is nobody else's doing", async () => {
  const { ada, celebrate, create, model, messages, stored } = await showTeam();
  const age = create({ text: "{Age}", bindingContexts: ada.getBindingContext() });
  age.setText(40);
  await celebrate(ada);
  await model.submitBatch("edit");
  expect([await stored(), messages()]).toMatchObject([{ Age: 40 }, []]);
});
