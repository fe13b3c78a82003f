import VBox from "vek/m/VBox";
import type View from "vek/ui/core/mvc/View";
import XMLView from "vek/ui/core/mvc/XMLView";
import HashChanger from "vek/ui/core/routing/HashChanger";
import History from "vek/ui/core/routing/History";
import Router from "vek/ui/core/routing/Router";
import recovery from "vek/ui/core/routing/recovery";
import type Target from "vek/ui/core/routing/Target";
import JSONModel from "vek/ui/model/json/JSONModel";
import { afterEach, describe, expect, onTestFinished, test, vi } from "vitest";
import { createHost, draw, own } from "../../../../show";

afterEach(() => HashChanger.getInstance().replaceHash(""));

/** Every view holds a box "inner". Those named in `loads` are loaded when that promise says so. */
function setUp(async: boolean, loads: Record<string, () => Promise<unknown>> = {}) {
  const create = vi.spyOn(vek.ui, "view").mockImplementation((options) => {
    const { viewName } = options as { viewName: string };
    const view = new XMLView(viewName, {
      viewContent: '<View xmlns="vek.ui.core.mvc"><VBox xmlns="vek.m" id="inner"/></View>',
    });
    const loaded = Promise.resolve(loads[viewName]?.()).then(() => view);
    return Object.assign(view, { loaded: () => loaded });
  });
  const host = own(new VBox());
  const router = own(
    new Router(
      [
        { name: "home", pattern: "", target: "home" },
        { name: "order", pattern: "orders/{id}", target: "order" },
        { name: "slow", pattern: "slow", target: "slow" },
      ],
      {
        async,
        controlId: host.getId(),
        controlAggregation: "items",
        clearControlAggregation: true,
        bypassed: { target: "lost" },
      },
      null,
      {
        home: { viewName: "home" },
        frame: { viewName: "frame", title: "{/title}" },
        order: { viewName: "order", parent: "frame", controlId: "inner" },
        slow: { viewName: "slow" },
        lost: { viewName: "lost" },
        nowhere: { viewName: "nowhere", controlId: "missing" },
      },
    ),
  );
  const matches: unknown[] = [];
  router.attachRoutePatternMatched((event) =>
    matches.push([event.getParameter("name"), event.getParameter("arguments")]),
  );
  const shown = () => host.getItems().map((view) => view.getId());
  return { router, host, create, matches, shown };
}

describe.each([false, true])("async: %s", (async) => {
  test("navigates forth and back, into nested targets, and creates each view once", async () => {
    const { router, host, create, matches, shown } = setUp(async);
    const titles: string[] = [];
    host.setModel(new JSONModel({ title: "Orders" }));
    router.attachTitleChanged((event) => titles.push(event.getParameter("title")));
    router.initialize().navTo("order", { id: "a b" });
    await expect
      .poll(() => matches)
      .toEqual([
        ["home", {}],
        ["order", { id: "a b" }],
      ]);
    expect(((host.getItems()[0] as View).byId("inner") as VBox).getItems()[0].getId()).toBe("order");
    expect(titles).toContain("Orders");
    expect(History.getInstance().getPreviousHash()).toBe("");

    history.back();
    await expect.poll(shown).toEqual(["home"]);
    expect(History.getInstance().getDirection()).toBe("Backwards");
    expect(create).toHaveBeenCalledTimes(3);
  });

  test("an unknown hash is bypassed; faulty targets are logged, not thrown", async () => {
    const { router, shown } = setUp(async);
    const bypassed = vi.fn((event) => event.getParameter("hash"));
    router.attachBypassed(bypassed).parse("what");
    await expect.poll(() => bypassed).toHaveReturnedWith("what");
    expect(shown()).toEqual(["lost"]);

    const error = vi.spyOn(vek.util.log, "error").mockReturnValue();
    await router.getTargets().display(["unknown", "nowhere"]);
    expect(error.mock.calls.flat()).toEqual([
      'The target with the name "unknown" does not exist!',
      "Control with ID missing could not be found",
    ]);
  });
});

test("a slow earlier navigation neither replaces a newer one nor is announced after it", async () => {
  let finish = () => {};
  const slow = new Promise<void>((resolve) => {
    finish = resolve;
  });
  const { router, matches, shown } = setUp(true, { slow: () => slow });
  router.parse("slow");
  router.parse("");
  await expect.poll(shown).toEqual(["home"]);
  finish();
  await new Promise((resolve) => setTimeout(resolve));
  expect([shown(), matches]).toEqual([["home"], [["home", {}]]]);
});

test.each<[string, (router: Router) => void, boolean]>([
  ["Back", () => history.back(), false],
  ["Back, and it can't be loaded", () => history.back(), true],
  ["a link to the page before", (router) => router.navTo("home"), false],
])("who leaves a page before it has come doesn't get it beside the former one: %s", async (_way, leave, fails) => {
  let end = () => {};
  const slow = new Promise<void>((resolve, reject) => {
    end = fails ? () => reject("offline") : resolve;
  });
  const load = vi.fn().mockReturnValueOnce(slow);
  const { router, create, matches } = setUp(true, { slow: load });
  const column = own(new VBox());
  (router.getTarget("slow") as Target)._oOptions.controlId = column.getId();
  router.initialize();
  await expect.poll(() => matches.length).toBe(1);
  router.navTo("slow");
  await expect.poll(() => create.mock.calls.length).toBe(2);
  leave(router);
  await expect.poll(() => matches.length).toBe(2);
  end();
  await new Promise((resolve) => setTimeout(resolve));
  expect(column.getItems()).toEqual([]);

  if (fails) return;
  router.navTo("slow");
  await expect.poll(() => column.getItems()).toHaveLength(1);
});

test("a slow view still joins an aggregation in which it displaces nothing", async () => {
  const { router, shown } = setUp(true, { slow: () => expect.poll((): number => shown().length).toBeGreaterThan(0) });
  const targets = ["slow", "home"].map((name) => router.getTarget(name) as Target);
  targets[0]._oOptions.clearControlAggregation = false;
  await Promise.all(targets.map((target) => target.display()));
  expect(shown()).toEqual(["home", "slow"]);
});

test("a view that failed to load says so in its place, and is tried again", async () => {
  const load = vi.fn().mockRejectedValueOnce("offline").mockResolvedValue(null);
  const { router, host, shown } = setUp(true, { slow: load });
  host.placeAt(createHost());
  expect(await router.getTarget("slow")?.display()).toEqual({ name: "slow", error: "offline" });
  expect(host.getItems()).toHaveLength(1);
  draw();
  expect(host.$().text()).toContain("The page could not be loaded.");
  await router.getTarget("slow")?.display();
  expect(shown()).toEqual(["slow"]);
});

test("views in each other that came too late for the session both come after another sign-on", async () => {
  let isSignedOn = false;
  const load = async () => {
    if (!isSignedOn) throw new Error("signed out");
  };
  const { router, host } = setUp(true, { frame: load, order: load });
  recovery.attempt = async () => {
    const isWorthIt = !isSignedOn;
    await new Promise((resolve) => setTimeout(resolve));
    isSignedOn = true;
    return isWorthIt;
  };
  onTestFinished(() => {
    delete recovery.attempt;
  });
  router.parse("orders/7");
  await expect
    .poll(() => ((host.getItems()[0] as View)?.byId?.("inner") as VBox)?.getItems()[0]?.getId())
    .toBe("order");
});

test("an app that is left while its view loads is no error", async () => {
  const error = vi.spyOn(vek.util.log, "error");
  let fail!: (reason: Error) => void;
  const slow = () => new Promise((_resolve, reject) => (fail = reject));
  const { router, create } = setUp(true, { slow });
  HashChanger.getInstance().replaceHash("slow");
  router.initialize();
  await expect.poll(() => create.mock.calls.length).toBe(1);
  router.destroy();
  fail(new Error("The view was destroyed while it was loading"));
  await new Promise((resolve) => setTimeout(resolve));
  expect(error).not.toHaveBeenCalled();
});

test("a running router follows a replaced hash changer; replacing it by itself changes nothing", () => {
  const { router, matches } = setUp(false);
  router.initialize();
  const changer = new HashChanger();
  HashChanger.replaceHashChanger(changer);
  HashChanger.replaceHashChanger(changer);
  changer.init();
  matches.length = 0;
  router.navTo("slow", {}, true);
  expect(matches).toEqual([["slow", {}]]);
});
