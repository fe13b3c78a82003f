import type Button from "vek/m/Button";
import OverflowToolbarButton from "vek/m/OverflowToolbarButton";

/** In the toolbar the name is the button's tooltip; in the overflow, where a finger sees none, it is its text too. */
export default function iconButton(
  id: string,
  icon: string | null,
  name: string | undefined,
  press: () => void,
): Button {
  return new OverflowToolbarButton(id, { icon, press }).setText(name).setTooltip(name);
}
