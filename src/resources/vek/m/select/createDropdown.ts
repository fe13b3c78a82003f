import type Control from "vek/ui/core/Control";
import type { ControlEvent } from "vek.util.events";
import Popover from "../Popover";

/** A popover that hangs under a field, is at least as wide, and leaves the focus in it. */
export default function createDropdown(field: Control, id?: string): Popover {
  const popover = new Popover(id, {
    showArrow: false,
    showHeader: false,
    placement: "VerticalPreferredBottom",
    offsetX: 0,
    offsetY: 0,
    bounce: false,
    horizontalScrolling: false,
    initialFocus: field,
  });
  let width = 0;
  const measure = () => {
    width = field.getDomRef()?.offsetWidth ?? 0;
  };
  const fit = () => popover.getDomRef()?.style.setProperty("min-width", `${width}px`);
  // The user may turn the device. A list that is wider than the screen makes the whole page small.
  const follow = () => {
    measure();
    fit();
  };
  popover.attachBeforeOpen(() => {
    // Measured before the list is in the page, which spares a layout of all its rows.
    follow();
    const sizes = new ResizeObserver(() => popover.lifetime.frame("field", follow));
    popover.lifetime.renew("field").own(sizes);
    const node = field.getDomRef();
    if (node) sizes.observe(node);
  });
  // First among the delegates, so that the popover is placed with its final width.
  popover.addDelegate({ onAfterRendering: fit }, true);
  popover.addDelegate({ onmousedown: (event: ControlEvent) => event.preventDefault() });
  return popover.addStyleClass("vekMDropdown");
}
