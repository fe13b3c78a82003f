import Button from "vek/m/Button";
import DisplayListItem from "vek/m/DisplayListItem";
import Label from "vek/m/Label";
import Link from "vek/m/Link";
import List from "vek/m/List";
import ObjectAttribute from "vek/m/ObjectAttribute";
import ObjectListItem from "vek/m/ObjectListItem";
import ObjectNumber from "vek/m/ObjectNumber";
import ObjectStatus from "vek/m/ObjectStatus";
import StandardListItem from "vek/m/StandardListItem";
import Text from "vek/m/Text";
import Title from "vek/m/Title";
import type Control from "vek/ui/core/Control";
import CalendarAppointment from "vek/ui/unified/CalendarAppointment";
import CalendarRow from "vek/ui/unified/CalendarRow";
import { describe, expect, test } from "vitest";
import { createHost, draw } from "../../show";

/** What a reader sees from left to right. */
function seen(node: Node): string {
  const range = document.createRange();
  const letters: { letter: string; left: number }[] = [];
  const walker = document.createTreeWalker(node, NodeFilter.SHOW_TEXT);
  for (let text = walker.nextNode(); text; text = walker.nextNode()) {
    if (text.parentElement?.closest(".vekUiInvisibleText")) continue;
    [...(text.textContent ?? "")].forEach((letter, index) => {
      range.setStart(text, index);
      range.setEnd(text, index + 1);
      if (letter.trim()) letters.push({ letter, left: range.getBoundingClientRect().left });
    });
  }
  letters.sort((one, other) => one.left - other.left);
  return letters.map(({ letter }) => letter).join("");
}

function showIn(direction: string, control: Control): Element {
  const host = createHost();
  host.dir = direction;
  control.placeAt(host);
  draw();
  return control.getDomRef() as Element;
}

describe("on a right-to-left page", () => {
  test.each<[string, Control, string]>([
    ["a code", new Text({ text: "4711-X" }), "4711-X"],
    ["a code in a label", new Label({ text: "4711-X" }), "4711-X"],
    ["a phone number", new Link({ text: "+45 23" }), "+4523"],
    ["a label", new Label({ text: "4711-X" }), "4711-X"],
    ["a title", new Title({ text: "4711-X" }), "4711-X"],
    ["a button", new Button({ text: "4711-X" }), "4711-X"],
    ["a list's header", new List({ headerText: "4711-X", showNoData: false }), "4711-X"],
    ["a status", new ObjectStatus({ text: "-5 (a)", state: "Error" }), "-5(a)"],
    ["an attribute", new ObjectAttribute({ text: "4711-X" }), "4711-X"],
    ["an amount with its unit", new ObjectNumber({ number: "-5", unit: "EUR", state: "Error" }), "-5EUR"],
    ["an amount in a Hebrew unit", new ObjectNumber({ number: "-5", unit: "אב" }), "בא-5"],
    ["a Hebrew text", new Text({ text: "אב!" }), "!בא"],
    ["a text whose direction the app has set", new Text({ text: "4711-X", textDirection: "RTL" }), "X-4711"],
  ])("%s reads as it is written", (_, control, expected) => {
    expect(seen(showIn("rtl", control))).toBe(expected);
  });

  test("so does an appointment", () => {
    const [startDate, endDate] = [new Date(2027, 0, 4, 8), new Date(2027, 0, 4, 16)];
    const appointment = new CalendarAppointment({ title: "4711-X", text: "-5 (a)", startDate, endDate });
    showIn("rtl", new CalendarRow({ startDate, appointments: appointment }));
    expect(["Title", "Text"].map((part) => seen(appointment.getDomRef(part) as Element))).toEqual(["4711-X", "-5(a)"]);
  });

  test("so do the values of list rows, each at its own side", () => {
    const rows = [
      new StandardListItem({ title: "4711-X" }),
      new DisplayListItem({ label: "א", value: "+45" }),
      new ObjectListItem({ title: "4711-X", number: "-5", numberUnit: "EUR" }),
    ];
    showIn("rtl", new List({ items: rows }));
    expect(rows.map((row) => seen(row.getDomRef() as Element))).toEqual(["4711-X", "+45א", "-5EUR4711-X"]);
  });
});

test("on a left-to-right page, a Hebrew text keeps its own direction", () => {
  expect(seen(showIn("ltr", new Text({ text: "אב!" })))).toBe("!בא");
});

test("an amount leaves its object's title room, and goes below it where there is none", () => {
  const item = new ObjectListItem({ title: "Donaudampfschifffahrt", number: "1,000,000,250.00", numberUnit: "EUR" });
  const list = showIn("ltr", new List({ items: [item], width: "18rem" }));
  const [title, number] = [".vekMObjLTitle", ".vekMObjLNumberDiv"].map(
    (part) => list.querySelector(part)?.getBoundingClientRect() as DOMRect,
  );
  expect(title.width).toBeGreaterThan(120);
  expect(number.top).toBeGreaterThanOrEqual(title.bottom);
  expect(number.right).toBeLessThanOrEqual(list.getBoundingClientRect().right);
});
