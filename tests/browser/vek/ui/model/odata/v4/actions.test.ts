/*
 * Checks what an OData V4 model does when actions, saves, deletions and reads of a team and its
 * members overlap: what is carried out, what is refused as somebody else's change, and what is on
 * show afterwards. Most tests open a page with showTeam, hold back or lose chosen requests at the
 * service, act meanwhile, and then compare the stored records with the messages told. A member's
 * change alters its team, too, so the model has to tell the effects of its user's own changes from
 * those of a colleague's. Holds are set before the requests that they are meant for, and released
 * before anything that waits for them is awaited.
 */
import Sorter from "vek/ui/model/Sorter";
import { expect, test, vi } from "vitest";
import { type Any, connect, Row, textsOf, until } from "./company";

/**
 * Without parameters, the list can live on what its parent has expanded. A parameter such as
 * $orderby makes it send a request of its own, and showTeam uses that to have the members read
 * apart from the team.
 */
const members = (parameters?: object) => ({
  path: "Members",
  parameters,
  template: new Row({ text: "{Name}" }),
  templateShareable: false,
});

/** A team with its members, who can celebrate as it can. A change of a member changes the team, too. */
async function showTeam(parameters: object = {}, description = "", areReadAlone = false) {
  // Entries wait in the group "edit" until that is submitted, so a test decides when they leave.
  // The parameters come last and can replace the group: with "$auto", an entry is sent without a
  // submit.
  const connection = connect({ updateGroupId: "edit", ...parameters });
  const { create, model, service } = connection;
  await service.call("addUp");
  if (description) await service.call("describe", description);
  const rows = members(areReadAlone ? { $orderby: "ID" } : undefined);
  const bindingInfo = { path: "/TEAMS('T1')", ...(!areReadAlone && { parameters: { $expand: "Members" } }) };
  const team = create({ text: "{Motto}", rows }).bindObject(bindingInfo);
  await until(() => expect(textsOf(team)[0]).toBe("Ada"));
  const [ada] = team.getRows();
  // Each celebration that is carried out adds one year. Ada starts at 30, so one makes her 31 and
  // two make her 32. The team has no Age before its first celebration, which makes it 1; the tests
  // call that number feasts. Without a group, the action goes in the model's default one.
  const celebrate = (who: Any, group?: string) =>
    model.bindContext("hr.Celebrate(...)", who.getBindingContext()).setParameter("Years", 1).execute(group);
  // Needs a page whose update group is still "edit", since that is the group submitted here. It
  // also sends whatever else is waiting there, such as a Motto typed before.
  const save = (who: Any, text: string) => {
    who.setText(text);
    return model.submitBatch("edit");
  };
  // Asks the service itself, past the model, so that the result tells what was really stored and
  // not what is on show. Both records have an Age, hence the other name for the team's.
  const stored = async () => {
    const [{ Motto, Age: feasts }, { Name, Age }] = await Promise.all(
      ["TEAMS('T1')", "EMPLOYEES('1')"].map((path) => service.call("edit", path)),
    );
    return { Motto, feasts, Name, Age };
  };
  // Looks through the whole log, so a text that an earlier request has left there ends the wait at
  // once. The log is turned into JSON, in which quotation marks inside a string are escaped; the
  // searched text needs the same, or '"Name":null' would never be found.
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
  // Both modes need a fresh page, because the changes of the first run stay stored: a second
  // celebration on the same data would give 32 where the table expects 31.
  for (const isTerse of [false, true]) {
    const page = await showTeam();
    const { service, messages, stored, asked } = page;
    await service.call("setTerse", isTerse);
    await service.hold(request);
    const ended = [first(page)];
    // The second change may start only when the service has got the first request. Otherwise both
    // could leave together, and nothing would overlap.
    await asked(request);
    ended.push(second(page));
    await service.release();

    await Promise.all(ended);
    // toMatchObject compares just the properties that the table names, so a case can leave out
    // what doesn't matter to it. The empty array for the messages does count: one message is
    // enough to fail.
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
    "/TEAMS('T1') ",
    ({ team, celebrate }) => celebrate(team),
    { Name: "Al", feasts: 1 },
  ],
])("after %s nobody is told of a conflict, though what has changed is still being read", async (...given) => {
  const [, first, read, second, result] = given;
  const page = await showTeam();
  const { service, messages, stored } = page;
  await service.call("setTerse", true);
  // Here the first change is awaited, and what is held is the read that follows it. The blank at
  // the end of the text keeps it from fitting a longer address, such as one that goes on with
  // "?$expand" after the key.
  await service.hold(read);
  await first(page);
  const ended = second(page);
  await service.release();
  await ended;
  expect([await stored(), messages()]).toMatchObject([result, []]);
});

test.each<[string, (page: Team) => Promise<unknown>, string]>([
  ["a save", ({ ada, save }) => save(ada, "Al "), "Al,Ben,Cy"],
  [
    "a save",
    ({ ada, save, team }) => {
      // The team has an entry of its own that leaves in the same submit. It must not keep the
      // team's name, which the member's save changes, from being brought up to date.
      team.setText("Go");
      return save(ada, "Al ");
    },
    "Al,Ben,Cy",
  ],
  ["an action", ({ ada, celebrate }) => celebrate(ada, "$auto"), "Ada,Ben,Cy"],
  ["a deletion", ({ ada }) => ada.getBindingContext().delete("$auto"), "Ben,Cy"],
])("what %s of a member changes of the team is on show as soon as the member's own change", async (_, act, rows) => {
  const page = await showTeam();
  const { create, service, team } = page;
  const name = create({ text: "{Name}", bindingContexts: team.getBindingContext() });
  expect(name.getText()).toBe("Team T1");
  // This hold isn't released, and the check below doesn't wait. The name and the rows have to be
  // right as soon as the member's change has ended, without a later read of the team to help.
  await service.holdAll("/TEAMS('T1')");
  await act(page);
  expect([name.getText(), textsOf(team).join()]).toEqual(["Team T1+", rows]);
});

test("a save that is answered late takes back nothing that a list has told of the team since", async () => {
  const { create, service, team, ada, save, asked } = await showTeam();
  const name = create({ text: "{Name}", bindingContexts: team.getBindingContext() });
  // The list's read is to be carried out after the colleague's edit, so that it brings "Theirs".
  // The save is carried out before that edit, and its answer is held until the list is on show.
  // What it says of the team is then the older state, though it arrives last.
  await service.delay("GET TEAMS?");
  create({ rows: { path: "/TEAMS", template: new Row({ text: "{Name}" }), templateShareable: false } });
  await service.hold("PATCH");
  const saved = save(ada, "Al");
  await asked("PATCH");
  await service.call("edit", "TEAMS('T1')", { Name: "Theirs" });
  await service.release("GET TEAMS?");
  await until(() => expect(name.getText()).toBe("Theirs"));
  await service.release();
  await saved;
  expect(name.getText()).toBe("Theirs");
});

test("what is typed and done in one save is stored as a whole, or not at all", async () => {
  const page = await showTeam();
  const { ada, celebrate, service, messages, model, stored } = page;
  ada.setText("Al");
  // Both actions join the waiting entry in the group "edit" and leave with it. allSettled takes
  // the promises before the submit, so their rejections are already handled when they come.
  const ends = Promise.allSettled([celebrate(ada, "edit"), celebrate(ada, "edit")]);
  // A colleague's change to the same record makes all three parts fail: the name stays Ada, and
  // the Age stays 50 without a year added.
  await service.call("edit", "EMPLOYEES('1')", { Age: 50 });
  await model.submitBatch("edit");
  expect(await ends).toMatchObject([{ status: "rejected" }, { status: "rejected" }]);
  expect([await stored(), messages()]).toMatchObject([
    { Name: "Ada", Age: 50 },
    [expect.stringMatching(/somebody else/i)],
  ]);
  // The second attempt has to start from the record as it is now. "Al" isn't typed again: the
  // refused entry is still waiting and goes with the next submit. The two actions then make 50
  // into 52, and the number of messages stays at 1.
  await until(() => expect(ada.getBindingContext().getProperty("Age")).toBe(50));
  await Promise.all([celebrate(ada, "edit"), celebrate(ada, "edit"), model.submitBatch("edit")]);
  expect([await stored(), messages().length]).toMatchObject([{ Name: "Al", Age: 52 }, 1]);
});

test.each(["a save", "an action"])("after %s whose answer was lost, an action is no conflict", async (what) => {
  const { ada, celebrate, save, service, messages, stored } = await showTeam();
  await service.lose(what === "a save" ? "PATCH" : "Celebrate");
  await (what === "a save" ? save(ada, "Al") : celebrate(ada)).catch(() => {});
  // A save that has arrived is stored, whatever has become of its answer.
  const told = what === "a save" ? [] : [expect.stringMatching("isn't known whether this was carried out")];
  expect(messages()).toEqual(told);
  // The Age is read from the service, so that one check fits both cases. The wait makes sure that
  // the model has caught up with it; then one more celebration must add exactly one year and bring
  // no new message.
  const { Age } = await stored();
  await until(() => expect(ada.getBindingContext().getProperty("Age")).toBe(Age));
  await celebrate(ada);
  expect([await stored(), messages()]).toMatchObject([{ Age: Age + 1 }, told]);
});

test.each<[string, (page: Team) => Promise<unknown>]>([
  ["an action", ({ ada, celebrate }) => celebrate(ada)],
  [
    "an action with a save",
    ({ ada, celebrate, model }) => Promise.all([celebrate(ada, "edit"), model.submitBatch("edit")]),
  ],
  ["a deletion", ({ ada }) => ada.getBindingContext().delete("$auto")],
])("while nobody knows whether a save was stored, %s waits for another attempt, and is no conflict", async (_, act) => {
  const page = await showTeam();
  const { ada, save, service, messages, stored } = page;
  // With the save's answer, the reads that could tell what has become of it are lost, too. The
  // further loss below makes the first attempt of the action or the deletion fail.
  for (const text of ["PATCH", "('1')", "('T1')"]) await service.lose(text);
  await save(ada, "Al").catch(() => {});
  await service.lose("('1')");
  await expect(act(page)).rejects.toThrow();
  // The save did arrive, as the name shows, but the Age is still 30: the failed attempt must not
  // have carried out the action. The second attempt gets through without a conflict. The messages
  // are compared as a set, because the same one may be told several times.
  expect(await stored()).toMatchObject({ Name: "Al", Age: 30 });
  await act(page);
  expect(new Set(messages())).toEqual(new Set([expect.stringMatching("There is no connection")]));
});

test.each([
  ["a save", 401, "Your session has ended."],
  ["a save", 502, "The service is busy."],
  ["an action", 502, "There was no answer from the service, so it isn't known"],
  ["an action", 503, "The service is busy."],
])(
  "what a gateway says in the place of the service is told as what it means for %s (%i)",
  async (what, status, text) => {
    // The same 502 has two meanings. After a save it is told as a busy service, but after an
    // action it stays open whether that was carried out, and pressing again might count twice. A
    // 503 leaves no such doubt, so the action is told as the save is.
    const { ada, celebrate, save, service, messages } = await showTeam();
    await service.call("rig", what === "a save" ? "PATCH" : "Celebrate", status);
    await (what === "a save" ? save(ada, "Al") : celebrate(ada)).catch(() => {});
    await until(() => expect(messages()).toEqual([expect.stringMatching(text)]));
  },
);

test.each([
  ["edit", "$auto", "ada"],
  ["$auto", "$direct", "team"],
  ["$direct", "$auto", "team"],
] as const)("no action goes without an entry that is refused meanwhile: %s, then %s", async (group, other, who) => {
  const page = await showTeam({ updateGroupId: group });
  const { ada, celebrate, model, service, messages, stored, asked } = page;
  const enter = (name: string) => {
    ada.setText(name);
    // Gives the promise of the submit for "edit", and false for the other groups, where setting
    // the text is enough. Awaiting false waits for nothing, which is why the corrected name is
    // looked for with until further down.
    return group === "edit" && model.submitBatch(group);
  };
  // An emptied field is sent as null, and that is the text by which the request is caught. Its
  // refusal is held back, so the action is called while nobody knows yet that the entry will fail.
  await service.hold('"Name":null');
  enter("");
  await asked('"Name":null');
  // The expectation is attached before the release; a rejection that came earlier would be
  // reported as unhandled. The action fails with the entry's own message, and that is told once,
  // not a second time for the action.
  const refused = expect(celebrate(page[who], other)).rejects.toThrow("A name is needed");
  await service.release();
  await refused;
  expect([await stored(), messages()]).toMatchObject([
    { Age: 30, feasts: undefined, Name: "Ada" },
    ["A name is needed"],
  ]);
  await enter("Al");
  await until(async () => expect((await stored()).Name).toBe("Al"));
  await celebrate(page[who], other);
  expect(await stored()).toMatchObject({ Name: "Al", ...(who === "ada" ? { Age: 31 } : { feasts: 1 }) });
});

test.each(["$auto", "$direct"])(
  "an action doesn't overtake the entry that it is called with: group %s",
  async (group) => {
    const { team, ada, celebrate, requests, messages, stored } = await showTeam({ updateGroupId: "$auto" });
    ada.setText("Al");
    // Nothing is awaited between the entry and the action. In "$direct" the action doesn't travel
    // in the entry's batch, so the model itself has to let the entry go first.
    await celebrate(team, group);
    expect([await stored(), messages()]).toMatchObject([{ Name: "Al", feasts: 1 }, []]);
    const all = JSON.stringify(await requests());
    expect(all.indexOf("PATCH")).toBeLessThan(all.indexOf("POST"));
  },
);

/**
 * Each line holds the end of a phrase, the model's update group, the group of the action that
 * follows, and the own change. The test awaits what the change returns. Where void drops the
 * promise, the action starts while the change is still on its way; where the promise is returned,
 * the change has ended before.
 */
const OWN_CHANGES: [string, string, string, (page: Team) => unknown][] = [
  ["is being saved", "edit", "$auto", ({ ada, save }) => void save(ada, "Al")],
  ["has been saved", "edit", "$direct", ({ ada, save }) => save(ada, "Al")],
  ["is about to leave", "$auto", "$auto", ({ ada }) => ada.setText("Al")],
  ["is to leave before", "$auto", "$direct", ({ ada }) => ada.setText("Al")],
  ["is a deletion", "edit", "$auto", ({ ada }) => void ada.getBindingContext().delete("$auto")],
  ["is an action", "edit", "$auto", ({ ada, celebrate }) => celebrate(ada)],
];

test.each(OWN_CHANGES.flatMap((change) => [false, true].map((isTerse) => [...change, isTerse] as const)))(
  "no action approves a colleague's change unseen where an own one %s: group %s, then %s",
  async (_name, group, other, change, isTerse) => {
    const page = await showTeam({ updateGroupId: group });
    const { team, celebrate, service, messages } = page;
    const feasts = async () => (await service.call("edit", "TEAMS('T1')")).Age;
    await service.call("setTerse", isTerse);
    // The colleague's change has two parts: a member's new name, and an edit of the team without
    // values, which stands for the team changing along with its member. The page has seen neither
    // when the own change starts.
    await service.call("edit", "EMPLOYEES('2')", { Name: "Bea" });
    await service.call("edit", "TEAMS('T1')", {});
    await change(page);
    await expect(celebrate(team, other)).rejects.toThrow(/somebody else/i);
    // The refusal must come together with its reason: Bea is expected on show without a further
    // wait. The list may lack Ada, whom one of the changes deletes, so only Bea is looked for.
    // Then the same action is an informed decision and makes the feasts 1.
    expect([textsOf(team), messages()]).toEqual([
      expect.arrayContaining(["Bea"]),
      [expect.stringMatching(/somebody else/i)],
    ]);
    expect(await feasts()).toBeUndefined();
    await celebrate(team, other);
    expect(await feasts()).toBe(1);
  },
);

test.each([
  ["a member, in a list that is read by itself", true, "EMPLOYEES('2')", "Name"],
  ["the team itself", false, "TEAMS('T1')", "Motto"],
])("an action after an own change is refused only if somebody else has changed %s", async (...given) => {
  const [, areReadAlone, changed, property] = given;
  const { team, ada, celebrate, save, model, service } = await showTeam({}, "", areReadAlone);
  // Looks in the team's own text as well as in the members', since the changed property is a Motto
  // in one case and a Name in the other.
  const see = (text: string) => until(() => expect([team.getText(), ...textsOf(team)]).toContain(text));
  /** A colleague's change comes before the action does, but after the action has left. */
  const changeDuring = async (text: string, act: () => Promise<unknown>) => {
    await service.delay("Celebrate");
    // The spy has no implementation of its own, so requests still go out. It tells that the action
    // has left the browser while the service is made to wait with it. It is removed again at once,
    // so that the calls seen are those of this action.
    const sent = vi.spyOn(XMLHttpRequest.prototype, "send");
    const ended = Promise.allSettled([act()]);
    await until(() => expect(String(sent.mock.calls)).toContain("Celebrate"));
    sent.mockRestore();
    await service.call("edit", changed, { [property]: text });
    await service.call("edit", "TEAMS('T1')", {});
    await service.release();
    expect(await ended).toMatchObject([{ reason: { message: "Changed by somebody else" } }]);
    await see(text);
  };
  const feasts = async () => (await service.call("edit", "TEAMS('T1')")).Age;
  await save(ada, "Al");
  await celebrate(team);
  await save(ada, "Alma");
  await changeDuring("Bea", () => celebrate(team));
  await celebrate(team);
  // The first celebration made 1, the one during the colleague's change was refused, and the
  // repeated one made 2. A refusal that had counted all the same would show as 3 here.
  expect(await feasts()).toBe(2);

  // The service carries out both together, so the action has no ETag of its own.
  const saveBoth = () => {
    ada.setText("Al");
    return Promise.all([celebrate(team, "edit"), model.submitBatch("edit")]);
  };
  await service.holdAll("TEAMS");
  await service.call("edit", changed, { [property]: "Bo" });
  await service.call("edit", "TEAMS('T1')", {});
  // The refused attempt leaves the feasts at 2. After "Bo" is on show, the same entry and action
  // go together once more and make 3.
  const refused = expect(saveBoth()).rejects.toThrow("Somebody else");
  await service.release();
  await refused;
  expect(await feasts()).toBe(2);
  await see("Bo");
  await saveBoth();
  expect(await feasts()).toBe(3);
});

test.each(["before", "after"])(
  "where nobody could read what an action has made of a record, the next one approves nothing unseen: called %s its answer",
  async (moment) => {
    const { ada, celebrate, service, stored, asked } = await showTeam();
    await service.call("setTerse", true);
    await service.hold("Celebrate");
    await service.lose("EMPLOYEES('1') ");
    // The team tells the same.
    await service.hold("$expand");
    const first = celebrate(ada);
    await asked("Celebrate");
    await service.call("edit", "EMPLOYEES('1')", { Name: "Theirs" });
    // In the case "before", the second action is called while the first has no answer yet.
    // Otherwise this is false, and the call is made right after the first one has ended.
    const early = moment === "before" && celebrate(ada);
    const answered = service.release("Celebrate");
    await first;
    // At once: a later one would read it anew.
    await expect(early || celebrate(ada)).rejects.toThrow("Network error");
    await answered;
    // The lost read made the attempt above fail, since nobody could tell what the record had
    // become. This attempt can read it, finds the colleague's "Theirs", and must be refused for
    // that instead.
    const next = expect(celebrate(ada)).rejects.toThrow(/somebody else/i);
    await service.release();
    await next;
    // 30 and one year: the first action was carried out, and neither of the two refused ones was.
    // The last one goes through once "Theirs" is on show, and makes 32.
    expect(await stored()).toMatchObject({ Name: "Theirs", Age: 31 });
    await until(() => expect(ada.getText()).toBe("Theirs"));
    await celebrate(ada);
    expect(await stored()).toMatchObject({ Age: 32 });
  },
);

test("who saves and approves at one press isn't refused for what the service has made of his save", async () => {
  const { team, ada, celebrate, save, stored, create } = await showTeam();
  const name = create({ text: "{Name}", bindingContexts: team.getBindingContext() });
  await save(ada, "Al");
  await until(() => expect(name.getText()).toBe("Team T1+"));
  await celebrate(team);
  expect(await stored()).toMatchObject({ Name: "Al", feasts: 1 });
});

test("who approves a row, and opens its details while that waits for a save, has decided without them", async () => {
  const { create, model, service } = connect({ updateGroupId: "edit" });
  const template = new Row({ text: "{Motto}" });
  const list = create({ rows: { path: "/TEAMS", template, templateShareable: false } });
  await until(() => expect(list.getRows().length).toBeGreaterThan(0));
  const [team] = list.getRows();
  await service.hold("PATCH");
  team.setText("Go");
  const saved = model.submitBatch("edit");
  // The press comes while the team's save is held, so the action has to wait behind it. What the
  // user knew at this moment is what he has decided upon.
  const done = model.bindContext("hr.Celebrate(...)", team.getBindingContext()).setParameter("Years", 1).execute();
  // The details are opened after the press, and their members arrive while the action still waits.
  // They mustn't count as something that he should have seen, so the action is carried out and the
  // Age becomes 1.
  const details = create({ rows: members({ $orderby: "ID" }), bindingContexts: team.getBindingContext() });
  await until(() => expect(textsOf(details)).toContain("Ada"));
  await service.release();
  await Promise.all([saved, done]);
  expect(await service.call("edit", "TEAMS('T1')")).toMatchObject({ Motto: "Go", Age: 1 });
});

test("an action approves nothing that comes with a refresh after the press, though an own save has come in between", async () => {
  const { team, ada, celebrate, model, service, requests, asked } = await showTeam();
  await service.hold("Celebrate");
  const earlier = celebrate(ada);
  await asked("Celebrate");
  ada.setText("Al");
  team.setText("Go");
  const saved = model.submitBatch("edit");
  // The colleague's edit comes after the own entries have been submitted and before the refresh.
  // The refresh thus brings a name that wasn't on show when the team's action was pressed.
  await service.call("edit", "TEAMS('T1')", { Name: "Rivals" });
  await service.hold("GET TEAMS");
  model.refresh();
  await until(async () => expect(JSON.stringify(await requests()).match(/GET TEAMS/g)).toHaveLength(2));
  const approved = celebrate(team);
  // The action may be refused long before the expectation below looks at it. This handler keeps
  // the rejection from being reported as unhandled, and the promise itself still rejects.
  approved.catch(() => {});
  await service.release("GET TEAMS");
  // "Rivals" has to be on show while the action is still waiting. That it can be seen now doesn't
  // help: the press came before, so the action must be refused, whereas the own Motto is stored.
  await until(() => expect(team.getBindingContext().getProperty("Name")).toBe("Rivals"));
  await service.release();
  await Promise.all([earlier, saved]);
  await expect(approved).rejects.toThrow(/somebody else/i);
  const { Motto, Age: feasts } = await service.call("edit", "TEAMS('T1')");
  expect([Motto, feasts]).toEqual(["Go", undefined]);
});

test("what somebody else has changed in a row's own list is in an action's way only until it is on show", async () => {
  const { team, ada, celebrate, create, save, service } = await showTeam();
  const template = new Row({ text: "{Name}" });
  // The path leads from a member back to his team and down to its members. The same people are
  // thus in a second list with a request of its own, which can be behind the first.
  const rows = { path: "Team/Members", parameters: { $orderby: "ID" }, template, templateShareable: false };
  const colleagues = create({ rows, bindingContexts: team.getRows()[1].getBindingContext() });
  await until(() => expect(textsOf(colleagues)).toContain("Cy"));
  await service.call("edit", "EMPLOYEES('3')", { Name: "Cleo" });
  await service.call("edit", "TEAMS('T1')", {});
  await save(ada, "Al");
  await expect(celebrate(team)).rejects.toThrow(/somebody else/i);
  await until(() => expect(textsOf(colleagues)).toContain("Cleo"));
  await celebrate(team);
  expect((await service.call("edit", "TEAMS('T1')")).Age).toBe(1);
});

test("rows that a list has jumped over are in no action's way", async () => {
  const { team, ada, celebrate, model, save, service } = await showTeam();
  const list = model.bindList("Members", team.getBindingContext(), [], [], { $orderby: "ID" });
  // Row 0 is read, then row 2, and row 1 is never asked for. The action must neither wait for that
  // gap nor take it for something unseen.
  for (const at of [0, 2]) await until(() => expect(list.getContexts(at, 1)).toHaveLength(1));
  await save(ada, "Al");
  await celebrate(team);
  expect((await service.call("edit", "TEAMS('T1')")).Age).toBe(1);
});

test.each([
  ["no read brings", undefined, () => {}],
  ["nobody has looked at since it was sorted", { $orderby: "ID" }, (list: Any) => list.sort(new Sorter("Name"))],
])("an action and a deletion wait for no list that %s", async (_, parameters, arrange) => {
  const { create, model, requests, service } = connect({ updateGroupId: "edit" });
  const form = create({ text: "{Name}" }).bindObject("/TEAMS('T1')");
  await until(() => expect(form.getText()).toBe("Team T1"));
  const team = form.getBindingContext();
  const list = model.bindList("Members", team, [], [], parameters);
  list.getContexts(0, 3);
  // The first list asks for rows that no request brings, as the form doesn't expand them. What is
  // awaited is therefore the end of the arrival, not any rows.
  await list._getArrival().whenOver();
  // Sorting makes the rows read so far obsolete, and nobody asks the list for new ones. An action
  // that waited for them would never end, nor would the deletion below.
  arrange(list);
  form.setText("Divers");
  await model.submitBatch("edit");
  await model.bindContext("hr.Celebrate(...)", team).setParameter("Years", 1).execute("$auto");
  expect(await service.call("edit", "TEAMS('T1')")).toMatchObject({ Name: "Divers", Age: 1 });
  await team.delete("$auto");
  expect(String(await requests())).toContain("DELETE TEAMS('T1')");
});

test.each([
  ["ages that it works out", 1],
  ["labels", undefined],
])("what follows from an own change is in no action's way, if the service says so: %s", async (description, feasts) => {
  const { team, ada, celebrate, save, service } = await showTeam({}, description);
  // A colleague changes an Age, and the team with it. If the service describes ages as worked out
  // by itself, this passes as a consequence of the own save, and the action makes 1. With the
  // other description it has to count as somebody else's change, and the feasts stay undefined.
  await service.call("edit", "EMPLOYEES('2')", { Age: 77 });
  await service.call("edit", "TEAMS('T1')", {});
  await save(ada, "Al");
  await celebrate(team).catch(() => {});
  expect((await service.call("edit", "TEAMS('T1')")).Age).toBe(feasts);
});

test("an action that is tried again at once after a conflict still waits for what has changed", async () => {
  const { team, celebrate, service } = await showTeam();
  await service.call("edit", "EMPLOYEES('2')", { Name: "Bea" });
  await service.call("edit", "TEAMS('T1')", {});
  // As long as Bea isn't on show, each press must be refused. Two refusals are the most that is
  // allowed: a third round would start with press at 2 and fail.
  for (let press = 0; !textsOf(team).includes("Bea"); press++) {
    expect(press).toBeLessThan(2);
    await expect(celebrate(team)).rejects.toThrow(/somebody else/i);
  }
  await celebrate(team);
  expect((await service.call("edit", "TEAMS('T1')")).Age).toBe(1);
});

test.each([
  ["nobody else", undefined, 1],
  ["somebody else", "Theirs", undefined],
])(
  "what an action has just added is in no other's way before it is on show, if %s has changed it",
  async (...given) => {
    const [, name, feasts] = given;
    const { team, celebrate, model, service } = await showTeam();
    // Keeps the team's expanded members from coming in, so the person added below isn't on show
    // yet when the next action is called.
    await service.holdAll("$expand=Members");
    await model.bindContext("hr.Hire(...)", team.getBindingContext()).setParameter("Name", "Zoe").execute("$auto");
    if (name) await service.call("edit", "EMPLOYEES('T1')", { Name: name });
    // Any change of a member changes the team, too.
    if (name) await service.call("edit", "TEAMS('T1')", {});
    // Whether this is refused depends on the case, so a rejection is swallowed, and the stored
    // number decides: 1 if nobody touched the new member, undefined if a colleague renamed her.
    const ended = celebrate(team).catch(() => {});
    await service.release();
    await ended;
    expect((await service.call("edit", "TEAMS('T1')")).Age).toBe(feasts);
  },
);

test("an action goes with an entry that has been corrected before", async () => {
  const { team, ada, celebrate, service, stored, asked } = await showTeam({ updateGroupId: "$auto" });
  await service.hold('"Name":null');
  ada.setText("");
  await asked('"Name":null');
  // The corrected name is typed while the refusal of the empty one is still held. The action has
  // to wait for the newer entry and must not fail with the older one.
  ada.setText("Al");
  const ended = celebrate(team);
  await service.release();
  await ended;
  expect(await stored()).toMatchObject({ Name: "Al", feasts: 1 });
});

test("a list that was asked for before an action, and comes after it, takes nothing back", async () => {
  const { ada, celebrate, create, model, service, messages, save } = await showTeam();
  const age = create({ text: "{Age}", bindingContexts: ada.getBindingContext() });
  await service.hold("TEAMS('T1')");
  model.refresh();
  // One read came from opening the page, the other from the refresh. The second has to be at the
  // service before the action is called, so that its answer still has the Age of 30.
  await until(async () => expect(String(await service.requests()).match(/GET TEAMS/g)).toHaveLength(2));
  await celebrate(ada);
  await service.release();
  // The outdated answer is in by now. This save must go without a conflict, and the field must
  // still show 31, not the 30 that came late.
  await save(ada, "Al");
  expect([age.getText(), messages()]).toEqual(["31", []]);
});

test("what an action makes of a field that is being edited is nobody else's doing", async () => {
  const { ada, celebrate, create, model, messages, stored } = await showTeam();
  const age = create({ text: "{Age}", bindingContexts: ada.getBindingContext() });
  // The 40 is only typed and waits in "edit", while the action makes the stored Age 31. The submit
  // then replaces 31 with 40, and nobody is asked about it, since the 31 came from the user's own
  // action.
  age.setText(40);
  await celebrate(ada);
  await model.submitBatch("edit");
  expect([await stored(), messages()]).toMatchObject([{ Age: 40 }, []]);
});

test.each(["EMPLOYEES('1')", "EMPLOYEES(ID='1')"])(
  "what the answer to an action on %s without an ETag brings from somebody else is replaced by no save unseen",
  async (address) => {
    const { ada, model, messages, save, service, stored } = await showTeam();
    await service.call("trustActions");
    ada.setText("Al");
    await service.call("edit", "EMPLOYEES('1')", { Name: "Theirs" });
    // The action is called by an address, not through the context of the row. Both ways of writing
    // the key have to be recognised as Ada's record, for which "Al" is waiting.
    await model.bindContext(`/${address}/hr.Celebrate(...)`).setParameter("Years", 1).execute("$auto");
    // The save is refused although the action brought the record's latest state, because the user
    // hasn't seen the name in it. The message names "Theirs"; saving once more afterwards is a
    // decision, and goes through.
    await expect(model.submitBatch("edit")).rejects.toThrow("“Theirs”");
    expect([await stored(), messages().length]).toMatchObject([{ Name: "Theirs", Age: 31 }, 1]);
    await save(ada, "Al");
    expect(await stored()).toMatchObject({ Name: "Al" });
  },
);

test.each(["$auto", "$direct"])("who acts before a form has its record waits for that: group %s", async (group) => {
  const { celebrate, create, service, messages, stored } = await showTeam();
  await service.hold("EMPLOYEES('1')");
  // The form has just been bound, and its read is held, so the action has no record to go by yet.
  // It has to wait, which is why the release comes before the promise is awaited.
  const ended = celebrate(create({ text: "{Name}" }).bindObject("/EMPLOYEES('1')"), group);
  await service.release();
  await ended;
  expect([await stored(), messages()]).toMatchObject([{ Age: 31 }, []]);
});

test("a record that an action has created doesn't pass for the one that it was called for", async () => {
  const { create, model, service } = connect({ updateGroupId: "edit" });
  const rows = members();
  const forms = [{}, { $expand: "Members" }].map((parameters) =>
    create({ text: "{Name}", rows }).bindObject({ path: "/TEAMS('T1')", parameters }),
  );
  const [team, withMembers] = forms;
  await until(() => expect([team.getText(), textsOf(withMembers).length]).toEqual(["Team T1", 3]));
  // The answer is the new member, not the team. She is stored under the key T1, as the team is, so
  // the key alone can't tell the two apart. Taken for the team, she would turn the forms' text
  // into "Zoe".
  await model.bindContext("hr.Hire(...)", team.getBindingContext()).setParameter("Name", "Zoe").execute("$auto");
  await until(() => expect(textsOf(withMembers)).toContain("Zoe"));
  expect(forms.map((form) => form.getText())).toEqual(["Team T1", "Team T1"]);
  team.setText("Divers");
  await model.submitBatch("edit");
  expect(await service.call("edit", "TEAMS('T1')")).toMatchObject({ Name: "Divers" });
});

test.each(["EMPLOYEES('1')", "EMPLOYEES(ID='1')", "EMPLOYEES(Name='Ada')", "Me"])(
  "an action is carried out that is pressed before the form on %s has been read",
  async (address) => {
    const { create, model, service, messages, requests } = connect({ updateGroupId: "edit" });
    // The first two letters are enough to catch the form's read: "GET EM" for the three ways to
    // name an employee by a key, and "GET Me" for the last address.
    await service.hold(`GET ${address.slice(0, 2)}`);
    const form = create({ text: "{Age}" }).bindObject(`/${address}`);
    await until(async () => expect(String(await requests())).toContain(`GET ${address.slice(0, 2)}`));
    // Success and failure both become a text. A refused action then fails the check below with its
    // error message, and no rejection is left unhandled meanwhile.
    const done = model
      .bindContext("hr.Celebrate(...)", form.getBindingContext())
      .setParameter("Years", 1)
      .execute("$auto")
      .then(() => "done", String) as Promise<string>;
    await service.release();
    expect(await done).toBe("done");
    await until(() => expect([form.getText(), messages()]).toEqual(["31", []]));
  },
);

test("forms below the result of a function are empty until that is called, and nothing is logged for them", async () => {
  const { create, errors } = connect();
  const parts = ["{Name}", "{City}"].map((text) => create({ text }));
  const found = create({ text: "{Name}", rows: parts }).bindObject("/FindEmployee(...)");
  parts[0].bindObject("Team");
  parts[1].bindObject("Address");
  // A function that hasn't been called has no result to read from. The parts must come to rest
  // with empty texts instead of waiting for one, and leave the log untouched.
  await until(() => expect(parts.map((part) => part.getBinding("text")._isModelReading())).toEqual([false, false]));
  expect([parts.map((part) => part.getText()), errors.mock.calls]).toEqual([["", ""], []]);
  await found.getObjectBinding().setParameter("Name", "Ada").execute();
  await until(() => expect(found.getText()).toBe("Ada"));
});

test.each([true, false])(
  "what an action changes in the items alone is on show at once (read apart: %s)",
  async (areReadAlone) => {
    const { team, celebrate, service } = await showTeam({}, "", areReadAlone);
    // An answer with status 204 has no content, so it can't tell what has changed. The edit of Ada
    // plays the part of the action's effect: the team itself stays as it is, and the members have
    // to be read again all the same.
    await service.call("rig", "hr.Celebrate", 204);
    await service.call("edit", "EMPLOYEES('1')", { Name: "Al" });
    await celebrate(team);
    await until(() => expect(textsOf(team)[0]).toBe("Al"));
  },
);

test("who calls a team's action before it has come with its members hears of nobody else's change", async () => {
  const { team, service, celebrate } = await showTeam();
  await service.hold("GET TEAMS('T2')");
  team.bindObject({ path: "/TEAMS('T2')", parameters: { $expand: "Members" } });
  await until(async () => expect(JSON.stringify(await service.requests())).toContain("TEAMS('T2')"));
  // Called while the read of the other team is still held. The check is the await at the end,
  // which would throw if the members arriving with the team were taken for a colleague's change.
  const called = celebrate(team);
  await service.release();
  await called;
});

test.each(["act", "delete"])(
  "who decides upon a team without members hears of the first one, whom a colleague has just added (%s)",
  async (what) => {
    const { create, model, service } = connect();
    // Moves three people into the first team, which leaves the second without members.
    for (const id of ["4", "5", "6"]) await service.call("edit", `EMPLOYEES('${id}')`, { TeamID: "T1" });
    const teams: Any = create({
      rows: { path: "/TEAMS", template: new Row({ text: "{Name}" }), templateShareable: false },
    });
    const rows = {
      path: "Members",
      template: new Row({ text: "{Name}" }),
      templateShareable: false,
      parameters: { $orderby: "ID" },
    };
    const form: Any = create({ text: "{Name}", rows }).bindObject("/TEAMS('T2')");
    // An empty list might just not have been read yet. The final length makes sure that the user
    // has seen a team without members, and that is what he decides upon.
    await until(() =>
      expect([form.getText(), textsOf(teams).length, form.getBinding("rows").isLengthFinal()]).toEqual([
        "Team T2",
        2,
        true,
      ]),
    );
    expect(textsOf(form)).toEqual([]);
    await service.call("edit", "EMPLOYEES('4')", { TeamID: "T2" });
    await service.call("edit", "TEAMS('T2')", { Motto: "We are one" });
    // The teams are read again; their members are on a slow line.
    await service.hold("Members");
    // The log has read the teams before, so the wait below looks only at what is added after this
    // point.
    const before = JSON.stringify(await service.requests()).length;
    teams.getBinding("rows").refresh();
    await until(async () => expect(JSON.stringify(await service.requests()).slice(before)).toContain("GET TEAMS?"));
    // The other list brings the team's new Motto to the form, while the members are still held.
    // The model now has the team's latest state but not the person who came with it, and must not
    // approve her unseen.
    await until(() => expect(form.getBindingContext().getProperty("Motto")).toBe("We are one"));
    const context = form.getBindingContext();
    const end =
      what === "act"
        ? model.bindContext("hr.Hire(...)", context).setParameter("Name", "New").execute("$auto")
        : context.delete("$auto");
    const told = end.then(
      () => "carried out",
      (error: Any) => error.message,
    );
    // Gives an action or a deletion that doesn't wait for the members the time to be carried out,
    // which the check below would then show.
    await new Promise((resolve) => setTimeout(resolve, 300));
    await service.release();
    expect(await told).toMatch(/somebody else/i);
  },
);

test("what is typed in a team stays there if somebody else deletes a member whose own list is just being read along", async () => {
  const { create, model, service } = connect({ updateGroupId: "edit" });
  await service.call("addUp");
  const list = (path: string, text: string, rows?: Any) => ({
    ...{ path, parameters: { $orderby: text }, templateShareable: true },
    template: new Row({ text: `{${text}}`, rows }),
  });
  // Each member has a list of leaves with a request of its own. With three members and one leave
  // each, the wait below expects three times "x".
  const rows = list("Members", "Name", list("Leaves", "Kind"));
  const team = create({ text: "{Motto}", rows }).bindObject("/TEAMS('T1')");
  await until(() => expect(team.getRows().flatMap(textsOf)).toEqual(["x", "x", "x"]));
  const celebrate = () =>
    model.bindContext("hr.Celebrate(...)", team.getBindingContext()).setParameter("Years", 1).execute();
  await celebrate();
  team.setText("Go");
  // The colleague's deletion must fall between the sending of the reads of the leaves and their
  // being carried out. One of them then asks for a list below a member who no longer exists.
  await service.delay("Leaves");
  const sent = vi.spyOn(XMLHttpRequest.prototype, "send");
  const refused = expect(celebrate()).rejects.toThrow(/somebody else/i);
  await until(() => expect(String(sent.mock.calls)).toContain("Leaves"));
  await service.call("remove", "EMPLOYEES('2')");
  await service.release();
  await refused;
  // Ben is gone, but the Motto typed into the team is still there and can be saved afterwards. The
  // Age of 1 comes from the first celebration; the refused one added nothing.
  expect([team.getText(), textsOf(team)]).toEqual(["Go", ["Ada", "Cy"]]);
  await model.submitBatch("edit");
  expect(await service.call("edit", "TEAMS('T1')")).toMatchObject({ Motto: "Go", Age: 1 });
});

test("an action at a team that stands in a list, too, is carried out, also if each answer has another ETag", async () => {
  const { create, model, requests, service } = connect();
  // With another ETag in each answer, the form and the list know the same team by different ones.
  // A different ETag alone must therefore not be taken for somebody else's change.
  await service.behave("renewETags");
  await service.hold("GET TEAMS('T1') ");
  const team = create({ text: "{Name}", rows: members({ $orderby: "ID" }) }).bindObject("/TEAMS('T1')");
  create({ rows: { ...members(), path: "/TEAMS" } });
  // The members' own read must have left while the team's is held, so that the parts of the page
  // arrive in separate answers.
  await until(async () => expect(String(await requests())).toContain("Members"));
  await service.release();
  await until(() => expect([team.getText(), textsOf(team).length]).toEqual(["Team T1", 3]));
  await model.bindContext("hr.Celebrate(...)", team.getBindingContext()).setParameter("Years", 1).execute("$auto");
  expect(await service.call("edit", "TEAMS('T1')")).toMatchObject({ Age: 1 });
});

test("what an action has made of a team and its members is read once on a slow line, also if each answer has other values and ETags", async () => {
  const { create, model, requests, service } = connect();
  await service.call("setTerse", true);
  await service.behave("renewETags", "renewNames");
  const team = create({ text: "{Age}", rows: members() });
  team.bindObject({ path: "/TEAMS('T1')", parameters: { $expand: "Members" } });
  await until(() => expect(textsOf(team)).toHaveLength(3));
  const { send } = XMLHttpRequest.prototype;
  // Sends each request 50 ms later. It has to be a function with its own this, which is the
  // request, and it calls the send kept before, as the one on the prototype is now the spy.
  vi.spyOn(XMLHttpRequest.prototype, "send").mockImplementation(function (this: XMLHttpRequest, body) {
    setTimeout(() => send.call(this, body), 50);
  });
  await model.bindContext("hr.Celebrate(...)", team.getBindingContext()).setParameter("Years", 1).execute("$auto");
  await until(() => expect(team.getText()).toBe("1"));
  // Time for needless reads to show themselves. If each new value or ETag led to another read, the
  // requests would go on piling up and reach the limit below.
  await new Promise((resolve) => setTimeout(resolve, 700));
  expect((await requests()).length).toBeLessThan(9);
});
