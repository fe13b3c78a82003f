import type Button from "vek/m/Button";
import type { ChangeDefinition } from "vek/ui/fl/Change";
import LocalConnector from "vek/ui/fl/local/LocalConnector";
import Store from "vek/ui/fl/local/LocalStore";
import FlexUtils from "vek/ui/fl/Utils";
import ODataModel from "vek/ui/model/odata/v2/ODataModel";
import ChangeKeeper from "vek/ui/rta/authoring/ChangeKeeper";
import type BaseCommand from "vek/ui/rta/command/BaseCommand";
import CommandFactory from "vek/ui/rta/command/CommandFactory";
import CompositeCommand from "vek/ui/rta/command/CompositeCommand";
import moveRow from "vek/ui/rta/command/moveRow";
import Stack from "vek/ui/rta/command/Stack";
import type { ChangeData } from "vek/ui/rta/controlAnalyzer/Base";
import ControlAnalyzerFactory from "vek/ui/rta/controlAnalyzer/ControlAnalyzerFactory";
import additions from "vek/ui/rta/ui/additions";
import log from "vek.util.log";
import { expect, test, vi } from "vitest";
import { page, userEvent } from "vitest/browser";
import { startService } from "../../../../odata/client";
import { own } from "../../../show";
import { metadataOf, startApp } from "./app";

async function keyUser() {
  const app = await startApp();
  const { view, byId, partOf, outline } = app;
  view.setModel(own(new ODataModel(startService("suppliers").url))).bindElement("/Suppliers('S-10482')");
  // The annotations come apart from the record.
  await expect.poll(() => outline("smart")).not.toContain("  ");
  const [stack, keeper] = [own(new Stack()), new ChangeKeeper(view)];
  const smartForm = byId("smart");
  const simple = byId("simple");
  const row = (id: string) => byId<VekTypes["vek.ui.comp.smartform.GroupElement"]>(id);
  const run = async (...given: Parameters<typeof CommandFactory.getCommandFor>) => {
    stack.pushAndExecute(CommandFactory.getCommandFor(...given) as BaseCommand);
    await stack.whenExecuted();
  };
  const actions: Record<string, (text: string) => Promise<void>> = {
    set: (newValue) => run(byId("button"), "Property", { propertyName: "text", newValue }),
    hide: async (ids) => {
      const commands = ids.split("+").map((id) => CommandFactory.getCommandFor(partOf(id), "Hide") as BaseCommand);
      stack.pushAndExecute(new CompositeCommand({ commands }));
    },
    group: (ids) => {
      const groupFields = ids.split("+").map(row);
      return run(byId("group"), "Group", { smartForm, source: groupFields[0], index: 0, groupFields });
    },
    ungroup: (id) => run(row(id), "Ungroup", { smartForm }),
    first: async (id) => {
      const group = byId<VekTypes["vek.ui.comp.smartform.Group"]>("group");
      stack.pushAndExecute(moveRow(row(id), group, 0, await metadataOf(group)) as BaseCommand);
    },
    name: async (text) => {
      const metadata = (await metadataOf(simple)).createAggregationDesignTimeMetadata("form");
      await run(simple, "Rename", { renamedElement: partOf("T1"), newValue: text }, metadata);
    },
  };
  return {
    ...app,
    stack,
    look: () => [byId<Button>("button").getText(), outline("simple"), outline("smart")].join(" | "),
    async does(steps: string) {
      for (const [name, text] of steps.split(", ").map((step) => step.split(" "))) await actions[name](text);
    },
    save: () => keeper.save(stack),
    discard: () => keeper.discard(),
    publish: () => keeper.transport(stack),
  };
}

const GONE = { id: "view--former", idIsLocal: true };

test.each([
  ["set Theirs, name Theirs", "set Ours"],
  ["hide T1", "name Ours, hide L1"],
  ["group name+city, set Theirs", "group name+city"],
  ["group name+city", "group city+name"],
])("after another's %j and one's own %j the page shows what the next start does", async (theirs, ours) => {
  const error = vi.spyOn(log, "error").mockReturnThis();
  const [colleague, user] = [await keyUser(), await keyUser()];
  await colleague.does(theirs);
  await colleague.save();
  await user.does(ours);
  await user.publish();
  expect((await keyUser()).look()).toBe(user.look());
  expect(error.mock.calls).toEqual([]);
});

test("what is done while others' changes come in stays on top, and can be undone", async () => {
  const [colleague, user] = [await keyUser(), await keyUser()];
  await colleague.does("set Theirs, group name+city");
  await colleague.save();
  await user.does("set Ours");
  const { create } = LocalConnector;
  vi.spyOn(LocalConnector, "create").mockImplementationOnce(async (definitions) => {
    await user.does("set Later, hide L1");
    return create(definitions);
  });
  await user.publish();
  const start = await keyUser();
  expect(user.look()).toBe(start.look().replace("Ours", "Later").replace("L1 ", ""));
  for (const _ of [1, 2]) user.stack.undo();
  expect(user.look()).toBe(start.look());
});

test("a vendor's change lies under the customer's, also when it comes later, and a restore leaves it", async () => {
  const vendor = await keyUser();
  const customer = await keyUser();
  await customer.does("set Customer");
  await customer.save();
  const layer = vi.spyOn(FlexUtils, "getCurrentLayer").mockReturnValue("VENDOR");
  await vendor.does("set Vendor, name Vendor");
  await vendor.publish();
  layer.mockRestore();
  const seen = "Customer | Vendor L1";
  for (const user of [vendor, await keyUser()]) expect(user.look()).toContain(seen);
  await customer.discard();
  expect((await keyUser()).look()).toContain("Vendor | Vendor L1");
});

test("a reset that the end of its page has cut short is finished at the next start", async () => {
  const user = await keyUser();
  const original = user.look();
  await user.does("set Ours, hide L1, name Ours");
  await user.save();
  const { deleteChange } = LocalConnector;
  vi.spyOn(LocalConnector, "deleteChange")
    .mockImplementationOnce(deleteChange)
    .mockReturnValueOnce(new Promise(() => {}));
  void user.discard();
  await expect.poll(() => Store.getNumChanges()).toBe(2);
  expect((await keyUser()).look()).toBe(original);
  expect(Store.getNumChanges()).toBe(0);
});

test.each<[string, string, (first: ChangeDefinition) => void]>([
  ["group name+city", "the new version has renamed the group", (first) => Object.assign(first, { selector: GONE })],
  [
    "group name+city",
    "it has another field in one of the rows",
    ({ content }) => Object.assign(content.fields[1], { path: "Town", formerPaths: ["Town"] }),
  ],
  ["group name+city", "the page ended while it was stored", (first) => Store.deleteChange(first.fileName)],
])("all of %j is left out where %s", async (step, _, change) => {
  const error = vi.spyOn(log, "error").mockReturnThis();
  const user = await keyUser();
  const original = user.look();
  await user.does(step);
  await user.save();
  expect(user.look()).not.toBe(original);
  const [first] = Store.getChanges().sort((a, b) => (a.position ?? 0) - (b.position ?? 0));
  change(first);
  if (Store.getChange(first.fileName)) Store.saveChange(first.fileName, first);
  expect((await keyUser()).look()).toBe(original);
  expect(error).toHaveBeenCalledOnce();
});

test("of what was hidden in one go, all that the new version still has stays hidden", async () => {
  const error = vi.spyOn(log, "error").mockReturnThis();
  const user = await keyUser();
  await user.does("hide L1+L3");
  await user.save();
  const [first] = Store.getChanges().sort((a, b) => (a.position ?? 0) - (b.position ?? 0));
  Object.assign(first.content, { elementSelector: GONE });
  Store.saveChange(first.fileName, first);
  const { look } = await keyUser();
  expect([look().includes("L1"), look().includes("L3"), error.mock.calls.length]).toEqual([true, false, 1]);
});

test("whose changes don't fit the page any more, since another has restored it, is told so", async () => {
  vi.spyOn(log, "error").mockReturnThis();
  const colleague = await keyUser();
  await colleague.does("group name+city");
  await colleague.save();
  const user = await keyUser();
  await user.does("ungroup smart_Name-City");
  await colleague.discard();
  await user.publish();
  const told = page.getByRole("alertdialog");
  await expect.element(told).toHaveTextContent("Others have changed the page");
  await userEvent.keyboard("{Escape}");
  await expect.element(told).not.toBeInTheDocument();
});

test("a moved field stays in its new group when a new version has renamed the former one", async () => {
  const user = await keyUser();
  await user.does("first city");
  await user.save();
  const [{ content, ...move }] = Store.getChanges();
  const source = { ...(content as { source: object }).source, selector: GONE };
  Store.saveChange(move.fileName, { ...move, selector: GONE, content: { ...content, source } });
  expect((await keyUser()).look()).toBe(user.look());
  expect(user.look()).toContain("G Town");
});

test("rows whose fields the service has named are stored without a text, so that each user reads his own language", async () => {
  const user = await keyUser();
  await user.does("ungroup pair, group smart_Email+smart_Phone");
  const { byId, stack, look } = user;
  const analyzer = ControlAnalyzerFactory.getControlAnalyzerFor(byId("group"));
  await analyzer.prepare();
  const bank = { getBindingContext: () => ({ getObject: () => analyzer.getAvailableElements().Bank }) };
  const change = (await analyzer.createChangeData?.(bank, byId("group"), false, byId("group"))) as ChangeData;
  for (const command of additions([change], byId("group"), byId("group"))) stack.pushAndExecute(command);
  await stack.whenExecuted();
  await user.save();
  await expect.poll(look).toContain("Email/Phone");
  await expect.poll(look).toContain("Bank");
  expect(Store.getChanges().filter(({ texts }) => texts)).toEqual([]);
  const colleague = await keyUser();
  await expect.poll(colleague.look).toBe(look());
});
