// A service that gives a team and all its members new ETags as soon as one of them is changed.
import { expect, test, vi } from "vitest";
import { createSaver, TIMES } from "../sharedVersions";
import { connect, Row, textsOf, until } from "./company";

async function showTeam(sharesVersions = true) {
  const { create, model, service, messages } = connect({ updateGroupId: "edit" });
  if (sharesVersions) await service.call("shareVersions");
  const rows = { path: "Members", template: new Row({ text: "{Name}" }), templateShareable: false };
  const form = create({ text: "{Name}", rows });
  form.bindObject({ path: "/TEAMS('T1')", parameters: { $expand: "Members" } });
  await until(() => expect(textsOf(form)[0]).toBe("Ada"));
  const enter = (keys: string[], text: string) => {
    for (const key of keys) (key === "TEAMS('T1')" ? form : form.getRows()[Number(/\d/.exec(key)) - 1]).setText(text);
  };
  const isSaved = async () => {
    const before = messages().length;
    await model.submitBatch("edit");
    return messages().length === before && !model.hasPendingChanges();
  };
  return { service, model, enter, isSaved, ...createSaver({ service, enter, isSaved }) };
}

const KEYS = ["TEAMS('T1')", "EMPLOYEES('1')", "EMPLOYEES('2')"];

test.each([
  [KEYS.slice(0, 2), 2],
  [KEYS.slice(1), 2],
  [KEYS, 3],
])("%j can be saved together, and at once from then on", async (keys, saves) => {
  const { enter, isSaved, namesOf, learn } = await showTeam();
  expect(await learn(keys)).toBeLessThanOrEqual(saves);
  expect(await namesOf(keys)).toEqual(keys.map(() => "First"));
  for (const [i, edited] of [keys, [keys[0]], [keys[1]], keys].entries()) {
    enter(edited, `Then ${i}`);
    expect(await isSaved()).toBe(true);
    expect(await namesOf(edited)).toEqual(edited.map(() => `Then ${i}`));
  }
});

test.each(KEYS.flatMap((key) => TIMES.map((time) => [key, time])))(
  "what a colleague has made of %s %s is not replaced unseen",
  async (key, time) => {
    const { service, model, enter, isSaved, namesOf, learn } = await showTeam();
    const change = () => service.call("edit", key, { Name: "Colleague's" });
    await learn(KEYS);
    if (time === TIMES[2]) {
      enter([KEYS.find((one) => one !== key) as string], "Other");
      expect(await isSaved()).toBe(true);
    }
    enter(time === TIMES[2] ? [key] : KEYS, "Mine");
    if (time !== TIMES[1]) await change();
    await service.delay("PATCH");
    const seen = (await service.requests()).length;
    const saved = isSaved();
    // The last one is read right before the changes leave.
    if (time === TIMES[1]) {
      await until(async () => expect((await service.requests()).slice(seen)).toHaveLength(4));
      await change();
    }
    await service.release();
    expect(await saved).toBe(false);
    expect(await namesOf([key])).toEqual(["Colleague's"]);
    expect(model.hasPendingChanges()).toBe(true);
  },
);

test("a service with an ETag for each doesn't pass for such a one after a conflict that could not be looked into", async () => {
  const { service, enter, isSaved, namesOf, learn } = await showTeam(false);
  await service.call("edit", KEYS[1], { Age: 50 });
  await service.call("rig", `GET ${KEYS[1]}`, 500);
  await learn(KEYS);
  enter(KEYS, "Mine");
  await service.delay("PATCH");
  const sent = vi.spyOn(XMLHttpRequest.prototype, "send");
  const saved = isSaved();
  await until(() => expect(String(sent.mock.calls)).toContain("PATCH"));
  await service.call("edit", KEYS[0], { Name: "Colleague's" });
  await service.release();
  expect(await saved).toBe(false);
  expect(await namesOf([KEYS[0]])).toEqual(["Colleague's"]);
});
