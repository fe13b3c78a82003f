/*
 * Turns the pages of a carousel by synthetic drags, keys, arrow clicks and method calls, and reads
 * back which page is active, which events came and where the page stands on the screen. The
 * helpers build carousels of 400 by 200 px and send a drag as plain mouse events, for which the
 * tests call actAsPhone first. Changes made by methods need draw() before the DOM is looked at,
 * while a new width is awaited by polling.
 */
import Button from "vek/m/Button";
import Carousel from "vek/m/Carousel";
import Switch from "vek/m/Switch";
import Text from "vek/m/Text";
import JSONModel from "vek/ui/model/json/JSONModel";
import Column from "vek/ui/table/Column";
import Table from "vek/ui/table/Table";
import { expect, test } from "vitest";
import { userEvent } from "vitest/browser";
import { draw, show } from "../../show";
import { actAsPhone, nodeOf, record } from "./fieldHelpers";

const buttons = (count: number) => Array.from({ length: count }, (_, index) => new Button({ text: `Page ${index}` }));
const create = (settings: object) => show(new Carousel({ width: "400px", height: "200px", ...settings }));
const indexOf = (carousel: Carousel) => carousel._getPageNumber(carousel.getActivePage());

function drag(node: Element, x: number, y = 0): void {
  const fire = (type: string, clientX: number, clientY: number) =>
    node.dispatchEvent(new MouseEvent(type, { bubbles: true, cancelable: true, clientX, clientY }));
  // The drag starts at (200, 100) and makes a single move, so x and y are the whole distance.
  fire("mousedown", 200, 100);
  for (const type of ["mousemove", "mouseup"]) fire(type, 200 + x, 100 + y);
  // No click follows scrolling.
  if (!y) fire("click", 200 + x, 100);
}

// A turn takes more than 20 px: from page 1, -20 stays and -21 leads to page 2. A drag that is
// more vertical than horizontal, 50 against 40, turns nothing. Backwards from page 0, 100 px wrap
// to page 2 with loop, but 21 px are too few for that. From right to left, the direction is
// reversed.
test.each([
  { from: 1, x: -20, to: 1 },
  { from: 1, x: -21, to: 2 },
  { from: 1, x: 21, to: 0 },
  { from: 1, x: -40, y: 50, to: 1 },
  { from: 0, x: 100, to: 0 },
  { from: 0, x: 100, loop: true, to: 2 },
  { from: 0, x: 21, loop: true, to: 0 },
  { from: 1, x: -30, rtl: true, to: 0 },
])("a drag of $x from page $from ends on page $to, and presses nothing", ({ from, x, y, loop, rtl, to }) => {
  actAsPhone();
  const pages = buttons(3);
  const carousel = create({ pages, loop, activePage: pages[from] });
  const presses = record(pages[from], { press: "id" });
  carousel._oEngine?.setRTL(Boolean(rtl));
  drag(nodeOf(pages[from]), x, y);
  expect([indexOf(carousel), presses]).toEqual([to, []]);
});

test("a switch keeps its own gesture", () => {
  actAsPhone();
  const carousel = create({ pages: [new Switch(), new Text()] });
  // 80 px are far more than the 20 that a page of buttons needs, so page 0 stays only because the
  // drag begins on the switch.
  drag(nodeOf(carousel.getPages()[0]), -80);
  expect(indexOf(carousel)).toBe(0);
});

test("a finger on a grid that is wider than its page scrolls that", () => {
  actAsPhone();
  // Two columns of 400 px in a carousel as wide as one of them leave the grid something to scroll.
  const columns = ["a", "b"].map((label) => new Column({ label, width: "400px", template: new Text({ text: "x" }) }));
  const grid = new Table({ columns, rows: { path: "/" } }).setModel(new JSONModel([{}]));
  const carousel = create({ pages: [grid, new Text()] });
  drag(grid.getRows()[0].getDomRef("col1") as Element, -80);
  expect(indexOf(carousel)).toBe(0);
});

test("keys and arrows turn the pages, and Tab and F7 reach only the one that is shown", async () => {
  const pages = buttons(9);
  const carousel = create({ pages, loop: true });
  const events = record(carousel, { pageChanged: "newActivePageId" });
  carousel.focus();
  // End leads to page 8, the first ArrowRight wraps to 0, the second goes to 1, and the click on
  // the arrow to 2.
  await userEvent.keyboard("{End}{ArrowRight}{ArrowRight}");
  carousel.$().find(".vekMCrslNext")[0].click();
  expect(events).toEqual([8, 0, 1, 2].map((index) => `pageChanged ${pages[index].getId()}`));
  expect(nodeOf(carousel, "slide-number").textContent).toBe("3 of 9");
  // Tab enters the shown page, where ArrowRight must turn nothing, and F7 leads back out to the
  // carousel. Had the page turned, the next F7 wouldn't end on page 2.
  await userEvent.keyboard("{Tab}{ArrowRight}{F7}");
  expect(document.activeElement).toBe(nodeOf(carousel));
  await userEvent.keyboard("{F7}");
  expect(document.activeElement).toBe(nodeOf(pages[2]));
});

test("the active page stays in view through new pages and a new width", async () => {
  const pages = buttons(3);
  // Page 1 becomes active before the recording starts, so an event in the list could only stem
  // from the insertion or the new width.
  const carousel = create({ pages }).next();
  const events = record(carousel, { pageChanged: "newActivePageId" });
  const middleOf = (node: HTMLElement) => node.getBoundingClientRect().x + node.getBoundingClientRect().width / 2;
  const distance = () => Math.abs(middleOf(nodeOf(pages[1])) - middleOf(nodeOf(carousel)));
  // The insertion in front moves the active page from index 1 to 2, which the indicator counts as
  // 3.
  carousel.insertPage(new Text(), 0);
  draw();
  expect(distance()).toBeLessThan(1);
  expect(carousel.$("pageIndicator").children(".vekMCrslActive").text()).toBe("3");
  nodeOf(carousel).style.width = "340px";
  await expect.poll(distance).toBeLessThan(1);
  expect([pages[1].getParent(), events]).toEqual([carousel, []]);
});

test("a page that has just been added can be turned to", () => {
  const carousel = create({ pages: buttons(1) })
    .addPage(new Text())
    .next();
  draw();
  expect(indexOf(carousel)).toBe(1);
});

test("turning a page draws the carousel again once its size has changed", () => {
  const carousel = create({ pages: buttons(3) });
  const root = carousel.getDomRef() as HTMLElement;
  // Drawing the carousel anew replaces its root node, so a comparison with the first node tells
  // this from a mere turn.
  const isRedrawnByTurning = () => {
    carousel.next();
    draw();
    return carousel.getDomRef() !== root;
  };
  expect(isRedrawnByTurning()).toBe(false);
  root.style.height = "300px";
  // isRedrawnByTurning() has to stand first in the array, because it turns to the page that
  // indexOf() then reads.
  expect([isRedrawnByTurning(), indexOf(carousel)]).toEqual([true, 2]);
});
