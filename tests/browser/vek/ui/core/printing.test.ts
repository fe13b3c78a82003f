/*
 * Sends the events that a browser fires around printing and checks the layout between them. Sizes
 * on paper are read in a callback handed to `printing.join`, and its return value ends that
 * membership. Each test registers a closing "afterprint" early, so that a failed expectation
 * doesn't leave the page in its print state.
 */
import Input from "vek/m/Input";
import Page from "vek/m/Page";
import Text from "vek/m/Text";
import printing from "vek/ui/core/printing";
import Grid from "vek/ui/layout/Grid";
import { expect, onTestFinished, test } from "vitest";
import { page as browserPage } from "vitest/browser";
import { createHost, draw, show } from "../../../show";

test("a page is marked to grow on paper with all that it stands in, and is as before on the screen", () => {
  onTestFinished(() => void dispatchEvent(new Event("afterprint")));
  const host = createHost();
  // The host is too low for 40 rows, so on paper it has to grow together with the page inside it.
  host.style.height = "200px";
  const rows = Array.from({ length: 40 }, (_, index) => new Text({ text: `Row ${index}`, width: "100%" }));
  const page = new Page({ content: rows }).placeAt(host);
  draw();
  const growing = () => host.querySelectorAll(".vekUiPrintGrowing").length;
  dispatchEvent(new Event("beforeprint"));
  expect(host.classList).toContain("vekUiPrintGrowing");
  expect(page.getDomRef()?.classList).toContain("vekUiPrintGrowing");
  // The mark goes from the page upwards to its surroundings, not down to the rows.
  expect(rows[0].getDomRef()?.classList).not.toContain("vekUiPrintGrowing");
  dispatchEvent(new Event("afterprint"));
  expect(growing()).toBe(0);
});

test("a grid has the columns of the sheet before what stands in them is measured", async () => {
  onTestFinished(() => browserPage.viewport(innerWidth, innerHeight));
  await browserPage.viewport(1280, 800);
  onTestFinished(() => void dispatchEvent(new Event("afterprint")));
  const [drawing, other] = [new Text(), new Text()];
  const grid = show(new Grid({ defaultSpan: "XL6 L6 M12 S12", content: [drawing, other], width: "600px" }));
  const widths: (number | undefined)[] = [];
  const measure = () => void widths.push(drawing.getDomRef()?.parentElement?.offsetWidth);
  onTestFinished(printing.join(measure));
  measure();
  for (const type of ["beforeprint", "afterprint"]) dispatchEvent(new Event(type));
  // The first width is measured directly, the other three during the events. On screen a cell is
  // one of two columns, 292 wide; on paper it has the full 600. The last value shows that the
  // columns are back before the final measuring.
  expect(widths).toEqual([292, 600, 600, 292]);
  expect(grid.getDomRef()?.className).toContain("Desktop");
});

test("a field that is too narrow for its text breaks it on paper, and keeps a password to itself", () => {
  onTestFinished(() => void dispatchEvent(new Event("afterprint")));
  const value = "is between 10000 and 50000";
  const fields = ["Text", "Password"].map((type) => show(new Input({ type: type as "Text", value, width: "6rem" })));
  const heights = () => fields.map((field) => field.getDomRef()?.offsetHeight ?? 0);
  // The field's height on screen is the measure for both checks: on paper the text field must be
  // taller, while the password field must not change.
  const former = heights();
  let onPaper: number[] = [];
  onTestFinished(printing.join(() => (onPaper = heights())));
  dispatchEvent(new Event("beforeprint"));
  expect(onPaper).toEqual([expect.toSatisfy((height) => height > former[0]), former[1]]);
  dispatchEvent(new Event("afterprint"));
  expect(heights()).toEqual(former);
});
