/*
 * Draws bars, toolbars and flex boxes in a real browser and checks their measured widths, their
 * markup and what moves into an overflow popover. Most tests give a row a fixed width, change its
 * children, call draw to apply the change at once, and measure again. What depends on the browser
 * or on closing popovers is polled instead.
 */
import Bar from "vek/m/Bar";
import Button from "vek/m/Button";
import FlexItemData from "vek/m/FlexItemData";
import HBox from "vek/m/HBox";
import Input from "vek/m/Input";
import OverflowToolbar from "vek/m/OverflowToolbar";
import OverflowToolbarLayoutData from "vek/m/OverflowToolbarLayoutData";
import Page from "vek/m/Page";
import Popover from "vek/m/Popover";
import SearchField from "vek/m/SearchField";
import SegmentedButton from "vek/m/SegmentedButton";
import Text from "vek/m/Text";
import Title from "vek/m/Title";
import Toolbar from "vek/m/Toolbar";
import ToolbarLayoutData from "vek/m/ToolbarLayoutData";
import VBox from "vek/m/VBox";
import jQuery from "vek/ui/thirdparty/jquery";
import { describe, expect, test, vi } from "vitest";
import { userEvent } from "vitest/browser";
import { createHost, draw, show } from "../../show";

const widthOf = (control: { getDomRef(): HTMLElement | null }) => control.getDomRef()?.offsetWidth;

test("a bar that moves keeps nothing of its former place", () => {
  const bar = new Toolbar();
  const page = show(new Page({ footer: bar }));
  expect(bar.$().is("footer.vekMFooter-CTX.vekContrast.vekMPageFooter")).toBe(true);
  // A control has one parent at a time, so this takes the bar out of the footer. Tag, classes and
  // role must then fit the new place, with nothing left of the old.
  page.setSubHeader(bar);
  draw();
  expect(bar.$().is("header.vekMSubHeader-CTX:not(.vekMFooter-CTX, .vekContrast, .vekMPageFooter)")).toBe(true);
  page.addContent(bar);
  draw();
  expect(bar.$().is("div[role=toolbar]:not(.vekMSubHeader-CTX, .vekMIBar-CTX, [aria-labelledby])")).toBe(true);
});

test("the middle content of a bar stays its own inside the flex box", () => {
  const text = new Text({ text: "Title" });
  const bar = show(new Bar({ enableFlexBox: true, contentMiddle: text }));
  // The flex box is an inner wrapper: the getter still returns the text itself, not the box around
  // it.
  expect([bar.getContentMiddle(), bar.$("BarPH").text()]).toEqual([[text], "Title"]);
});

test("a title stands in the middle of its bar, also beside a single button", () => {
  const title = new Text({ text: "Title" });
  const bar = show(new Bar({ contentLeft: new Button({ text: "Back" }), contentMiddle: title }));
  const [around, middle] = [bar, title].map((control) => control.$()[0].getBoundingClientRect());
  // Compares the two centres, with a tolerance of half a pixel.
  expect(middle.x + middle.width / 2).toBeCloseTo(around.x + around.width / 2, 0);
});

test("in a short toolbar only texts and shrinkable children give way, also after they were drawn anew", () => {
  const text = new Text({ text: "A long text that cannot fit" });
  const fixed = new Button({ text: "Fixed", width: "100px" });
  const elastic = new Button({
    text: "A long button",
    layoutData: new ToolbarLayoutData({ shrinkable: true, minWidth: "70px" }),
  });
  show(new Toolbar({ width: "200px", height: "3rem", content: [text, fixed, elastic] }));
  // Forces the elastic button to be drawn again, after which its least width must still hold: the
  // text gives way entirely, the fixed button keeps 100 pixels and the elastic one stops at 70.
  elastic.setType("Accept");
  draw();
  expect([text, fixed, elastic].map(widthOf)).toEqual([0, 100, 70]);
});

test.each([Toolbar, OverflowToolbar])("a field in a toolbar takes the room that its neighbours leave", (Row) => {
  const title = new Text({ text: "Orders" });
  const button = new Button({ text: "New" });
  const fields = [new SearchField(), new Input(), new Input({ width: "100%" })];
  const row = show(new Row({ width: "400px", content: [title, button] }));
  // Measured before a field joins them, as the yardstick for each round. A field is destroyed at
  // the end of its round, so that the next one meets the same neighbours.
  const widths = [title, button].map(widthOf);
  for (const field of fields) {
    row.insertContent(field, 1);
    draw();
    expect([title, button].map(widthOf)).toEqual(widths);
    expect(widthOf(field)).toBeGreaterThan(200);
    // A scroll width equal to the row's own 400 pixels means that nothing sticks out.
    expect(row.getDomRef()?.scrollWidth).toBe(400);
    field.destroy();
  }
});

test("on a phone, the search of a list shows five letters, and buttons leave before it does", () => {
  const search = new SearchField({ value: "hammer" });
  const buttons = ["Create", "Delete"].map((text) => new Button({ text }));
  const title = new Title({ text: "Purchase orders of my colleagues" });
  const row = show(new OverflowToolbar({ width: "340px", content: [title, ...buttons, search] }));
  expect(row._getPopover().getContent()).toEqual(buttons);
  const input = search.getFocusDomRef() as HTMLInputElement;
  search.setValue("hamme");
  // The text fits when the input has nothing to scroll.
  expect(input.scrollWidth).toBeLessThanOrEqual(input.clientWidth);
  expect(row.getDomRef()?.scrollWidth).toBe(340);
});

test("on a phone, a page's main button stays in sight, wherever it stands", () => {
  const buttons = ["Delete", "Cancel order", "Copy", "Save", "Discard"].map((text) => new Button({ text }));
  buttons[3].setType("Emphasized");
  const row = show(new OverflowToolbar({ width: "340px", content: buttons }));
  // Save stays although it is fourth in the row, while Cancel order and Copy, which stand before
  // it, have to go.
  expect(row.$().text()).toBe("DeleteSave");
});

test("the script layout shares what is left among shrinkable children, but keeps their least widths", () => {
  const host = createHost();
  const item = (style: string) =>
    `<span class="vekMTBShrinkItem" style="display: inline-block; ${style}"><p style="width: 100px"></p></span>`;
  host.innerHTML = `<div style="width: 150px; white-space: nowrap">${item("min-width: 90px")}${item("")}${item("")}</div>`;
  Toolbar.flexie(jQuery(host).children());
  // Equal shares of the 150 pixels would be 50 each, below the first child's least width of 90.
  // That child keeps its 90, and the other two share the remaining 60.
  expect([...host.querySelectorAll("span")].map((node) => node.style.width)).toEqual(["90px", "30px", "30px"]);
});

test.each(["Div", "Bare"] as const)("a %s flex box follows its items' layout data and visibility", (renderType) => {
  const data = new FlexItemData({ growFactor: 1, baseSize: "0px", styleClass: "first" });
  const hidden = new Text({ width: "40px", visible: false });
  const nested = new VBox({ layoutData: new FlexItemData({ growFactor: 1, baseSize: "0px" }) });
  const box = show(new HBox({ renderType, width: "240px", items: [new Text({ layoutData: data }), nested, hidden] }));
  // Both items start from zero and grow alike, so each gets half of 240. Once the 40 pixel text is
  // visible, 200 remain, which makes 100 each. A grow factor of 3 against 1 then leaves the nested
  // box a quarter, 50.
  expect(widthOf(nested)).toBe(120);
  hidden.setVisible(true);
  draw();
  expect(widthOf(nested)).toBe(100);
  // Only the layout data changes here, not the box or its items. The box must still follow, and
  // drop the former style class.
  data.setGrowFactor(3).setStyleClass("second");
  draw();
  expect([widthOf(nested), box.$().find(".first").length]).toEqual([50, 0]);
});

describe("an overflow toolbar", () => {
  /** Buttons of 100 pixels, named by letters, with room for so many of them beside the overflow button. */
  function toolbarOf(room: number, ...layouts: object[]) {
    const content = layouts.map(
      (layout, index) =>
        new Button({ text: "abcd"[index], width: "100px", layoutData: new OverflowToolbarLayoutData(layout) }),
    );
    // Room for one button makes 172 pixels, room for three makes 388, and no room leaves 64.
    return show(new OverflowToolbar({ width: `${room * 108 + 64}px`, content }));
  }
  const texts = (controls: unknown[]) => controls.map((button) => (button as Button).getText()).join("");
  // Reads the popover's content in its own order, so the tests check the sequence as well as the
  // choice.
  const moved = (toolbar: OverflowToolbar) => texts(toolbar._getPopover().getContent());

  // In the group case only one button too many is present, yet b leaves together with d. In the
  // last case a moves regardless of room, c follows because only one of the others fits, and a is
  // listed behind it.
  test.each([
    ["nothing where all fit", 3, [{}, {}, {}], ""],
    ["the rightmost", 1, [{}, {}, {}], "bc"],
    ["low before high", 2, [{ priority: "Low" }, {}, {}], "a"],
    ["a group as one, in its order", 3, [{}, { group: 1 }, {}, { group: 1, priority: "Low" }], "bd"],
    ["never what must stay", 0, [{}, { priority: "NeverOverflow" }, { moveToOverflow: false }], "a"],
    ["always what must go, behind the rest", 1, [{ stayInOverflow: true }, {}, {}], "ca"],
  ])("moves %s", (_, room, layouts, expected) => {
    const toolbar = toolbarOf(room, ...layouts);
    expect(moved(toolbar)).toBe(expected);
    // The overflow button is in the document only while something has moved.
    expect(toolbar.getDomRef("overflowButton") !== null).toBe(expected !== "");
  });

  test("counts anew when children come or change, and hands the focus to the overflow button", () => {
    const toolbar = toolbarOf(2, {}, {});
    const [first, second] = toolbar.getContent();
    second.focus();
    // Now x, a and b compete for two places, so the focused b moves away and its focus must not
    // get lost. Hiding a brings b back, and the focus returns to it as the overflow button goes.
    toolbar.insertContent(new Button({ text: "x", width: "100px" }), 0);
    draw();
    expect([moved(toolbar), document.activeElement]).toEqual(["b", toolbar.getDomRef("overflowButton")]);
    first.setVisible(false);
    draw();
    expect([moved(toolbar), document.activeElement]).toEqual(["", second.getDomRef()]);
  });

  test("closes its popover after a press, and takes the child back when there is room", async () => {
    const toolbar = toolbarOf(1, {}, {}, {});
    const press = vi.fn();
    const last = (toolbar.getContent()[2] as Button).attachPress(press);
    await userEvent.click(toolbar.$("overflowButton")[0]);
    await userEvent.click(last.$()[0]);
    await expect.poll(() => toolbar._getOverflowButton().getPressed()).toBe(false);
    expect(press).toHaveBeenCalledOnce();
    // The second argument suppresses drawing, and the style is set directly, so the toolbar has to
    // notice the new size by itself.
    toolbar.setProperty("width", "500px", true).$().css("width", "500px");
    await expect.poll(() => last.getDomRef()?.parentElement?.id).toBe(toolbar.getId());
    // The child must have left the popover when it returned, or its id would occur twice.
    expect(document.querySelectorAll(`[id="${last.getId()}"]`)).toHaveLength(1);
  });

  test("shows a segmented button as a select", async () => {
    const select = vi.fn();
    const segmented = new SegmentedButton({ buttons: [new Button({ text: "a" }), new Button({ text: "b" })], select });
    const toolbar = show(new OverflowToolbar({ width: "120px", content: [new Text({ width: "50px" }), segmented] }));
    await userEvent.click(toolbar.$("overflowButton")[0]);
    segmented.getAggregation("_select").focus();
    await userEvent.keyboard("{ArrowDown}{Enter}");
    // The choice made in the select must reach the segmented button as its selected button, with a
    // single select event.
    expect([select.mock.calls.length, segmented.getSelectedButton()]).toEqual([1, segmented.getButtons()[1].getId()]);
  });
});

describe("an overflow toolbar with a search field", () => {
  function create() {
    const [field, count] = [new SearchField({ width: "120px" }), new Text({ text: "1" })];
    const buttons = ["Near", "A button that is far too long to stay"].map((text) => new Button({ text }));
    const bar = show(new OverflowToolbar({ width: "360px", content: [field, count, ...buttons] }));
    return { bar, field, count, buttons };
  }

  test("is drawn anew only when the overflow's content changes", () => {
    const { bar, field, count, buttons } = create();
    field.focus();
    // This node serves as a witness: drawing the bar anew would replace it, and a user typing in
    // the field would be disturbed.
    const node = field.getDomRef();
    // Neither a slightly wider text nor a different overlong button alters which children
    // overflow, and finished font loading does not either, so the node must survive all three.
    count.setText("12");
    buttons[1].setText("Another that is far too long to stay");
    document.fonts.dispatchEvent(new Event("loadingdone"));
    draw();
    expect(field.getDomRef()).toBe(node);
    buttons[0].setText("Now this one is too long as well");
    draw();
    expect(bar._getPopover().getContent()).toEqual(buttons);
  });

  test("lends its button to a popover that is opened from the overflow", async () => {
    const { bar, buttons } = create();
    const popover = new Popover({ placement: "Bottom", content: new Button({ text: "Inside" }) });
    // Attached before anything is clicked, so that the opening cannot be missed.
    const opened = new Promise((resolve) => popover.attachAfterOpen((event) => resolve(event.getParameter("openBy"))));
    buttons[1].addDependent(popover).attachPress(() => popover.openBy(buttons[1]));
    await userEvent.click(bar._getOverflowButton().$()[0]);
    await userEvent.click(buttons[1].$()[0]);
    await expect.poll(() => bar._getPopover().isOpen()).toBe(false);
    expect(await opened).toBe(buttons[1]);
    // The pressed button vanishes with the overflow popover, so the new popover is placed at the
    // overflow button, while its event still names the pressed one as opener.
    expect([popover.isOpen(), popover._getOpenByDomRef()]).toEqual([true, bar._getOverflowButton().getDomRef()]);
  });
});
