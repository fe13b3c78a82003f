import type Dialog from "vek/m/Dialog";
import InstanceManager from "vek/m/InstanceManager";
import type Popover from "vek/m/Popover";

/** Whether something is open over the page. What is only fading out takes no more input, and the page does. */
export default function isCovered(): boolean {
  const popups = [...InstanceManager.getOpenDialogs(), ...InstanceManager.getOpenPopovers()] as (Dialog | Popover)[];
  return popups.some(({ oPopup }) => oPopup.getOpenState() !== "CLOSING");
}
