import FormattedText from "vek/m/FormattedText";
import Image from "vek/m/Image";
import Label from "vek/m/Label";
import Link from "vek/m/Link";
import ObjectAttribute from "vek/m/ObjectAttribute";
import ObjectStatus from "vek/m/ObjectStatus";
import { describe, expect, onTestFinished, test, vi } from "vitest";
import { userEvent } from "vitest/browser";
import { draw, show } from "../../show";

test("a label changes its text in place and marks a missing one", () => {
  const label = show(new Label({ labelFor: "field" }));
  const node = label.getDomRef();
  expect(node).toHaveClass("vekMLabelNoText");
  label.setText("<Name>");
  expect(node).not.toHaveClass("vekMLabelNoText");
  expect([node?.textContent, node?.getAttribute("for")]).toEqual(["<Name>", "field"]);
});

describe("a link", () => {
  test.each([
    ["an address", { href: "#there" }, 1, true],
    ["no address", {}, 1, false],
    ["a script address", { href: " java\nscript:alert(1)" }, 1, false],
    [
      "a listener that objects",
      { href: "#there", press: (event: { preventDefault(): void }) => event.preventDefault() },
      1,
      false,
    ],
    ["no use", { href: "#there", enabled: false }, 0, false],
  ])("with %s", async (_, settings, presses, follows) => {
    onTestFinished(() => history.replaceState(null, "", location.pathname + location.search));
    const press = vi.fn();
    const link = show(new Link({ text: "There", ...settings }).attachPress(press));
    for (const key of ["{Enter}", " "]) {
      history.replaceState(null, "", "#here");
      link.focus();
      await userEvent.keyboard(key);
      expect(location.hash).toBe(follows ? "#there" : "#here");
    }
    expect(press).toHaveBeenCalledTimes(2 * presses);
    expect(link.getDomRef()?.getAttribute("href")).not.toContain("alert");
  });

  test("removes only its own description, even one that is part of another's id", () => {
    const link = show(new Link({ text: "There", subtle: true }));
    const other = `${link.getDomRef()?.getAttribute("aria-describedby")}0`;
    link.addAriaDescribedBy(other);
    draw();
    expect(link.setSubtle(false).getDomRef()?.getAttribute("aria-describedby")).toBe(other);
  });
});

test("on a dense screen an image tries the sharper file, and reports an error only for the plain one", async () => {
  vi.stubGlobal("devicePixelRatio", 2);
  onTestFinished(() => void vi.unstubAllGlobals());
  const failed: unknown[] = [];
  const image: Image = show(new Image({ src: "missing.png?v=1", error: () => failed.push(image.$().attr("src")) }));
  expect(image.$().attr("src")).toBe("missing@2.png?v=1");
  await expect.poll(() => failed).toEqual(["missing.png?v=1"]);
});

test("an address cannot break out of a background's style", () => {
  const image = show(new Image({ mode: "Background", src: 'data:,a");color:red;x:("' }));
  const style = image.getDomRef()?.style;
  expect([style?.color, style?.backgroundImage.includes("color:red")]).toEqual(["", true]);
});

test("a formatted text keeps structure and drops scripts", () => {
  const text = show(
    new FormattedText({ htmlText: '<p onclick="x()">a<img src=x onerror=x()><a href="javascript:x()">b</a></p>' }),
  );
  expect(text.getDomRef()?.innerHTML).toBe("<p>a<a>b</a></p>");
});

test.each([ObjectStatus, ObjectAttribute])("a blank title has no colon (%#)", (Class) => {
  expect(
    show(new Class({ title: " ", text: "Open" }))
      .$()
      .text(),
  ).toBe("Open");
});
