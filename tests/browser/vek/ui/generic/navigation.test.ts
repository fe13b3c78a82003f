import Container from "vek/brelm/Container";
import Shell from "vek/brelm/Shell";
import Button from "vek/m/Button";
import NavContainer from "vek/m/NavContainer";
import Page from "vek/m/Page";
import UIComponent from "vek/ui/core/UIComponent";
import type NavError from "vek/ui/generic/app/navigation/service/NavError";
import NavigationHandler from "vek/ui/generic/app/navigation/service/NavigationHandler";
import SelectionVariant from "vek/ui/generic/app/navigation/service/SelectionVariant";
import { expect, onTestFinished, test, vi } from "vitest";
import { userEvent } from "vitest/browser";
import { show } from "../../../show";

const started: UIComponent[] = [];

vek.ui.define("navigating/Component", [], () =>
  UIComponent.extend("navigating.Component", {
    metadata: { routing: { routes: [{ name: "start", pattern: ":?query:" }] } },
    init(this: UIComponent) {
      UIComponent.prototype.init.call(this);
      this.getRouter()?.initialize();
      started.push(this);
    },
  }),
);
vek.ui.requireSync("navigating/Component");

function startShell(hash: string) {
  history.replaceState(null, "", `#${hash}`);
  const pages = show(new NavContainer({ height: "20rem", pages: [new Page({ title: "Home" })] }));
  const shell = new Shell(pages, {
    "Order-list": { title: "Orders", component: "navigating" },
    "Order-show": { title: "Order", component: "navigating", defaults: { Plant: "Ghent" } },
  });
  shell.start();
  onTestFinished(() => {
    shell.destroy();
    started.length = 0;
    history.replaceState(null, "", location.pathname + location.search);
  });
  return pages;
}

/** The handler of the app that starts next, and what that was started with. */
async function nextApp() {
  await expect.poll(() => started.length).toBe(1);
  const handler = new NavigationHandler(started.pop() as UIComponent);
  const [data, parameters, type] = await new Promise<unknown[]>((resolve) => {
    handler.parseNavigation().always((...values) => resolve(values));
  });
  return { handler, parameters, type, data: data as Record<string, SelectionVariant> & NavError };
}

test("a selection travels to another app, and the way back restores the first", async () => {
  startShell("Order-list");
  const list = await nextApp();
  expect([list.type, list.data]).toEqual(["initial", {}]);

  const selection = new SelectionVariant().addParameter("Name", "R&/D ä").addSelectOption("Net", "I", "BT", "1", "9");
  const selectionVariant = selection.toJSONString();
  list.handler.navigate("Order", "show", selectionVariant, { selectionVariant, customData: { tab: 2 } });
  const order = await nextApp();
  expect(list.handler.oComponent.bIsDestroyed).toBe(true);
  expect(order.type).toBe("xAppState");
  expect(order.parameters).toMatchObject({ Name: ["R&/D ä"], Plant: ["Ghent"] });
  expect(order.data.oSelectionVariant.getValue("Net")).toEqual(selection.getValue("Net"));
  expect(order.data.oDefaultedSelectionVariant.getPropertyNames()).toEqual(["Plant"]);

  history.back();
  const again = await nextApp();
  expect(location.hash).toMatch(/^#Order-list&\/\?vek-iapp-state=\w+$/);
  expect([again.type, again.data]).toMatchObject(["iAppState", { selectionVariant, customData: { tab: 2 } }]);
});

test.each([
  ["Order-list?vek-system=X", "initial", undefined],
  ["Order-list?A=1&A=2&vek-brelm-defaultedParameterNames=%7B", "URLParams", false],
  ["Order-show", "URLParams", true],
  ["Order-list?vek-xapp-state=GONE", "xAppState", "NavigationHandler.getDataFromAppState.failed"],
  ["Order-list?A=1&/?vek-iapp-state=GONE", "iAppState", "NavigationHandler.getDataFromAppState.failed"],
  // As mail programs send them.
  ["Order-list?A=1%26/?vek-iapp-state=GONE", "iAppState", "NavigationHandler.getDataFromAppState.failed"],
  ["Order-list%3FA%3D1%26%2F%3Fvek-iapp-state%3DGONE", "iAppState", "NavigationHandler.getDataFromAppState.failed"],
])("an app started as %s", async (hash, type, outcome) => {
  startShell(hash);
  const { data, ...app } = await nextApp();
  expect([app.type, data.getErrorCode?.() ?? data.bNavSelVarHasDefaultsOnly]).toEqual([type, outcome]);
});

test("a double click on Back goes one step back", async () => {
  const pages = startShell("");
  for (const intent of ["Order-list", "Order-show"]) {
    location.hash = intent;
    await nextApp();
  }
  await userEvent.dblClick(pages.$().find("button:visible")[0]);
  await nextApp();
  // A second step would come by now.
  await new Promise((resolve) => setTimeout(resolve, 200));
  expect(location.hash).toBe("#Order-list");
});

test("failures are told and leave the address alone; changed data is saved anew", async () => {
  startShell("Order-list");
  const { handler } = await nextApp();
  const codes: string[] = [];
  const note = (error: NavError) => codes.push(error.getErrorCode());
  handler.storeInnerAppState({ selectionVariant: "{broken" }).fail(note);
  handler.navigate("Salary", "show", {}, {}, note);
  await expect
    .poll(() => codes)
    .toEqual(["NavigationHandler.AppStateSave.parseError", "NavigationHandler.isIntentSupported.notSupported"]);
  expect(location.hash).toBe("#Order-list");

  const data = { tableVariantId: "a" };
  const key = await handler.storeInnerAppState(data);
  expect(await handler.storeInnerAppState(data)).toBe(key);
  data.tableVariantId = "b";
  expect(await handler.storeInnerAppState(data)).not.toBe(key);

  vi.spyOn(Storage.prototype, "setItem").mockImplementation(() => {
    throw new Error("full");
  });
  handler.navigate("Order", "show", {}, {}, note);
  await expect.poll(() => codes[2]).toBe("NavigationHandler.AppStateSave.failed");
  expect(location.hash).toMatch(/^#Order-list/);
});

test("the shell tells of unknown apps, and an app's settings button ends with it", async () => {
  const pages = startShell("Order-list");
  await nextApp();
  const button = new Button({ text: "Cards" });
  vek.util.getObject("vek.brelm.services.AppConfiguration").addApplicationSettingsButtons([button]);
  await expect.poll(() => button.getDomRef()).toBeTruthy();

  const navigation = Container.getService("CrossApplicationNavigation");
  navigation.toExternal({ target: { semanticObject: "Salary", action: "show" } });
  await expect.poll(() => pages.getDomRef()?.textContent).toContain("not available to you");
  expect(button.bIsDestroyed).toBe(true);
  navigation.toExternal({});
  await expect.poll(() => (pages.getCurrentPage() as Page).getTitle()).toBe("Home");

  const { isIntentUrl } = Container.getService("URLParsing");
  const urls = ["#Order-show?a=1", "https://example.com/#Order-show", "#top", "javascript:a#b-c"];
  expect(urls.map(isIntentUrl)).toEqual([true, false, false, false]);
});

test("a link's popover opens with the attributes mixed into the selection", async () => {
  startShell("Order-list");
  const { handler } = await nextApp();
  const popover = {
    semanticAttributes: { ID: 7 },
    setSemanticAttributes: vi.fn(),
    setAppStateKey: vi.fn(),
    open: vi.fn(),
  };
  const selection = new SelectionVariant().addParameter("ID", "1").addParameter("Plant", "Lyon").toJSONString();
  await handler.processBeforeSmartLinkPopoverOpens(popover, selection, { tableVariantId: "a" });
  expect(popover.setSemanticAttributes).toHaveBeenCalledWith({ ID: "7", Plant: "Lyon" });
  const refused = handler.processBeforeSmartLinkPopoverOpens(
    { ...popover, semanticAttributes: { ID: null } },
    selection,
    {},
  );
  await expect(Promise.resolve(refused)).rejects.toMatchObject({ _sErrorCode: "NavigationHandler.INVALID_INPUT" });
  expect(popover.open).toHaveBeenCalledOnce();
});
