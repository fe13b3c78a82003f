import type { AttachArguments, DetachArguments } from "vek/ui/base/EventProvider";
import type { ControlEvent } from "vek.util.events";
import type Control from "./Control";

/** Members for a picture that acts as a button for as long as it has a listener for "press". */
export default {
  attachPress<This>(this: This, ...args: AttachArguments): This {
    (this as Control).attachEvent("press", ...args).invalidate();
    return this;
  },

  detachPress<This>(this: This, ...args: DetachArguments): This {
    (this as Control).detachEvent("press", ...args).invalidate();
    return this;
  },

  ontap: press,
  onvekenter: press,

  onvekspace(this: Control, event: ControlEvent): void {
    if (this.hasListeners("press")) event.preventDefault();
    press.call(this, event);
  },
};

function press(this: Control, event: ControlEvent): void {
  if (!this.hasListeners("press")) return;
  event.setMarked();
  this.fireEvent("press", undefined, this.getMetadata().getEvent("press")?.allowPreventDefault);
}
