import Icon from "vek/ui/core/Icon";
import IconPool from "vek/ui/core/IconPool";
import { expect, test, vi } from "vitest";
import { userEvent } from "vitest/browser";
import { draw, show } from "../../../show";

test.each([
  ["vek-icon://nav-back", true, false],
  ["add", true, true],
  ["vek-icon://rocket", true, true],
  ["vek-icon://constructor", false, undefined],
  ["vek-icon://other/add", false, undefined],
])("the pool knows %s: %s", (name, isKnown, suppressMirroring) => {
  const info = IconPool.getIconInfo(name);
  expect([Boolean(info), info?.suppressMirroring]).toEqual([isKnown, suppressMirroring]);
});

test("an icon becomes a button with its first listener, and takes nothing but a colour into its style", async () => {
  const icon = new Icon({ src: "vek-icon://add", alt: "Add", color: "red; position: fixed" });
  show(icon);
  expect(icon.getDomRef()).toHaveAttribute("aria-hidden", "true");
  expect(icon.getDomRef()?.style.position).toBe("");

  const press = vi.fn();
  icon.attachPress(press);
  draw();
  icon.focus();
  await userEvent.keyboard("{Enter} ");
  expect(press).toHaveBeenCalledTimes(2);
  expect(icon.getDomRef()).toHaveAccessibleName("Add");
});
