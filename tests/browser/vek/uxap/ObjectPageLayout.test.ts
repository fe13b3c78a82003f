/*
 * Draws object pages in a real browser and compares scroll positions, the selected anchor and the
 * DOM after each action. A test usually builds its page from sections, hands it to show and then
 * acts on it. Checks made directly after a step demand that the page has already reacted; polled
 * checks allow for scroll events, resizing and animation, which come later. A depth of 0 from
 * depthOf means that a control is at the top of the visible content, a positive one that it is
 * further down.
 */
import Bar from "vek/m/Bar";
import Button from "vek/m/Button";
import Input from "vek/m/Input";
import Toolbar from "vek/m/Toolbar";
import VBox from "vek/m/VBox";
import Configuration from "vek/ui/core/Configuration";
import JSONModel from "vek/ui/model/json/JSONModel";
import ObjectPageHeader from "vek/uxap/ObjectPageHeader";
import ThrottledTask from "vek/uxap/ThrottledTaskHelper";
import { expect, onTestFinished, test, vi } from "vitest";
import { page as browserPage, userEvent } from "vitest/browser";
import { createHost, draw, own, show } from "../../show";
import { anchorsOf, Block, box, depthOf, pageOf, section, selectedIn, wrapperOf } from "./pages";

/**
 * The block comes from a function because a control has one parent at a time: one shared block
 * would move from section to section and end up in the last.
 */
const many = (count: number, block: () => VBox | InstanceType<typeof Block> = box) =>
  Array.from({ length: count }, (_, index) => section(`S${index}`, { blocks: block() }));
const titlesOf = (page: ReturnType<typeof pageOf>) =>
  [...wrapperOf(page).querySelectorAll("[role=heading]")].map((node) => node.textContent);

/** On a phone there is a select in place of the anchors. */
async function widenWindow() {
  const { innerWidth, innerHeight } = window;
  // Registered before the size changes, so that later tests get the old window back even if this
  // one fails.
  onTestFinished(() => browserPage.viewport(innerWidth, innerHeight));
  await browserPage.viewport(1200, 800);
}

test("sections, anchors and titles change together", () => {
  const block = box();
  const [first, second, third] = [
    section("A"),
    section("B", { title: "Only one", blocks: block }),
    section("", { title: "C1", blocks: box() }, { blocks: box() }),
  ];
  const page = show(pageOf([first, second, third]));
  // A section whose single subsection has a title goes by that title, here "Only one" instead of
  // "B". A section without a title gets an anchor by its position, "Section 3", but no heading.
  // The first visible section has no heading either, which is why "A" is missing in the second
  // list.
  expect([anchorsOf(page), titlesOf(page)]).toEqual([
    ["A", "Only one", "Only one", "Section 3", "C1"],
    ["Only one", "C1"],
  ]);

  first.setVisible(false);
  third.setTitle("C");
  draw();
  // With A hidden, "Only one" is the first visible section and loses its heading, while the third
  // gains one through its new title.
  expect([anchorsOf(page), titlesOf(page), selectedIn(page)]).toEqual([
    ["Only one", "Only one", "C", "C1"],
    ["C", "C1"],
    "Only one",
  ]);
  expect(document.getElementById(third.getDomRef()?.getAttribute("aria-labelledby") ?? "")?.textContent).toBe("C");

  // The section has no other block, so it disappears with this one. That leaves a single visible
  // section, for which no anchor bar is drawn.
  block.setVisible(false);
  draw();
  expect([second.getDomRef(), page.getDomRef("anchBar"), titlesOf(page)]).toEqual([null, null, ["C", "C1"]]);
  block.setVisible(true);
  draw();
  expect(second.getDomRef()).not.toBeNull();
  expect(page.getDomRef("anchBar")).not.toBeNull();
});

test.each([
  ["a title that stays", {}],
  [
    "a title that appears",
    {
      isObjectTitleAlwaysVisible: false,
      isObjectIconAlwaysVisible: false,
      isObjectSubtitleAlwaysVisible: false,
      isActionAreaAlwaysVisible: false,
    },
  ],
])(
  "the content follows the scroll position exactly while the header sticks and comes loose, with %s",
  (_, settings) => {
    const sections = many(4);
    const page = show(pageOf(sections, { headerTitle: new ObjectPageHeader({ objectTitle: "Order", ...settings }) }));
    const [wrapper, snap] = [wrapperOf(page), page._getSnapPosition()];
    // The positions go over the snap point in both directions and stop one pixel before it and
    // exactly on it, because the header has to stick from snap on and be loose at snap - 1.
    const places = [0, snap - 1, snap, snap + 50, snap, snap - 1, 0].map((top) => {
      wrapper.scrollTop = top;
      // The browser would send its own scroll event later; sending one by hand lets the page react
      // before the next line measures.
      wrapper.dispatchEvent(new Event("scroll"));
      expect(page.getDomRef("stickyAnchorBar")?.contains(page.getDomRef("anchBar"))).toBe(top >= snap);
      // On-screen top plus scroll position is constant as long as the content moves with the
      // scrolling: at snap + 50 the section must be exactly 50 pixels higher than at snap. If the
      // header left a gap or took up extra room when it changes place, the sum or the scroll range
      // would differ and the set would hold more than one entry.
      return `${(sections[1].getDomRef()?.getBoundingClientRect().top ?? 0) + top} ${wrapper.scrollHeight - wrapper.clientHeight}`;
    });
    expect(new Set(places).size).toBe(1);
  },
);

test("every section can be brought to the top, is then the current one, and stays so through a drawing", async () => {
  const sections = many(5);
  const page = show(pageOf(sections));
  // Starts with the last section, which can reach the top only if there is enough room below it,
  // then goes up and down again.
  for (const target of [sections[4], sections[1], sections[3]]) {
    page.scrollToSection(target.getId(), 0);
    await expect.poll(() => [depthOf(page, target), selectedIn(page)]).toEqual([0, target.getTitle()]);
  }
  page.rerender();
  // Not polled: the position has to be restored by the time rerender returns.
  expect([depthOf(page, sections[3]), selectedIn(page)]).toEqual([0, "S3"]);
  // Hiding a section above the current one shortens the content over it, so the scroll position
  // has to shrink by the same amount to keep S3 at the top.
  sections[1].setVisible(false);
  draw();
  await expect.poll(() => [depthOf(page, sections[3]), selectedIn(page)]).toEqual([0, "S3"]);
  // When the current section itself goes, the page falls back to its first one.
  sections[3].setVisible(false);
  await expect.poll(() => [depthOf(page, sections[0]), selectedIn(page)]).toEqual([0, "S0"]);
});

test("a scroll reaches a section that is new, and goes on through a drawing", async () => {
  vi.spyOn(Configuration.current, "getAnimation").mockReturnValue(true);
  const page = show(pageOf(many(3)));
  const added = section("New");
  // The section has no DOM element yet when the scroll is requested, so its target cannot be
  // measured at this moment. The drawing that follows has to pick the request up.
  page.addSection(added).scrollToSection(added.getId(), 200);
  page.rerender();
  await expect.poll(() => [depthOf(page, added), selectedIn(page)]).toEqual([0, "New"]);
});

test("blocks have the columns that the page's own width allows, and a narrow title keeps its room", async () => {
  const blocks = [box(), box(), box()];
  const actions = ["Edit", "Copy", "Delete"].map((text) => new Button({ text }));
  const settings = { objectTitle: "Order 7", showPlaceholder: true, sideContentButton: new Button(), actions };
  const page = pageOf([section("A", { blocks })], { headerTitle: new ObjectPageHeader(settings) });
  const column = show(new VBox({ width: "1200px", items: page }));
  // Counts the different heights at which the blocks begin: three blocks side by side give 1,
  // three stacked blocks give 3.
  const lines = () => new Set(blocks.map((block) => depthOf(page, block))).size;
  expect(lines()).toBe(1);
  // Only the surrounding column shrinks while the window keeps its size, so columns chosen by
  // window width would stay at one line.
  column.$().width(240);
  await expect.poll(lines).toBe(3);
  // An inline element has one rectangle for each line it covers, and none if it is not displayed.
  // One rectangle means that "Order 7" is visible and unbroken beside the buttons.
  expect(page.getHeaderTitle()?.getDomRef("innerTitle")?.getClientRects()).toHaveLength(1);
});

test("the scroll bar and the page move each other, to the same end", async () => {
  const page = show(pageOf(many(5)));
  draw();
  const [bar, wrapper] = [page.getDomRef("vertSB") as HTMLElement, wrapperOf(page)];
  // Far beyond the end, so the browser cuts it to the largest possible value. The comparison reads
  // that value back from the bar, which holds only if bar and page have the same scroll range.
  bar.scrollTop = 10_000;
  await expect.poll(() => [selectedIn(page), wrapper.scrollTop]).toEqual(["S4", bar.scrollTop]);
  wrapper.scrollTop = 40;
  await expect.poll(() => bar.scrollTop).toBe(40);
});

test("under a header that always stays, a custom anchor leads to its section", async () => {
  await widenWindow();
  const sections = many(3);
  sections[2].setCustomAnchorBarButton(new Button({ text: "Mine" }));
  const headerTitle = new ObjectPageHeader({ navigationBar: new Bar(), sideContentButton: new Button() });
  const page = show(pageOf(sections, { headerTitle, alwaysShowContentHeader: true }));
  // The custom button stands in the bar in place of the section's usual anchor, so the click has
  // to be led to the section from there.
  await userEvent.click(page._oABHelper._getAnchorBar()._getButtons()[2].getDomRef() as HTMLElement);
  await expect.poll(() => [depthOf(page, sections[2]), selectedIn(page)]).toEqual([0, "Mine"]);
  expect(page.getDomRef("headerTitle")?.contains(page.getHeaderContent()[0].getDomRef())).toBe(true);
});

test.each([new WheelEvent("wheel"), new KeyboardEvent("keydown", { key: "PageUp" })])(
  "the user's own scrolling ends a scroll to an anchor, and the bar follows the page again (%o)",
  async (event) => {
    vi.spyOn(Configuration.current, "getAnimation").mockReturnValue(true);
    const page = show(pageOf(many(8)));
    // Ten minutes, so the scroll cannot end by itself within the test and the event alone can
    // bring the selection back.
    page._iScrollToSectionDuration = 600_000;
    page._oABHelper._getAnchorBar()._getButtons()[7].firePress();
    // The target is marked at once, before the page has moved there.
    expect(selectedIn(page)).toBe("S7");
    wrapperOf(page).dispatchEvent(event);
    // The page has hardly left its start, so following the real position again means S0.
    await expect.poll(() => selectedIn(page)).toBe("S0");
  },
);

test("a jump ends at its section, the only one marked, however slow the frames are and whatever loads above", async () => {
  vi.spyOn(Configuration.current, "getAnimation").mockReturnValue(true);
  const frames: FrameRequestCallback[] = [];
  // Frames are collected and run by hand below. The new length that push returns serves as the
  // handle, which is therefore never 0.
  vi.spyOn(window, "requestAnimationFrame").mockImplementation((run) => frames.push(run));
  const late = box(10);
  // "Late" comes first, so index 6 is the section titled S5.
  const sections = [section("Late", { blocks: late }), ...many(8, () => new Block())];
  const page = show(pageOf(sections, { enableLazyLoading: true }));
  const state = () => [depthOf(page, sections[6]), selectedIn(page)];
  page._iScrollToSectionDuration = 10;
  page._oABHelper._getAnchorBar()._getButtons()[6].firePress();
  // The time for the way is over before the first frame.
  await new Promise((resolve) => setTimeout(resolve, 30));
  // The depth may be any number here, as no frame has run yet; the mark has to be right already.
  expect(state()).toEqual([expect.any(Number), "S5"]);
  // Content above the target grows while the jump is under way, so a target position computed at
  // the start would now be too small.
  late.setHeight("900px");
  await expect
    .poll(() => {
      // Taking the callbacks out before running them leaves frames that they request themselves
      // for the next round, as in a browser.
      for (const run of frames.splice(0)) run(performance.now());
      expect(selectedIn(page)).toBe("S5");
      return [...state(), page.getDirectScrollingToSection()];
    })
    .toEqual([0, "S5", undefined]);
  // The content above shrinks by 890 pixels after the jump has ended, and S5 still has to stay at
  // the top.
  late.setHeight("10px");
  draw();
  // More may come near before the next frame tells that the browser has cut the position short.
  page._oLazyLoading.doLazyLoading();
  draw();
  await expect.poll(state).toEqual([0, "S5"]);
});

test("lazy loading connects only what comes near, and what loads above leaves the reader's place alone", async () => {
  const sections = many(14, () => new Block());
  const page = show(pageOf(sections, { enableLazyLoading: true }));
  const isLoaded = (index: number) => Boolean(sections[index].getDomRef()?.querySelector(".vekUxAPBlockBase"));
  expect([0, 6, 10].map(isLoaded)).toEqual([true, false, false]);
  page.scrollToSection(sections[10].getId(), 0);
  await expect.poll(() => [isLoaded(10), depthOf(page, sections[10])]).toEqual([true, 0]);
  // Sections that the jump passes over stay unloaded, even the one directly above the target.
  expect([6, 9].map(isLoaded)).toEqual([false, false]);

  // The jump may still be aiming at its section, until the user scrolls.
  wrapperOf(page).dispatchEvent(new WheelEvent("wheel"));
  wrapperOf(page).scrollTop -= 150;
  await expect.poll(() => isLoaded(9)).toBe(true);
  // Section 9 changes its height when its block is drawn, yet section 10 has to stay where the 150
  // pixels of scrolling put it.
  await expect.poll(() => depthOf(page, sections[10])).toBe(150);

  // The page may be measured between the connecting and the drawing.
  wrapperOf(page).scrollTop -= sections[9].getDomRef()?.offsetHeight ?? 0;
  page._oLazyLoading.doLazyLoading();
  page._oPositions.adjust();
  // The block of section 8 is not in the DOM yet, so the adjusting above ran with the section's
  // old height. The position has to be corrected again once the block is drawn.
  expect(isLoaded(8)).toBe(false);
  await expect.poll(() => [isLoaded(8), depthOf(page, sections[9])]).toEqual([true, 150]);
});

test("tabs show and connect one section at a time", () => {
  const blocks = [new Block(), new Block()];
  const navigate = vi.fn((event) => event.getParameter("section").getTitle());
  const sections = blocks.map((block, index) => section(`S${index}`, { blocks: block }));
  const page = show(pageOf(sections, { useIconTabBar: true, navigate }));
  // Each block gives a pair of connected and visible, so "true,false" is a block that is connected
  // but out of sight.
  const state = () => blocks.map((block) => [block._bConnected, block.getDomRef()?.checkVisibility()]).join(" ");
  expect(state()).toBe("true,true false,false");
  page._oABHelper._getAnchorBar()._getButtons()[1].firePress();
  page.rerender();
  // The first block stays connected after its tab is left, and the drawing keeps the second tab
  // selected.
  expect([state(), selectedIn(page)]).toEqual(["true,false true,true", "S1"]);
  expect(navigate).toHaveReturnedWith("S1");
});

test("a page that is drawn out of sight is measured when it appears", async () => {
  const host = Object.assign(createHost(), { hidden: true });
  const page = pageOf(many(3)).placeAt(host);
  draw();
  // Without a visible size there is nothing to measure, so the request is rejected, with no reason
  // given.
  await expect(page._requestAdjustLayout(null, true)).rejects.toBeUndefined();
  // Nothing asks for a drawing or a layout after this; the page has to notice by itself that it
  // has a size now.
  host.hidden = false;
  await expect.poll(() => selectedIn(page)).toBe("S0");
});

test("a page whose surroundings have no height ends with its last section", async () => {
  const page = show(pageOf(many(3), { height: "100%" }));
  // The page is as high as its content here. A spacer computed from that height would make the
  // page higher and so ask for a larger spacer, and repeated passes would show this growth.
  for (let pass = 0; pass < 3; pass++) await page._requestAdjustLayout(null, true);
  expect(page.getDomRef()?.offsetHeight).toBeLessThan(1500);
  expect(page.getDomRef("spacer")?.offsetHeight).toBe(0);
});

test("Tab keeps the field in sight, also far down in the first section", async () => {
  const fields = [new Input(), new Input()];
  const page = show(
    pageOf([section("A", { blocks: new VBox({ items: [fields[0], box(1200), fields[1]] }) }), section("B")]),
  );
  fields[0].focus();
  await userEvent.tab();
  // The second field starts more than 1200 pixels down. The 40 pixels keep it from counting as
  // visible when it merely touches the lower edge, and the check below keeps it out from under the
  // header.
  await expect.poll(() => depthOf(page, fields[1])).toBeLessThan(wrapperOf(page).clientHeight - 40);
  expect(depthOf(page, fields[1])).toBeGreaterThan(0);
});

test("the header content comes back over a stuck header until the next scroll", async () => {
  const sections = many(4);
  const page = show(pageOf(sections));
  const isAtTop = () => page.getDomRef("stickyHeaderContent")?.contains(page.getHeaderContent()[0].getDomRef());
  page.scrollToSection(sections[2].getId(), 0);
  await expect.poll(() => page._oHeader.isStuck).toBe(true);
  await userEvent.click(page.getHeaderTitle()?._oExpandButton.getDomRef() as HTMLElement);
  // The header content opens over the page, so the section must not be pushed down by it.
  expect([isAtTop(), depthOf(page, sections[2])]).toEqual([true, 0]);
  // Ten pixels of scrolling must move the section by exactly ten, although the header content
  // leaves the sticky area at the same time.
  wrapperOf(page).scrollTop += 10;
  await expect.poll(() => [isAtTop(), depthOf(page, sections[2])]).toEqual([false, -10]);
});

test.each([true, false])("the footer hides and shows (animation: %s)", async (isAnimated) => {
  vi.spyOn(Configuration.current, "getAnimation").mockReturnValue(isAnimated);
  const page = show(pageOf(many(1), { footer: new Toolbar(), showFooter: true }));
  const isShown = () => page.getDomRef("footerWrapper")?.checkVisibility();
  page.setShowFooter(false);
  // With animation the footer is still visible while it moves out; without, it is gone when the
  // setter returns.
  expect(isShown()).toBe(isAnimated);
  await expect.poll(isShown).toBe(false);
  page.setShowFooter(true);
  expect(isShown()).toBe(true);
});

test("a burst of requests runs the throttled task once, with the last arguments", async () => {
  const run = vi.fn((result: boolean) => result);
  const task = own(new ThrottledTask(run, 1));
  // The three calls share one promise, so waiting for the first is enough. The array is spread
  // into arguments: the single run gets true, and the two earlier false values are dropped.
  const promises = [false, false, true].map((result) => task.reSchedule(false, [result]));
  await promises[0];
  expect([new Set(promises).size, run.mock.calls]).toEqual([1, [[true]]]);
});

test.each([false, true])("an anchor takes the focus along, unless the user has gone on: %s", async (goesOn) => {
  await widenWindow();
  const page = show(pageOf([section("A"), section("B")]));
  const field = show(new Input());
  const anchor = page._oABHelper._getAnchorBar()._getButtons()[1];
  // An element that is not displayed cannot take the focus, so the anchor has to be visible first.
  await expect.poll(() => anchor.getDomRef()?.checkVisibility()).toBe(true);
  anchor.focus();
  await userEvent.keyboard("{Enter}");
  const focused = () => document.activeElement?.id;
  if (goesOn) {
    // The user moves to a field outside the page while the scroll is still running; its end must
    // not pull the focus back.
    field.focus();
    // By now the way to the section is over.
    await new Promise((resolve) => setTimeout(resolve, page._oABHelper._iScrollDuration + 200));
    expect(focused()).toBe(`${field.getId()}-inner`);
  } else await expect.poll(focused).toBe(page.getSections()[1].getId());
});

test("an anchor follows the binding of its section's own button", async () => {
  const model = new JSONModel({ notes: { title: "Notes" } });
  // The relative path "{title}" needs the section's binding to "/notes". The anchor bar is outside
  // the section, so the button's text has to be resolved there with the section's context.
  const notes = section("B")
    .setCustomAnchorBarButton(new Button({ text: "{title}" }))
    .bindElement("/notes");
  const page = show(pageOf([section("A"), notes]).setModel(model));
  expect(anchorsOf(page)).toEqual(["A", "Notes"]);
  model.setProperty("/notes/title", "Notes (2)");
  await expect.poll(() => anchorsOf(page)).toEqual(["A", "Notes (2)"]);
});

test("an anchor's menu still leads to its subsections after a title has changed", async () => {
  await widenWindow();
  const items = section("Items", { title: "Open", blocks: box() }, { title: "Done", blocks: box() });
  const page = show(pageOf([section("A"), items]));
  await browserPage.getByRole("button", { name: "Items" }).click();
  const entry = browserPage.getByRole("button", { name: "Done" }).last();
  await expect.element(entry).toBeVisible();
  // The new title changes the anchors while the menu is open, and the entry found before that
  // still has to lead to the section.
  items.setTitle("Items (3)");
  draw();
  await entry.click();
  await expect.poll(() => selectedIn(page)).toBe("Items (3)");
});
