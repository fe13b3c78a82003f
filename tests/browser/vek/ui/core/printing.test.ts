import Page from "vek/m/Page";
import Text from "vek/m/Text";
import { expect, onTestFinished, test } from "vitest";
import { createHost, draw } from "../../../show";

test("a page is marked to grow on paper with all that it stands in, and is as before on the screen", () => {
  onTestFinished(() => void dispatchEvent(new Event("afterprint")));
  const host = createHost();
  host.style.height = "200px";
  const rows = Array.from({ length: 40 }, (_, index) => new Text({ text: `Row ${index}`, width: "100%" }));
  const page = new Page({ content: rows }).placeAt(host);
  draw();
  const growing = () => host.querySelectorAll(".vekUiPrintGrowing").length;
  dispatchEvent(new Event("beforeprint"));
  expect(host.classList).toContain("vekUiPrintGrowing");
  expect(page.getDomRef()?.classList).toContain("vekUiPrintGrowing");
  expect(rows[0].getDomRef()?.classList).not.toContain("vekUiPrintGrowing");
  dispatchEvent(new Event("afterprint"));
  expect(growing()).toBe(0);
});
