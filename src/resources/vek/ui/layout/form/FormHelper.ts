import type Button from "vek/m/Button";
import type Label from "vek/m/Label";
import type Toolbar from "vek/m/Toolbar";
import type Control from "vek/ui/core/Control";

/** The mobile library is loaded only by forms that need one of its controls. */
function mobileClass<Class>(name: string): Class {
  vek.ui.getCore().loadLibrary("vek.m");
  return vek.util.getObject(`vek.m.${name}`) as Class;
}

/** How forms make their labels and buttons. A control library may replace its members. */
const FormHelper = {
  /** Whether the arrow keys move between fields. Off, since text fields need them for the caret. */
  bArrowKeySupport: false as boolean,

  createLabel: (text: string): Label => new (mobileClass<typeof Label>("Label"))().setText(text),

  /** Runs on the group, and so does the handler. */
  createButton(this: object, id: string, onPress: () => void): Button {
    const button = new (mobileClass<typeof Button>("Button"))(id, { type: "Transparent" });
    button.attachPress(onPress, this);
    return button;
  },

  setButtonContent(button: Button, text: string, tooltip: string, image?: string, pressedImage?: string): void {
    button.setText(text).setIcon(image).setActiveIcon(pressedImage).setTooltip(tooltip);
  },

  /** @returns The toolbar to store. */
  setToolbar(toolbar?: Control | null): Control | null | undefined {
    (toolbar as Partial<Toolbar> | null | undefined)?.setDesign?.("Transparent", true);
    return toolbar;
  },

  addFormClass: (): string | undefined => undefined,
};

export default FormHelper;
