import defineClass, { type Declared } from "vek/ui/base/defineClass";
import Button from "./Button";

interface AccButton extends Declared<typeof AccButton> {}

/** A button whose owner decides whether the keyboard and screen readers find it. */
const AccButton = defineClass("vek.m.AccButton").extends(Button, {
  library: "vek.m",
  properties: {
    tabIndex: { type: "string", bindable: "bindable" },
    ariaHidden: { type: "string", bindable: "bindable" },
  },
});

declare global {
  interface VekTypes {
    "vek.m.AccButton": AccButton;
  }
}

export default AccButton;
