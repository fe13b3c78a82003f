import type Control from "vek/ui/core/Control";
import isComposing from "vek/ui/core/input/isComposing";
import isCovered from "./isCovered";

const ENTER = 13;

/** Acts when Enter, or a phone's Go key, is released in one of a box's fields while nothing is open over the page. */
export default function listenForEnter(box: Control, act: () => void, signal: AbortSignal): void {
  const isForBox = (event: KeyboardEvent) =>
    event.target instanceof HTMLInputElement &&
    Boolean(box.getDomRef()?.contains(event.target)) &&
    !(isComposing(event) || isCovered());

  // A key that closes a dialog or chooses from a list is released in the field that gets the focus back.
  let beganElsewhere = false;
  const onKeyDown = (event: KeyboardEvent) => {
    if (!event.repeat) beganElsewhere = !isForBox(event);
  };
  const onKeyUp = (event: KeyboardEvent) => {
    if ((event.keyCode || event.which) === ENTER && !beganElsewhere && isForBox(event)) act();
    beganElsewhere = false;
  };
  addEventListener("keydown", onKeyDown, { capture: true, signal });
  addEventListener("keyup", onKeyUp, { signal });
}
