import Button from "vek/m/Button";
import Text from "vek/m/Text";
import Toolbar from "vek/m/Toolbar";
import VBox from "vek/m/VBox";
import DynamicPage from "vek/qiv/DynamicPage";
import DynamicPageHeader from "vek/qiv/DynamicPageHeader";
import DynamicPageTitle from "vek/qiv/DynamicPageTitle";
import JSONModel from "vek/ui/model/json/JSONModel";
import { expect, test } from "vitest";
import { userEvent } from "vitest/browser";
import { createHost, draw, own, show } from "../../show";
import { nodeOf } from "../m/fieldHelpers";

function showPage(settings: object = {}, contentHeight = "2000px") {
  const title = new DynamicPageTitle({
    expandedContent: new Text({ text: "expanded" }),
    snappedContent: new Text({ text: "snapped" }),
    actions: new Button({ icon: "vek-icon://edit" }),
  });
  const header = new DynamicPageHeader({ content: new VBox({ height: "100px" }) });
  const page = new DynamicPage({ title, header, content: new VBox({ height: contentHeight }), ...settings });
  const host = createHost();
  host.style.cssText = "width: 400px; height: 500px";
  page.placeAt(host);
  draw();
  const wrapper = () => nodeOf(page, "contentWrapper");
  const scrollTo = (position: number) => {
    wrapper().scrollTop = position;
    wrapper().dispatchEvent(new Event("scroll"));
  };
  const bottomOf = (node: HTMLElement) => node.getBoundingClientRect().bottom;
  /** What the user sees, and what the page says. */
  const state = () => [
    ["expand-wrapper", "snapped-wrapper"]
      .map((suffix) => nodeOf(title, suffix))
      .filter((node) => node.checkVisibility())
      .map((node) => node.textContent)
      .join(),
    bottomOf(nodeOf(header)) > bottomOf(nodeOf(title)) + 2,
    nodeOf(header).ariaExpanded,
    page.getHeaderExpanded(),
  ];
  return { page, title, header, wrapper, scrollTo, state };
}

const EXPANDED = ["expanded", true, "true", true];
const SNAPPED = ["snapped", false, "false", false];

test("the header snaps and comes back with scrolling, and drawing changes neither", () => {
  const { page, header, wrapper, scrollTo, state } = showPage();
  scrollTo(50);
  expect(state()).toEqual(EXPANDED);
  scrollTo(600);
  for (const control of [header, page]) {
    control.invalidate();
    draw();
    expect([state(), wrapper().scrollTop]).toEqual([SNAPPED, 600]);
  }
  scrollTo(0);
  expect(state()).toEqual(EXPANDED);
});

test.each<[string, object, string]>([
  ["long content", {}, "2000px"],
  ["content too short to scroll", {}, "10px"],
  ["a preserved header", { preserveHeaderStateOnScroll: true }, "2000px"],
])("the title shows and hides the header with %s", async (_, settings, height) => {
  const { title, state } = showPage({ ...settings, headerExpanded: false }, height);
  nodeOf(title.getActions()[0]).click();
  expect(state()).toEqual(SNAPPED);
  nodeOf(title._getOverflowToolbar()).click();
  expect(state()).toEqual(EXPANDED);
  title.focus();
  await userEvent.keyboard("{Enter}");
  expect(state()).toEqual(SNAPPED);
});

test("a page that starts snapped keeps the top of its content in sight while the header changes height", async () => {
  const { page, header, wrapper, state } = showPage({ headerExpanded: false });
  wrapper().style.overflowAnchor = "none";
  const offset = () => Math.round(nodeOf(page, "content").offsetTop - wrapper().scrollTop);
  for (const height of ["40px", "200px"]) {
    nodeOf(header.getContent()[0]).style.height = height;
    await expect.poll(offset).toBe(0);
    expect(state()).toEqual(SNAPPED);
  }
});

test("a header called up far down stays until the user scrolls on, a pinned one for good", () => {
  const { title, header, wrapper, scrollTo, state } = showPage();
  scrollTo(600);
  nodeOf(title).click();
  expect([state(), wrapper().scrollTop]).toEqual([EXPANDED, 600]);
  scrollTo(650);
  expect(state()).toEqual(SNAPPED);

  nodeOf(title).click();
  nodeOf(header, "pinBtn").click();
  draw();
  scrollTo(900);
  expect(state()).toEqual(EXPANDED);
  expect(nodeOf(header, "pinBtn").getAttribute("aria-controls")).toBe(header.getId());
  nodeOf(title).click();
  expect([state(), header._getPinButton().getPressed()]).toEqual([SNAPPED, false]);
});

test("the scroll bar and the content move each other, and the footer covers none of the end", async () => {
  const { page, wrapper, scrollTo } = showPage({ footer: new Toolbar() });
  const [bar, footer] = [nodeOf(page._getScrollBar()), nodeOf(page, "footerWrapper")];
  scrollTo(30);
  expect([bar.scrollTop, footer.checkVisibility()]).toEqual([30, false]);
  page.setShowFooter(true);
  await expect
    .poll(() => {
      bar.scrollTop = bar.scrollHeight;
      return wrapper().scrollHeight - wrapper().clientHeight - wrapper().scrollTop;
    })
    .toBeLessThan(1);
  expect(nodeOf(page.getContent()).getBoundingClientRect().bottom).toBeLessThan(footer.getBoundingClientRect().top);
});

test("actions belong to the title until they leave it", () => {
  const [first, second, third] = [0, 1, 2].map(() => own(new Button()));
  const title = show(new DynamicPageTitle());
  title.addAction(second).addAction(third).insertAction(first, 0);
  draw();
  expect([title.getActions(), first.getParent(), nodeOf(first).isConnected]).toEqual([
    [first, second, third],
    title,
    true,
  ]);
  const elsewhere = own(new Toolbar({ content: second }));
  title.removeAction(first);
  expect([first.getParent(), second.getParent(), title.getActions()]).toEqual([null, elsewhere, [third]]);
});

test("actions can be bound", () => {
  const model = new JSONModel([{ text: "Edit" }, { text: "Copy" }]);
  const title = own(new DynamicPageTitle().setModel(model));
  title.bindAggregation("actions", { path: "/", template: new Button({ text: "{text}" }) });
  model.setData([{ text: "Share" }]);
  expect(title.getActions().map((action) => (action as Button).getText())).toEqual(["Share"]);
});

test("a page that ends in the frame in which it was scrolled leaves its ids free", async () => {
  showPage({ id: "scrolled" });
  const page = vek.ui.getCore().byId("scrolled") as DynamicPage;
  (page.getDomRef("contentWrapper") as HTMLElement).scrollTop = 300;
  page.destroy();
  await new Promise((resolve) => requestAnimationFrame(() => requestAnimationFrame(resolve)));
  expect(() => showPage({ id: "scrolled" })).not.toThrow();
});
