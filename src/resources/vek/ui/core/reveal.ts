import type EventProvider from "vek/ui/base/EventProvider";
import type Control from "./Control";

type Holder = EventProvider & {
  /**
   * Brings a child into view that users can reach from here, such as one on another tab.
   * @returns False if there is no way to it, or a promise if that takes a while.
   */
  _reveal?(child: EventProvider): unknown;
};

/** Has all that is around the control show it, so that it can get the focus. @returns Whether it can be seen then. */
export default async function reveal(control: Control): Promise<boolean> {
  const way: [Holder, EventProvider][] = [];
  for (let child: Holder = control, holder = child.getEventingParent(); holder; holder = child.getEventingParent()) {
    way.unshift([holder, child]);
    child = holder;
  }
  // What lies in something hidden can't be drawn yet.
  for (const [holder, child] of way) if (holder._reveal && (await holder._reveal(child)) === false) return false;
  vek.ui.getCore().applyChanges();
  return true;
}
