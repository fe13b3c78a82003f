import type Control from "vek/ui/core/Control";

/** For controls that may have no lasting place on the screen: gives the control at which their popovers open instead. */
export default new WeakMap<object, () => Control | undefined>();
