import Link from "vek/m/Link";
import MessagePage from "vek/m/MessagePage";
import { expect, test, vi } from "vitest";
import { draw, show } from "../../show";

test("passes its settings on, and changes the kind of icon in place", () => {
  const navButtonPress = vi.fn();
  const page = show(new MessagePage({ showNavButton: true, customDescription: new Link(), navButtonPress }));
  const icon = page._oIconControl;
  page.setText("{None}").setDescription("Retry").setIcon("vek-icon://picture");
  expect(page._oIconControl).toBe(icon);
  page.setIcon("data:image/gif;base64,R0lGODlhAQABAAAAACH5BAEKAAEALAAAAAABAAEAAAICTAEAOw==");
  draw();
  const parts = [...page.$("page-cont").children()].map((node) => `${node.localName} ${node.textContent}`);
  expect(parts).toEqual(["img ", "span {None}", "a Retry"]);
  page.getDomRef("page-navButton")?.click();
  expect(navButtonPress).toHaveBeenCalledOnce();
});
