// A service that gives a team and all its members new ETags as soon as one of them is changed.
import { expect, test, vi } from "vitest";
import { createSaver, TIMES } from "../sharedVersions";
import { connect, Row, textsOf, until } from "./company";

async function showTeam({ sharesVersions = true, isApart = false, descriptions = [] as string[] } = {}) {
  const { create, model, service, messages } = connect({ updateGroupId: "edit" });
  await service.call("describe", ...descriptions, ...(isApart ? ["members that go with their team"] : []));
  if (sharesVersions) await service.call("shareVersions");
  const rowsAt = (path: string) => ({
    rows: { path, template: new Row({ text: "{Name}" }), templateShareable: false },
  });
  const form = create({ text: "{Name}", ...(!isApart && rowsAt("Members")) });
  form.bindObject({ path: "/TEAMS('T1')", parameters: isApart ? {} : { $expand: "Members" } });
  const list = isApart ? create(rowsAt("/EMPLOYEES")) : form;
  await until(() => expect([form.getText(), textsOf(list)[0]]).toEqual(["Team T1", "Ada"]));
  const enter = (keys: string[], text: string) => {
    for (const key of keys) (key === "TEAMS('T1')" ? form : list.getRows()[Number(/\d/.exec(key)) - 1]).setText(text);
  };
  const isSaved = async () => {
    const before = messages().length;
    await model.submitBatch("edit").catch(() => {});
    return messages().length === before && !model.hasPendingChanges();
  };
  /** It arrives after `release`, unless it had to be told before what it would replace. */
  const sendSave = async () => {
    await service.delay("PATCH");
    const sent = vi.spyOn(XMLHttpRequest.prototype, "send");
    const saved = isSaved();
    await Promise.race([until(() => expect(String(sent.mock.calls)).toContain("PATCH")), saved]);
    return { saved };
  };
  return { service, model, form, list, enter, isSaved, sendSave, ...createSaver({ service, enter, isSaved }) };
}

const KEYS = ["TEAMS('T1')", "EMPLOYEES('1')", "EMPLOYEES('2')"];

test.each([
  { keys: KEYS.slice(0, 2) },
  { keys: KEYS.slice(1) },
  { keys: KEYS },
  { keys: KEYS.slice(0, 2), isApart: true },
  { keys: KEYS.slice(1), isApart: true },
  { keys: KEYS, isApart: true },
])("$keys can be saved together at once (read apart: $isApart)", async ({ keys, isApart }) => {
  const { enter, isSaved, namesOf, learn } = await showTeam({ isApart });
  expect(await learn(keys)).toBe(1);
  expect(await namesOf(keys)).toEqual(keys.map(() => "First"));
  for (const [i, edited] of [keys, [keys[0]], [keys[1]], keys].entries()) {
    enter(edited, `Then ${i}`);
    expect(await isSaved()).toBe(true);
    expect(await namesOf(edited)).toEqual(edited.map(() => `Then ${i}`));
  }
});

test.each([false, true].flatMap((isApart) => KEYS.flatMap((key) => TIMES.map((time) => ({ key, time, isApart })))))(
  "what a colleague has made of $key $time is not replaced unseen (read apart: $isApart)",
  async ({ key, time, isApart }) => {
    const { service, model, enter, isSaved, sendSave, namesOf, learn } = await showTeam({ isApart });
    const change = () => service.call("edit", key, { Name: "Colleague's" });
    await learn(KEYS);
    if (time === TIMES[2]) {
      enter([KEYS.find((one) => one !== key) as string], "Other");
      expect(await isSaved()).toBe(true);
    }
    enter(time === TIMES[2] ? [key] : KEYS, "Mine");
    if (time !== TIMES[1]) await change();
    const { saved } = await sendSave();
    if (time === TIMES[1]) await change();
    await service.release();
    expect(await saved).toBe(false);
    expect(await namesOf([key])).toEqual(["Colleague's"]);
    expect(model.hasPendingChanges()).toBe(true);
  },
);

test("a service with an ETag for each doesn't pass for such a one after a conflict that could not be looked into", async () => {
  const { service, enter, sendSave, namesOf, learn } = await showTeam({ sharesVersions: false });
  await service.call("edit", KEYS[1], { Age: 50 });
  await service.call("rig", `GET ${KEYS[1]}`, 500);
  await learn(KEYS);
  enter(KEYS, "Mine");
  const { saved } = await sendSave();
  await service.call("edit", KEYS[0], { Name: "Colleague's" });
  await service.release();
  expect(await saved).toBe(false);
  expect(await namesOf([KEYS[0]])).toEqual(["Colleague's"]);
});

test.each(["Celebrate", "PATCH TEAMS('T1')"])(
  "nor does it after %s has been refused for another reason",
  async (refusedOne) => {
    const { create, model, service } = connect({ updateGroupId: "edit" });
    const forms = ["T1", "T2"].map((id) => create({ text: "{Name}" }).bindObject({ path: `/TEAMS('${id}')` }));
    await until(() => expect(forms.map((form) => form.getText())).toEqual(["Team T1", "Team T2"]));
    for (const form of forms) form.setText("Mine");
    await service.call("rig", refusedOne, 412);
    const action = model.bindContext("/EMPLOYEES('1')/hr.Celebrate(...)").setParameter("Years", 1);
    const refused = refusedOne === "Celebrate" && expect(action.execute("edit")).rejects.toThrow("412");
    await model.submitBatch("edit");
    await refused;

    await service.delay("PATCH");
    const sent = vi.spyOn(XMLHttpRequest.prototype, "send");
    const saved = model.submitBatch("edit");
    await until(() => expect(String(sent.mock.calls)).toContain("PATCH"));
    await service.call("edit", "TEAMS('T2')", { Name: "Colleague's" });
    await service.release();
    await saved;
    expect((await service.call("edit", "TEAMS('T2')")).Name).toBe("Colleague's");
  },
);

test("a list that was asked for before a save, and comes after it, has none of its members read one by one", async () => {
  const { service, model, enter, isSaved, learn } = await showTeam();
  await learn(KEYS);
  await service.call("hold", "GET EMPLOYEES?");
  const list = model.bindList("/EMPLOYEES");
  list.attachChange(() => {});
  list.getContexts();
  await until(async () => expect(String(await service.requests())).toContain("GET EMPLOYEES?"));
  enter([KEYS[0]], "Mine");
  expect(await isSaved()).toBe(true);
  await service.release();
  await until(() => expect(list.getContexts()).toHaveLength(6));
  enter([KEYS[0]], "Mine again");
  expect(await isSaved()).toBe(true);
  expect(String(await service.requests())).not.toMatch(/GET EMPLOYEES\('[456]'\)/);
});

test("an action is refused if a colleague has changed another member, also where the members were read apart", async () => {
  const { service, model, form, enter, isSaved } = await showTeam({ sharesVersions: false, isApart: true });
  await service.call("edit", KEYS[2], { Name: "Colleague's" });
  await service.call("edit", KEYS[0], {});
  await service.call("shareVersions");
  enter([KEYS[1]], "Mine");
  expect(await isSaved()).toBe(true);
  const action = model.bindContext("hr.Hire(...)", form.getBindingContext()).setParameter("Name", "Zoe");
  await expect(action.execute("$direct")).rejects.toThrow();
});

test.each([true, false])(
  "a team and a member can be deleted together, though the one's deletion changes the other (read apart: %s)",
  async (isApart) => {
    const descriptions = ["teams' names that it works out"];
    const { service, form, list } = await showTeam({ sharesVersions: false, isApart, descriptions });
    await service.call("addUp");
    const deletions = [list.getRows()[0], form].map((shown) => shown.getBindingContext().delete("$auto"));
    expect(await Promise.all(deletions)).toHaveLength(2);
  },
);
