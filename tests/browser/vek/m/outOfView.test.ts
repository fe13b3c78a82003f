import Button from "vek/m/Button";
import IconTabFilter from "vek/m/IconTabFilter";
import IconTabHeader from "vek/m/IconTabHeader";
import Input from "vek/m/Input";
import List from "vek/m/List";
import NavContainer from "vek/m/NavContainer";
import Page from "vek/m/Page";
import ScrollContainer from "vek/m/ScrollContainer";
import StandardListItem from "vek/m/StandardListItem";
import VBox from "vek/m/VBox";
import type Control from "vek/ui/core/Control";
import JSONModel from "vek/ui/model/json/JSONModel";
import BlockBase from "vek/uxap/BlockBase";
import ModelMapping from "vek/uxap/ModelMapping";
import { expect, test } from "vitest";
import { createHost, draw, own, show } from "../../show";
import { box, depthOf, pageOf, section } from "../uxap/pages";
import { nodeOf } from "./fieldHelpers";

const arrival = (container: NavContainer) =>
  new Promise((resolve) => container.attachEventOnce("afterNavigate", resolve));
const frame = () => new Promise(requestAnimationFrame);

/** @returns What brings the control into view. */
function drawHidden(control: Control): () => void {
  const host = Object.assign(createHost(), { hidden: true });
  host.style.width = "300px";
  control.placeAt(host);
  draw();
  return () => host.removeAttribute("hidden");
}

test.each<[string, (page: Page, container: NavContainer) => unknown]>([
  ["nothing", () => {}],
  ["the page", (page) => page.invalidate()],
  ["the container", (_page, container) => container.invalidate()],
])("the way back finds a page scrolled as it was, when %s was drawn meanwhile", async (_name, change) => {
  const items = Array.from({ length: 40 }, (_, index) => new StandardListItem({ title: `Row ${index}` }));
  const [first, second] = [new Page({ content: new List({ items }) }), new Page({ content: new Button() })];
  const container = show(new NavContainer({ height: "300px", pages: [first, second] }));
  const scrolled = () => first.getScrollDelegate()?.getContainerDomRef() as HTMLElement;
  scrolled().scrollTop = 500;
  await new Promise((resolve) => scrolled().addEventListener("scroll", resolve));
  await Promise.all([arrival(container), container.to(second)]);
  change(first, container);
  draw();
  await Promise.all([arrival(container), container.back()]);
  await frame();
  await expect.poll(() => scrolled().scrollTop).toBeCloseTo(500, -1);
});

test.each([
  ["removed", true],
  ["removed", false],
  ["destroyed", true],
  ["destroyed", false],
])("a page that is %s while it slides in gives way to the former (drawn at once: %s)", async (how, isDrawn) => {
  const [first, second] = [new Page({ title: "First" }), own(new Page())];
  const container = show(new NavContainer({ height: "300px", pages: [first, second] }));
  const arrived = arrival(container);
  container.to(second);
  if (how === "removed") container.removePage(second);
  else second.destroy();
  if (isDrawn) draw();
  await arrived;
  draw();
  expect([first.aCustomStyleClasses, first.$().is(":visible")]).toEqual([["vekMNavItem"], true]);
  expect([nodeOf(container).children.length, second.aCustomStyleClasses]).toEqual([1, []]);
});

test.each(["position", "element"])("a scroll to the %s that is asked for out of view is made in view", async (aim) => {
  const container = new ScrollContainer({ height: "100px", vertical: true, content: [box(200), box(900)] });
  const reveal = drawHidden(container);
  if (aim === "position") container.scrollTo(0, 200);
  else container.scrollToElement(nodeOf(container.getContent()[1]));
  container.rerender();
  reveal();
  await expect.poll(() => nodeOf(container).scrollTop).toBe(200);
});

test("the chosen tab of a header that was drawn while hidden comes into sight", async () => {
  const items = [..."abcdefghij"].map((key) => new IconTabFilter({ key, text: `Tab ${key}` }));
  const header = new IconTabHeader({ items, selectedKey: "j" });
  const reveal = drawHidden(header);
  await expect.poll(() => header.lifetime.isPending("first")).toBe(false);
  reveal();
  const rightOf = (node: HTMLElement) => node.getBoundingClientRect().right;
  await expect.poll(() => rightOf(nodeOf(items[9])) - rightOf(nodeOf(header))).toBeLessThan(1);
});

test("an object page that is sent to a section while out of view shows it when it comes", async () => {
  const sections = ["A", "B", "C"].map((title) => section(title));
  const page = pageOf(sections);
  const reveal = drawHidden(page);
  page.scrollToSection(sections[2].getId(), 0);
  reveal();
  await expect.poll(() => Math.abs(depthOf(page, sections[2]))).toBeLessThan(20);
});

test("a block in a tab that was away shows and changes the page's present record", () => {
  vek.ui.jsview("test.blocks.Address", { createContent: () => new Input({ value: "{Model>city}" }) });
  const views = { Collapsed: { viewName: "test.blocks.Address", type: "JS" } };
  const Address = BlockBase.extend("test.blocks.AddressBlock", { metadata: { views } }) as unknown as typeof BlockBase;
  const block = new Address({ mappings: new ModelMapping({ externalPath: "address" }) });
  const tabs = [section("Address", { blocks: block }), section("Other", { blocks: new VBox() })];
  const model = new JSONModel({ ann: { address: { city: "Oslo" } }, bob: { address: { city: "Rome" } } });
  const page = show(pageOf(tabs, { useIconTabBar: true }).setModel(model).bindElement("/ann"));
  const input = block._getSelectedViewContent()?.getContent()[0] as Input;
  page.scrollToSection(tabs[1].getId());
  draw();
  page.bindElement("/bob");
  draw();
  page.scrollToSection(tabs[0].getId());
  expect(input.getValue()).toBe("Rome");
  page.unbindElement();
  input.setValue("Bern");
  expect(model.getData()).toEqual({ ann: { address: { city: "Oslo" } }, bob: { address: { city: "Rome" } } });
});
