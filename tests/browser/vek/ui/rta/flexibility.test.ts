import type Button from "vek/m/Button";
import ComponentContainer from "vek/ui/core/ComponentContainer";
import HTML from "vek/ui/core/HTML";
import type View from "vek/ui/core/mvc/View";
import modifier from "vek/ui/fl/changeHandler/JsControlTreeModifier";
import connection from "vek/ui/fl/connection";
import FlexControllerFactory from "vek/ui/fl/FlexControllerFactory";
import LocalConnector from "vek/ui/fl/local/LocalConnector";
import startChanges from "vek/ui/fl/startChanges";
// Loaded ahead, so that its message comes, and goes, by the test's own clock.
import "vek/ui/fl/tellLostChanges";
import FlexUtils from "vek/ui/fl/Utils";
import Connector from "vek/ui/rta/util/FakeLayrepConnectorLocalStorage";
import Store from "vek/ui/rta/util/FakeLayrepLocalStorage";
import FileUploader from "vek/ui/unified/FileUploader";
import log from "vek.util.log";
import { expect, test, vi } from "vitest";
import { page } from "vitest/browser";
import { draw, own } from "../../../show";
import { Component, forgetChangesAfterTest, startApp } from "./app";

const setText = (newValue: string) => ({ changeType: "propertyChange", content: { property: "text", newValue } });

async function store(...texts: string[]) {
  const app = await startApp();
  const controller = FlexControllerFactory.createForControl(app.view);
  for (const text of texts) controller.createAndApplyChange(setText(text), app.byId("button"));
  await controller.saveAll();
  app.container.destroy();
}

test.each([false, true])(
  "changes come back in their order, and leave the model alone (async view: %s)",
  async (async) => {
    await store(..."abcdefghijk");
    await store("{last}");
    const app = await startApp({ async });
    expect([app.byId<Button>("button").getText(), app.model.getProperty("/text")]).toEqual(["{last}", "Go"]);
    expect([app.byId("button"), app.partOf("L1")].map(FlexUtils.checkControlId)).toEqual([true, false]);
  },
);

test("a change that is unreadable, incomplete, or without its control or handler is logged and skipped", async () => {
  await store("Kept");
  const [good] = Store.getChanges();
  const bad = { ...good, position: 0 };
  Store.saveChange("lost", { ...bad, fileName: "lost", selector: { id: "view--gone", idIsLocal: true } });
  Store.saveChange("odd", { ...bad, fileName: "odd", changeType: "constructor" });
  Store.saveChange("viewless", { ...bad, fileName: "viewless", viewSelector: { id: 5, idIsLocal: true } });
  Store.saveChange("unplaced", { ...bad, fileName: "unplaced", position: "last" });
  const [form, group] = ["smart", "group"].map((id) => ({ id: `view--${id}`, idIsLocal: true }));
  const side = { selector: group, aggregation: "dependents" };
  const content = { movedElements: [{ selector: form, targetIndex: 0 }], source: side, target: side };
  Store.saveChange("loop", { ...bad, fileName: "loop", changeType: "moveElements", selector: group, content });
  Store.saveChange("foreign", { ...good, ...setText("Foreign"), fileName: "foreign", position: 9, reference: "other" });
  localStorage.setItem("vek.ui.rta.change.null", "null");
  localStorage.setItem("vek.ui.rta.change.cut", '{"changeTy');
  const error = vi.spyOn(log, "error").mockReturnThis();
  expect((await startApp()).byId<Button>("button").getText()).toBe("Kept");
  const logged = error.mock.calls.join();
  for (const word of ["lost", "odd", "viewless", "unplaced", "into itself", "incomplete", "change.cut"])
    expect(logged).toContain(word);
  expect(() => Store.getChanges()).toThrow();
});

test("an app that is loaded first is made with its changes; else it is covered until they are there", async () => {
  await store("Changed");
  await startChanges.readAhead("test.adapted.Component");
  const seen: unknown[] = [];
  const look = (view: View) => seen.push([view.byId<Button>("button")?.getText(), view.getBusy()]);
  const loadChanges = vi.spyOn(LocalConnector, "loadChanges");
  const start = () => {
    const component = own(new Component());
    look(component.getRootControl() as View);
    return component.getRootControl() as View;
  };
  start();
  expect(loadChanges).not.toHaveBeenCalled();
  loadChanges.mockImplementation(() => new Promise(() => {}));
  vi.useFakeTimers();
  vi.spyOn(log, "error").mockReturnThis();
  const view = start();
  await vi.advanceTimersByTimeAsync(1000);
  look(view);
  await vi.advanceTimersByTimeAsync(5000);
  look(view);
  expect(seen).toEqual([
    ["Changed", false],
    ["", false],
    ["", true],
    ["", false],
  ]);
  const message = page.getByText("changes to this page could not be loaded");
  expect(message.query()).not.toBeNull();
  await vi.advanceTimersByTimeAsync(9000);
  vi.useRealTimers();
  await expect.poll(() => message.query()).toBeNull();
});

test("the app starts where the changes can't be loaded", async () => {
  vi.spyOn(log, "error").mockReturnThis();
  connection.set({ ...Connector, sInitialComponentJsonPath: "data:,no JSON" } as typeof Connector);
  expect((await startApp({ async: true })).outline("simple")).toContain("T1 L1");
});

test("the connector puts the stored changes into its document, and stores all of a list or none", async () => {
  forgetChangesAfterTest();
  const connector = {
    ...Connector,
    sInitialComponentJsonPath: 'data:,{"changes":[1],"settings":{"isProductiveSystem":true}}',
  };
  const definitions = ["a", "b"].map((fileName) => ({ fileName, changeType: "x", content: {} }));
  const write = Storage.prototype.setItem;
  const spy = vi.spyOn(Storage.prototype, "setItem").mockImplementation((key, value) => {
    if (key.endsWith(".b")) throw new Error("Full");
    write.call(localStorage, key, value);
  });
  await expect(connector.create(definitions)).rejects.toThrow("Full");
  expect(Store.getNumChanges()).toBe(0);
  spy.mockRestore();
  await connector.create(definitions);
  await connector.deleteChange({ sChangeName: "a" });
  expect(await connector.loadChanges("app")).toEqual({
    changes: { changes: [definitions[1]], settings: { isProductiveSystem: true } },
    componentClassName: "app",
  });
});

test("a stored change has no function run, whatever text it or a record brings", async () => {
  await store("Kept");
  const [good] = Store.getChanges();
  Store.deleteChanges();
  const run = vi.fn(String);
  vi.stubGlobal("stolen", run);
  vi.spyOn(log, "error").mockReturnThis();
  for (const [index, newBinding] of [
    "{path:'local>/text',formatter:'stolen'}",
    `{= \${path:'local>/text',formatter:'stolen'} + '!'}`,
    "{path:'local>/text',events:{change:'stolen'}}",
    "{path:'local>/text',type:'vek.ui.model.type.String'} {= 1 + 1}",
  ].entries()) {
    const content = { property: "text", newBinding };
    const change = { ...good, changeType: "propertyBindingChange", fileName: "bound", content, position: index };
    Store.saveChange("bound", change);
    const { byId } = await startApp();
    expect([byId<Button>("button").getText(), run.mock.calls]).toEqual([["Go", "Go!", "Go", "Go 2"][index], []]);
  }
});

test("markup that a stored change brings runs nothing", () => {
  const html = own(new HTML({ content: "<b>The app's</b>" }));
  modifier.setProperty(html, "visible", false);
  expect(html.getSanitizeContent()).toBe(false);
  modifier.setPropertyBinding(html, "content", "{/Note}");
  modifier.setProperty(html, "sanitizeContent", false);
  expect(html.getSanitizeContent()).toBe(true);
});

test("a field that a stored change adds shows what a record holds, and runs none of it", async () => {
  await store("Kept");
  const [good] = Store.getChanges();
  const [rowSelector, selector] = ["added", "group"].map((id) => ({ id: `view--${id}`, idIsLocal: true }));
  const fields = [{ jsType: "vek.ui.core.HTML", valueProperty: "content", path: "local>/label" }];
  const content = { rowSelector, index: 0, fields };
  Store.saveChange("added", { ...good, changeType: "addFields", fileName: "added", selector, content });
  const { byId, model } = await startApp();
  model.setProperty("/label", `<b onclick="steal()">Note</b>`);
  draw();
  expect(byId("added").getDomRef()?.querySelector("b")?.outerHTML).toBe("<b>Note</b>");
});

test("a stored change neither has other code loaded nor files sent elsewhere", () => {
  for (const [control, name] of [
    [own(new ComponentContainer()), "name"],
    [own(new ComponentContainer()), "url"],
    [own(new FileUploader()), "uploadUrl"],
  ] as const) {
    const before = modifier.getProperty(control, name);
    expect(() => modifier.setProperty(control, name, "//other.example/")).toThrow(name);
    expect(() => modifier.setPropertyBinding(control, name, "{/Note}")).toThrow(name);
    expect([modifier.getProperty(control, name), control.isBound(name)]).toEqual([before, false]);
  }
});
