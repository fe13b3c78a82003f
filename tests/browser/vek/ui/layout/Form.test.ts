import Button from "vek/m/Button";
import CheckBox from "vek/m/CheckBox";
import HBox from "vek/m/HBox";
import Input from "vek/m/Input";
import Label from "vek/m/Label";
import Toolbar from "vek/m/Toolbar";
import type Control from "vek/ui/core/Control";
import Form from "vek/ui/layout/form/Form";
import FormContainer from "vek/ui/layout/form/FormContainer";
import FormElement from "vek/ui/layout/form/FormElement";
import FormHelper from "vek/ui/layout/form/FormHelper";
import FormLayout from "vek/ui/layout/form/FormLayout";
import GridLayout from "vek/ui/layout/form/GridLayout";
import ResponsiveGridLayout from "vek/ui/layout/form/ResponsiveGridLayout";
import ResponsiveLayout from "vek/ui/layout/form/ResponsiveLayout";
import GridData from "vek/ui/layout/GridData";
import { describe, expect, onTestFinished, test } from "vitest";
import { page, userEvent } from "vitest/browser";
import { draw, own, show } from "../../../show";

const inputs = (count: number) => Array.from({ length: count }, () => new Input());
const row = (label: string | undefined, ...fields: Control[]) => new FormElement({ label, fields });
const group = (...formElements: FormElement[]) => new FormContainer({ formElements });
const formOf = (layout: FormLayout, ...formContainers: FormContainer[]) =>
  show(new Form({ layout, formContainers, width: "1200px" }));
const cellClasses = (node: Element | null, prefix: string) =>
  [...(node?.parentElement?.classList ?? [])]
    .flatMap((name) => (name.startsWith(prefix) ? name.slice(prefix.length) : []))
    .join(" ");

test("a row's label names its fields, points at the first and shows that one is required", () => {
  const [first, second] = inputs(2);
  const element = row("{Name}", first, second).setLabel("{Name}");
  formOf(new FormLayout(), group(element));
  const inner = element.getLabelControl() as Label;
  expect(inner.getDomRef()?.getAttribute("for")).toBe(first.getIdForLabel());
  expect(second.getFocusDomRef()?.getAttribute("aria-labelledby")).toContain(inner.getId());
  second.setRequired(true);
  draw();
  expect(inner.getDomRef()?.className).toContain("vekMLabelRequired");

  const label = own(new Label());
  element.setLabel(label);
  expect([inner.bIsDestroyed, label.isRequired()]).toEqual([true, true]);
  element.setLabel(null);
  expect([label.isRequired(), label.getLabelForRendering()]).toEqual([false, null]);
});

test("a row's label stands before a button's or a box's own text, and doesn't take its place", async () => {
  const fields = [new Button({ text: "Recalculate" }), new Button({ text: "Reset" }), new CheckBox({ text: "Net" })];
  formOf(new FormLayout(), group(row("Amount", ...fields)));
  for (const name of ["Amount Recalculate", "Amount Reset"])
    await expect.element(page.getByRole("button", { name, exact: true })).toBeVisible();
  await expect.element(page.getByRole("checkbox", { name: "Amount Net", exact: true })).toBeVisible();
});

test.each(
  [FormLayout, GridLayout, ResponsiveGridLayout, ResponsiveLayout].map(
    (Layout) => [Layout.getMetadata().getName(), Layout] as const,
  ),
)("%s folds a group by its expander, but not by a minus typed into a field", (_name, Layout) => {
  const [field] = inputs(1);
  const folding = group(row("A", field)).setTitle("Group").setExpandable(true);
  formOf(new Layout(), folding);
  const minus = { key: "-", keyCode: 109, bubbles: true };
  field.getFocusDomRef()?.dispatchEvent(new KeyboardEvent("keydown", minus));
  expect(folding.getExpanded()).toBe(true);
  for (const isExpanded of [false, true]) {
    document.getElementById(`${folding.getId()}--Exp`)?.click();
    draw();
    expect(Boolean(field.getDomRef()?.offsetWidth)).toBe(isExpanded);
    expect(folding._oExpandButton?.getDomRef()?.getAttribute("aria-expanded")).toBe(String(isExpanded));
  }
});

describe("keys", () => {
  async function expectPath(start: Control, steps: [key: string, target: Control][]) {
    start.focus();
    for (const [key, target] of steps) {
      await userEvent.keyboard(key);
      expect(document.activeElement, key).toBe(target.getFocusDomRef());
    }
  }

  test("F6 goes from group to group, past collapsed ones, and then leaves the form", async () => {
    const [a, b, c, d] = inputs(4);
    const collapsed = group(row("C", c)).setTitle("C").setExpandable(true).setExpanded(false);
    formOf(new ResponsiveGridLayout(), group(row("A", a, b)), collapsed, group(row("D", d)));
    const after = show(new Input());
    const back = "{Shift>}{F6}{/Shift}";
    await expectPath(b, [
      ["{F6}", d],
      ["{F6}", after],
      [back, d],
      [back, a],
    ]);
  });

  test("the table layout moves by position, and Tab visits every stop inside a field", async () => {
    FormHelper.bArrowKeySupport = true;
    onTestFinished(() => {
      FormHelper.bArrowKeySupport = false;
    });
    const [a, b, c, d, e, f] = Array.from({ length: 6 }, () => new Button({ text: "x" }));
    const disabled = row("Off", new Input({ enabled: false }));
    formOf(
      new GridLayout(),
      group(row("A", a, b), disabled, row("C", c, d)),
      group(row("E", new HBox({ items: [e, f] }))),
    );
    await expectPath(b, [
      ["{ArrowDown}", d],
      ["{ArrowLeft}", c],
      ["{ArrowUp}", a],
      ["{End}", d],
      ["{Tab}", e],
      ["{Tab}", f],
      ["{Shift>}{Tab}{/Shift}", e],
    ]);
  });

  test("Tab in the table layout stops at the buttons in a group's toolbar", async () => {
    const [a, b] = inputs(2);
    const add = new Button({ text: "Add" });
    const second = group(row("B", b)).setToolbar(new Toolbar({ content: [add] }));
    formOf(new GridLayout(), group(row("A", a)), second);
    await expectPath(a, [
      ["{Tab}", add],
      ["{Tab}", b],
      ["{Shift>}{Tab}{/Shift}", add],
      ["{Shift>}{Tab}{/Shift}", a],
    ]);
  });

  test("a folded group of the table layout can be opened by keyboard", async () => {
    const [a, b, c] = inputs(3);
    const folded = group(row("B", b)).setTitle("B").setExpandable(true).setExpanded(false);
    formOf(new GridLayout(), group(row("A", a)), folded, group(row("C", c)));
    const expander = folded._oExpandButton as Button;
    await expectPath(a, [
      ["{Tab}", expander],
      ["{Tab}", c],
      ["{Shift>}{Tab}{/Shift}", expander],
    ]);
    await userEvent.keyboard("{Enter}");
    draw();
    expect(document.activeElement).toBe(expander.getFocusDomRef());
    await expectPath(expander, [
      ["{Tab}", b],
      ["{Tab}", c],
      ["{Shift>}{Tab}{/Shift}", b],
      ["{Shift>}{Tab}{/Shift}", expander],
      ["{Shift>}{Tab}{/Shift}", a],
    ]);
  });
});

describe("ResponsiveGridLayout", () => {
  const spans = { labelSpanL: 4, labelSpanM: 2, adjustLabelSpan: false };

  test.each([
    [{}, "Label", ["", "", ""], ["XL4 L4 M2 S12", "XL4 L4 M4 S12", "XL2 L2 M3 S12", "XL2 L2 M3 S12"]],
    [{}, undefined, ["", ""], ["XL6 L6 M6 S12", "XL6 L6 M6 S12"]],
    [{ emptySpanM: 2 }, "Label", ["", "L3 M1"], ["XL4 L4 M2 S12", "XL5 L5 M7 S12", "XL3 L3 M1 S12"]],
    [{ adjustLabelSpan: true, labelSpanS: 5 }, "Label", [""], ["XL2 L2 M2 S5", "XL10 L10 M10 S7"]],
  ])("spans with %o, %s and fields %j", (settings, label, fields, expected) => {
    const element = row(
      label,
      ...fields.map((span) => new Input().setLayoutData(span ? new GridData({ span }) : null)),
    );
    formOf(new ResponsiveGridLayout({ ...spans, ...settings }), group(element));
    expect(element._getControls().map((control) => cellClasses(control.getDomRef(), "vekUiRespGridSpan"))).toEqual(
      expected,
    );
  });

  test("finds the last line for any number of columns", () => {
    const groups = inputs(4).map((field) => group(row("A", field)));
    formOf(new ResponsiveGridLayout({ columnsXL: 4, columnsL: 3, columnsM: 1 }), ...groups);
    expect(groups.map((one) => cellClasses(one.getRenderedDomRef(), "vekUiFormResGridLastRow"))).toEqual([
      "XL",
      "XL",
      "XL",
      "XL L M",
    ]);
  });

  test("follows the form's width, its groups and their headers, and takes over from another layout", async () => {
    const [a, b] = inputs(2);
    const [first, second] = [group(row("A", a)), group(row("B", b))];
    const form = formOf(own(new ResponsiveGridLayout()), first, second);
    const top = (control: Control | null) =>
      Math.round(control?.getDomRef()?.getBoundingClientRect().top ?? Number.NaN);
    const label = first.getFormElements()[0].getLabelControl();
    expect(top(a)).toBe(top(b));
    expect(top(label)).toBeGreaterThan(top(a));
    form.$().css("width", "400px");
    await expect.poll(() => top(b) > top(a) && top(label) < top(a)).toBe(true);

    first.setTitle("Title");
    second.setVisible(false);
    draw();
    expect(form.getDomRef()?.querySelector(".vekUiFormResGridMain")).toBeNull();
    expect(first.getRenderedDomRef()?.id).toBe(`${first.getId()}---Panel`);
    expect(top(label)).toBeGreaterThan(top(a));
    first.destroyTitle();
    second.setVisible(true);
    draw();
    form.setLayout(new ResponsiveGridLayout());
    draw();
    expect(first.getRenderedDomRef()?.id).toBe(`${first.getId()}--Grid`);
    expect(top(a)).toBe(top(b));
  });
});
