import Button from "vek/m/Button";
import Dialog from "vek/m/Dialog";
import NavContainer from "vek/m/NavContainer";
import Router from "vek/m/routing/Router";
import SplitContainer from "vek/m/SplitContainer";
import XMLView from "vek/ui/core/mvc/XMLView";
import History from "vek/ui/core/routing/History";
import log from "vek.util.log";
import { describe, expect, test, vi } from "vitest";
import { own, show } from "../../show";

function createRouter(
  async: boolean,
  controlId: string,
  targets: Record<string, object>,
  routes: Record<string, string[]>,
) {
  const named = Object.entries(targets).map(([name, options]) => [name, { viewName: name, ...options }]);
  const router = own(
    new Router(
      Object.entries(routes).map(([name, target]) => ({ name, pattern: name, target })),
      { async, controlId, controlAggregation: "pages", transition: "show" },
      null,
      Object.fromEntries(named),
    ),
  );
  for (const [name, { viewName }] of named as [string, { viewName: string }][]) {
    if (viewName !== name) continue;
    router.getViews().setView(name, new XMLView(name, { viewContent: '<View xmlns="vek.ui.core.mvc"/>' }));
  }
  return (hash: string) => new Promise((resolve) => router.attachEventOnce("routePatternMatched", resolve).parse(hash));
}

describe.each([false, true])("async: %s", (async) => {
  test("a lower view level is reached backwards, also from a deep start", async () => {
    const container = new NavContainer();
    const directions: string[] = [];
    container.attachNavigate((event) =>
      directions.push(`${event.getParameter("direction")} ${event.getParameter("toId")}`),
    );
    show(container);
    const go = createRouter(
      async,
      container.getId(),
      { list: { viewLevel: 0 }, item: { viewLevel: 1 } },
      { list: ["list"], item: ["item"] },
    );
    for (const hash of ["item", "list", "item"]) {
      await go(hash);
      await expect.poll(() => container.getCurrentPage()?.getId()).toBe(hash);
    }
    expect(directions).toEqual(["backToPage list", "to item"]);
  });

  test("addresses that follow each other while the pages still move end with the last one's page", async () => {
    const container = show(new NavContainer());
    const transition = "slide";
    const go = createRouter(
      async,
      container.getId(),
      { list: { viewLevel: 0, transition }, item: { viewLevel: 1, transition } },
      { list: ["list"], item: ["item"] },
    );
    await go("list");
    await go("item");
    await expect.poll(() => container.hasStyleClass("vekMNavMoving")).toBe(false);
    for (const hash of ["list", "item", "list"]) await go(hash);
    await expect.poll(() => container.hasStyleClass("vekMNavMoving")).toBe(false);
    expect(container.getCurrentPage()?.getId()).toBe("list");
  });

  test("a navigation closes what was open when it began, but for a message that may tell why, and nothing else", async () => {
    const go = createRouter(
      async,
      show(new NavContainer()).getId(),
      { list: {}, item: {} },
      { list: ["list"], item: ["item"] },
    );
    await go("list");
    const open = (settings = {}) => own(new Dialog(settings)).open();
    const [left, reason, question] = [0, 1, 2].map((answers) =>
      open({ type: "Message", buttons: Array.from({ length: answers }, () => new Button()) }),
    );
    const arrival = go("item");
    const message = open();
    await arrival;
    await expect.poll(() => [left, question].map((dialog) => dialog.isOpen())).toEqual([false, false]);
    expect([reason, message].map((dialog) => dialog.isOpen())).toEqual([true, true]);
  });

  test("both sides of a split container follow, except one that asks to keep its page", async () => {
    const container = new SplitContainer();
    show(container);
    const go = createRouter(
      async,
      container.getId(),
      {
        master: { controlAggregation: "masterPages" },
        empty: { controlAggregation: "detailPages", preservePageInSplitContainer: true },
        detail: { controlAggregation: "detailPages" },
      },
      { master: ["empty", "master"], detail: ["master", "detail"], other: ["master", "detail"] },
    );
    const shown = () => [true, false].map((side) => container.getCurrentPage(side)?.getId());
    await go("master");
    await expect.poll(shown).toEqual(["master", "empty"]);
    await go("detail");
    await go("master");
    await expect.poll(shown).toEqual(["master", "detail"]);

    container.setMode("HideMode").showMaster();
    await go("master");
    expect(container.isMasterShown()).toBe(true);
    await go("other");
    expect(container.isMasterShown()).toBe(false);
  });
});

test("a page that can't be loaded says so in the container, and can be left", async () => {
  vi.spyOn(log, "error").mockImplementation(() => {});
  const container = show(new NavContainer());
  const go = createRouter(
    true,
    container.getId(),
    { list: {}, broken: { viewName: "test.nowhere.Broken", viewType: "XML" } },
    { list: ["list"], broken: ["broken"] },
  );
  const text = () => container.getCurrentPage()?.$().text();
  await go("list");
  go("broken");
  await expect.poll(text).toContain("The page could not be loaded.");
  await go("list");
  await expect.poll(() => container.getCurrentPage()?.getId()).toBe("list");
});

test.each([
  [undefined, 0],
  ["list", 1],
])(
  "the note in place of a page that can't be loaded has a bar only for the way back, here to %s",
  async (former, bars) => {
    vi.spyOn(log, "error").mockReturnThis();
    vi.spyOn(History.getInstance(), "getPreviousHash").mockReturnValue(former);
    const container = show(new NavContainer());
    void createRouter(
      true,
      container.getId(),
      { item: { viewName: "not.there", viewType: "XML" } },
      { item: ["item"] },
    )("item");
    await expect.poll(() => container.getDomRef()?.textContent).toContain("The page could not be loaded.");
    expect(container.getDomRef()?.querySelectorAll(".vekMBar")).toHaveLength(bars);
  },
);
