import Input from "vek/m/Input";
import VBox from "vek/m/VBox";
import { expect, test } from "vitest";
import { userEvent } from "vitest/browser";
import { show } from "../../../../../show";
import { type Any, connect, Row, textsOf, until } from "./company";

/** An employee's team, which comes with the employee, and the ways in which a form can get to its name. */
const WAYS = {
  "a field's own path": () => new VBox({ items: [new Input({ value: "{Team/Name}" })] }),
  "a box on the team": () => new VBox({ items: [new Input({ value: "{Name}" })] }).bindObject("Team"),
};
type Way = keyof typeof WAYS;
const ways = Object.keys(WAYS) as Way[];

/** A form on the first employee, with a field for the name of the team. */
async function showTeam(way: Way) {
  const connection = connect({ updateGroupId: "edit" });
  const { model, service } = connection;
  const box = WAYS[way]();
  const [input] = box.getItems() as Input[];
  const form = show(new VBox({ items: [box] }).setModel(model));
  form.bindObject({ path: "/EMPLOYEES('1')", parameters: { $expand: "Team" } });
  await until(() => expect(input.getValue()).toBe("Team T1"));
  return {
    ...connection,
    box,
    input,
    nameOf: async (id: string) => (await service.call("edit", `TEAMS('${id}')`)).Name,
    changeTeam: (id: string | null) => service.call("edit", "EMPLOYEES('1')", { TeamID: id }),
    async refresh() {
      const isRead = new Promise((resolve) =>
        (form.getObjectBinding() as Any).attachEventOnce("dataReceived", resolve),
      );
      model.refresh();
      await isRead;
      await new Promise((resolve) => setTimeout(resolve, 20));
    },
  };
}

test.each(ways)(
  "a team that came with its employee shows edits made elsewhere, and the other way round: %s",
  async (way) => {
    const { create, model, input, nameOf, messages } = await showTeam(way);
    const teams = create({ rows: { path: "/TEAMS", template: new Row({ text: "{Name}" }), templateShareable: false } });
    const name = create({ text: "{/TEAMS('T1')/Name}" });
    await until(() => expect([textsOf(teams)[0], name.getText()]).toEqual(["Team T1", "Team T1"]));
    const texts = () => [input.getValue(), textsOf(teams)[0], name.getText()];
    teams.getRows()[0].setText("Red");
    expect(texts()).toEqual(["Red", "Red", "Red"]);
    input.setValue("Blue");
    expect(texts()).toEqual(["Blue", "Blue", "Blue"]);
    await model.submitBatch("edit");
    expect([await nameOf("T1"), model.hasPendingChanges(), messages()]).toEqual(["Blue", false, []]);
    teams.getRows()[0].setText("Green");
    model.resetChanges();
    await until(() => expect(texts()).toEqual(["Blue", "Blue", "Blue"]));
  },
);

test.each(ways)(
  "what is typed for a team outlasts reads of its employee, and stays the team's when he leaves it: %s",
  async (way) => {
    const { input, model, nameOf, service, messages, changeTeam, refresh } = await showTeam(way);
    input.focus();
    await userEvent.keyboard("{Control>}a{/Control}Red");
    await service.call("edit", "TEAMS('T1')", { Name: "Theirs" });
    await refresh();
    await userEvent.keyboard("?");
    expect((document.activeElement as HTMLInputElement).value).toBe("Red?");
    await changeTeam("T2");
    await refresh();
    await userEvent.keyboard("!");
    expect(input.getValue()).toBe("Team T2");
    await changeTeam(null);
    await refresh();
    expect(input.getValue()).toBe("");
    await changeTeam("T1");
    await refresh();
    expect(input.getValue()).toBe("Red?");
    await model.submitBatch("edit");
    expect([await nameOf("T1"), await nameOf("T2"), messages()]).toEqual(["Red?", "Team T2", []]);
  },
);

test.each(ways)("what is typed where there is no team reaches none: %s", async (way) => {
  const { input, model, nameOf, messages, changeTeam, refresh } = await showTeam(way);
  await changeTeam(null);
  await refresh();
  input.focus();
  await userEvent.keyboard("Red");
  await changeTeam("T2");
  await refresh();
  await userEvent.keyboard("!");
  expect(input.getValue()).toBe("Team T2");
  await changeTeam(null);
  await refresh();
  input.setValue("Red");
  await until(() => expect(messages().length).toBeGreaterThan(0));
  await changeTeam("T2");
  await refresh();
  await model.submitBatch("edit");
  expect([await nameOf("T2"), input.getValue(), model.hasPendingChanges()]).toEqual(["Team T2", "Team T2", false]);
});

test("a team that is deleted by way of its employee leaves the form, and can be followed by another", async () => {
  const { box, input, model, service, changeTeam, refresh, messages } = await showTeam("a box on the team");
  await (box.getBindingContext() as Any).delete("$auto");
  await until(() => expect(input.getValue()).toBe(""));
  expect((await service.requests()).at(-1)).toEqual(["DELETE TEAMS('T1')"]);
  await changeTeam("T2");
  await refresh();
  await until(() => expect(input.getValue()).toBe("Team T2"));
  expect([model.hasPendingChanges(), messages()]).toEqual([false, []]);
});
