/*
 * Clicks a label in the browser and checks that the focus arrives at the control given as its
 * labelFor. The third entry of each case names the property that the same press has to turn true;
 * where it is undefined, the focus alone counts.
 */
import CheckBox from "vek/m/CheckBox";
import Input from "vek/m/Input";
import Label from "vek/m/Label";
import RadioButton from "vek/m/RadioButton";
import RatingIndicator from "vek/m/RatingIndicator";
import Select from "vek/m/Select";
import Slider from "vek/m/Slider";
import Switch from "vek/m/Switch";
import type Control from "vek/ui/core/Control";
import { expect, test } from "vitest";
import { userEvent } from "vitest/browser";
import { show } from "../../show";

test.each<[string, () => Control, string | undefined]>([
  ["text field", () => new Input(), undefined],
  ["select", () => new Select(), undefined],
  ["slider", () => new Slider(), undefined],
  ["rating", () => new RatingIndicator(), undefined],
  ["check box", () => new CheckBox(), "selected"],
  ["radio button", () => new RadioButton(), "selected"],
  ["switch", () => new Switch(), "state"],
])("a press on the label of a %s leads there, and sets a box", async (_, create, property) => {
  const control = show(create());
  const label = show(new Label({ text: "Urgent", labelFor: control }));
  await userEvent.click(label.getDomRef() as Element);
  // The focus may be on an inner element, hence contains, and it is polled because it need not
  // move within the click itself.
  await expect.poll(() => control.getDomRef()?.contains(document.activeElement)).toBe(true);
  if (property) expect(control.getProperty(property)).toBe(true);
});
