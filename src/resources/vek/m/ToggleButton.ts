/*
 * Adds a pressed state to Button and flips it with each press that is let through. The state is
 * shown by changing the drawn elements directly, without a redraw.
 */
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import Button from "./Button";

interface ToggleButton extends Declared<typeof ToggleButton> {}

/** A button that stays down until it is pressed again. Its `press` has the parameter `pressed`. */
const ToggleButton = defineClass("vek.m.ToggleButton").extends(
  Button,
  {
    library: "vek.m",
    properties: { pressed: { type: "boolean", defaultValue: false } },
  },
  {
    setPressed<This>(this: This, pressed?: boolean | null): This {
      const button = (this as ToggleButton).setProperty("pressed", pressed, true);
      // Reads the property back, so that null or undefined ends up as the boolean the property
      // holds.
      button.getDomRef()?.setAttribute("aria-pressed", String(button.getPressed()));
      button.getDomRef("inner")?.classList.toggle("vekMToggleBtnPressed", button.getPressed());
      return this;
    },

    _press(): void {
      if (!this.getEnabled() || this.bIsDestroyed) return;
      // The state changes before the event is fired, so handlers find the same value in the
      // control and in the parameter.
      this.setPressed(!this.getPressed());
      this.firePress({ pressed: this.getPressed() });
    },
  },
);

declare global {
  interface VekTypes {
    "vek.m.ToggleButton": ToggleButton;
  }
}

export default ToggleButton;
