// What the launchpad tells while an app is on its way is there until its user has read it.
import offerReload from "vek/brelm/offerReload";
import Shell from "vek/brelm/Shell";
import Dialog from "vek/m/Dialog";
import NavContainer from "vek/m/NavContainer";
import Page from "vek/m/Page";
import Router from "vek/m/routing/Router";
import XMLView from "vek/ui/core/mvc/XMLView";
import HashChanger from "vek/ui/core/routing/HashChanger";
import UIComponent from "vek/ui/core/UIComponent";
import sentChanges from "vek/ui/model/sentChanges";
import messages from "vek/ui/rta/authoring/messages";
import { expect, onTestFinished, test } from "vitest";
import { page } from "vitest/browser";
import { own, show } from "../../show";

vek.ui.define("messages/Component", [], () =>
  UIComponent.extend("messages.Component", {
    metadata: {},
    createContent() {
      const pages = new NavContainer();
      const config = { async: true, controlId: pages.getId(), controlAggregation: "pages" };
      const target = { viewName: "first" };
      const router = own(
        new Router([{ name: "first", pattern: "list", target: "first" }], config, null, { first: target }),
      );
      const viewContent = '<View xmlns="vek.ui.core.mvc" xmlns:m="vek.m"><m:Text text="First page"/></View>';
      router.getViews().setView("first", new XMLView({ viewContent }));
      router.initialize();
      // As an app does that leads to its list.
      HashChanger.getInstance().replaceHash("list");
      return pages;
    },
  }),
);
vek.ui.requireSync("messages/Component");

test.each([
  ["a loss", "Not saved", "Close", () => sentChanges.losses.fireEvent("loss", { entries: "Phone" })],
  ["a conflict", "Warning", "OK", () => messages.warn("MSG_CHANGES_LEFT_OUT")],
  ["an update", "App updated", "Later", () => offerReload("UPDATED")],
])("who is told of %s while the next app is on its way has time to read it", async (_, title, close, tell) => {
  const titles = () =>
    [...document.querySelectorAll(".vekMDialog .vekMDialogTitle")]
      .filter((one) => one.checkVisibility())
      .map(({ textContent }) => textContent);
  let arrive = () => {};
  const line = new Promise<void>((resolve) => {
    arrive = resolve;
  });
  const pages = show(new NavContainer({ height: "20rem", pages: [new Page()] }));
  const shell = new Shell(pages, { "Order-show": { title: "Orders", component: "messages" } });
  onTestFinished(() => {
    shell.destroy();
    history.replaceState(null, "", location.pathname + location.search);
  });
  shell.start(line);
  const filter = own(new Dialog({ title: "Filter" })).open();
  location.hash = "Order-show";
  await expect.poll(() => pages.getPages().length).toBe(2);
  tell();
  await expect.poll(titles).toEqual(["Filter", title]);
  arrive();
  await expect.poll(() => document.body.textContent).toContain("First page");
  await expect.poll(titles).toEqual([title]);
  expect(filter.isOpen()).toBe(false);
  await page.getByRole("button", { name: close }).click();
  await expect.poll(titles).toEqual([]);
});
