import Button from "vek/m/Button";
import VBox from "vek/m/VBox";
import EasyScanLayout from "vek/ovp/ui/EasyScanLayout";
import { expect, test, vi } from "vitest";
import { userEvent } from "vitest/browser";
import { createHost, draw } from "../../show";
import { drag, pointIn, send } from "./pointer";

/** Cards by their letters; a small one is hidden. */
function showCards(letters: string, width = 1100, direction = "ltr") {
  const afterDragEnds = vi.fn();
  const content = [...letters].map(
    (text) => new VBox(`card${text}`, { height: "120px", visible: text < "a", items: new Button({ text }) }),
  );
  const layout = new EasyScanLayout({ content, afterDragEnds });
  const host = createHost();
  Object.assign(host.style, { width: `${width}px`, height: "600px", direction });
  layout.placeAt(host);
  draw();
  return {
    layout,
    host,
    afterDragEnds,
    card: (letter: string) => document.getElementById(`card${letter}`)?.parentElement as HTMLElement,
    order: () =>
      layout
        .getContent()
        .map((card) => card.getId().at(-1))
        .join(""),
    columns: () => [...host.querySelectorAll(".easyScanLayoutColumn")].map((column) => column.textContent).join(" "),
  };
}

test("the columns follow the width, and the cards keep their nodes and the focus", async () => {
  const { host, layout, card, columns } = showCards("ABxCDEFG");
  expect([columns(), card("B").ariaPosInSet, card("B").ariaSetSize]).toEqual(["ADG BE CF", "4", "7"]);
  const focused = card("C");
  await userEvent.click(focused, { position: { x: 200, y: 60 } });
  host.style.width = "900px";
  await expect.poll(columns).toBe("ACEG BDF");
  expect([document.activeElement, layout.getDomRef()?.className.match(/columns-\w+/g)]).toEqual([
    focused,
    ["columns-wide"],
  ]);
});

test.each(["ltr", "rtl"])("a dragged card takes another's place, and hidden ones keep theirs (%s)", (direction) => {
  const { host, card, order, columns, afterDragEnds } = showCards("AbCDE", 1100, direction);
  const places = ["A", "C"].map((letter) => pointIn(card(letter)));
  const release = drag(card("D"), pointIn(card("D")), places[0]);
  expect([pointIn(card("D")), pointIn(card("A"))].flat().map(Math.round)).toEqual(places.flat().map(Math.round));
  release();
  expect([order(), columns(), afterDragEnds.mock.calls.length]).toEqual(["DbACE", "DE A C", 1]);
  expect(host.querySelector(".easyScanLayoutItemWrapper[style], .dragAndDropMode")).toBe(null);
});

test("a card that grows during a drag pushes down those below it", async () => {
  const { card } = showCards("ABCD");
  const release = drag(card("B"), pointIn(card("B")), pointIn(card("C")));
  (card("A").firstElementChild as HTMLElement).style.height = "200px";
  const gap = () => card("D").getBoundingClientRect().top - card("A").getBoundingClientRect().bottom;
  await expect.poll(gap).toBeGreaterThan(0);
  release();
});

test("a short jerk, a pull at the corner and a drag that a redraw cuts off change nothing", () => {
  const { layout, card, order, afterDragEnds } = showCards("ABC");
  send(card("A"), "mousedown", pointIn(card("A")));
  send(card("A"), "mousemove", pointIn(card("B")));
  send(card("A"), "mouseup", pointIn(card("B")));
  drag(card("B"), pointIn(card("B"), -5, -5), pointIn(card("A")))();
  drag(card("C"), pointIn(card("C")), pointIn(card("A")));
  layout.rerender();
  send(card("C"), "mouseup", pointIn(card("A")));
  expect([order(), afterDragEnds.mock.calls.length]).toEqual(["ABC", 0]);
  expect(document.querySelector(".easyScanLayoutItemWrapperClone, .vekOVPDisableUserSelect")).toBe(null);
});

test("keys lead from card to card", async () => {
  const { card } = showCards("ABCDEFG");
  card("A").focus();
  const steps = [
    ["{ArrowRight}", "B"],
    ["{ArrowDown}", "E"],
    ["{ArrowDown}", "E"],
    ["{End}", "F"],
    ["{Control>}{Home}{/Control}", "C"],
    ["{Control>}{End}{/Control}", "F"],
    ["{Control>}{End}{/Control}", "G"],
    ["{PageUp}", "A"],
  ];
  for (const [keys, letter] of steps) {
    await userEvent.keyboard(keys);
    expect(document.activeElement, keys).toBe(card(letter));
  }
});

test("Tab passes through one card, and comes back to it", async () => {
  const { host, card } = showCards("ABC");
  const [before, after] = ["beforebegin", "afterend"].map((where) => {
    const input = document.createElement("input");
    (where === "afterend" ? createHost() : host.parentElement?.insertBefore(createHost(), host))?.append(input);
    return input;
  });
  before.focus();
  const button = card("B").querySelector("button");
  const back = "{Shift>}{Tab}{/Shift}";
  const steps = [
    ["{Tab}{ArrowRight}", card("B")],
    ["{Tab}", button],
    ["{Tab}", after],
    [back, card("B")],
    ["{F7}", button],
    ["{F7}", card("B")],
    ["{F6}", after],
    [back + back, before],
  ] as const;
  for (const [keys, focused] of steps) {
    await userEvent.keyboard(keys);
    expect(document.activeElement, keys).toBe(focused);
  }
});

test("with Ctrl the arrows take the card along, until Ctrl is released", async () => {
  const { host, card, order, afterDragEnds } = showCards("ABCDE");
  card("A").focus();
  await userEvent.keyboard("{Control>}{ArrowRight}{ArrowDown}");
  expect(card("A").classList).toContain("dragHovered");
  await userEvent.keyboard("{/Control}");
  expect([order(), document.activeElement, afterDragEnds.mock.calls.length]).toEqual(["BECDA", card("A"), 2]);
  expect(host.querySelector(".dragHovered, .dragAndDropMode")).toBe(null);
});
