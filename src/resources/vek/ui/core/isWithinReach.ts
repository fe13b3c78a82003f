import type EventProvider from "vek/ui/base/EventProvider";
import type Control from "./Control";

type Holder = EventProvider &
  Partial<Pick<Control, "getVisible" | "getUIArea">> & {
    isOpen?(): boolean;
    /** Whether the child is a page that users have left, or have yet to come to. */
    _isOutOfView?(child: EventProvider): boolean;
  };

/**
 * Whether users can get at the control from where they are, if only by scrolling or on another tab: nothing around it is
 * hidden, a closed popup or another page.
 * @param top Only what lies between the two counts, and its pages are all within reach.
 */
export default function isWithinReach(control: Control, top?: EventProvider): boolean {
  if (!control.getVisible()) return false;
  let child: Holder = control;
  for (;;) {
    const holder: Holder | null | undefined = child.getEventingParent();
    if (!holder || holder === top || holder.getUIArea?.() === holder) return !!holder;
    if (holder.isOpen) return holder.isOpen();
    if (holder.getVisible?.() === false || (!top && holder._isOutOfView?.(child))) return false;
    child = holder;
  }
}
