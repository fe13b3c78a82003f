/*
 * Tells which controls may sit in the popover and changes their look while they are there. The
 * lookup climbs a control's class hierarchy until it meets an entry of the table. Its answer
 * serves both as the test for support and as the name of the event to listen to. preProcess and
 * postProcess are a pair: the second clears the flag and, for buttons, the listener and classes
 * that the first has set.
 */
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import BaseObject from "vek/ui/base/Object";
import type Control from "vek/ui/core/Control";
import Button from "./Button";

interface OverflowToolbarAssociativePopoverControls extends Declared<typeof controlsClass> {}

/** The classes, with their subclasses, that can sit in the popover, and the event that ends their use there. */
const SUPPORTED: Record<string, string> = {
  "vek.m.Button": "press",
  "vek.m.CheckBox": "select",
  "vek.m.ComboBox": "change",
  "vek.m.InputBase": "",
  "vek.m.SearchField": "search",
  "vek.m.SegmentedButton": "select",
  "vek.m.Select": "change",
  "vek.m.SplitButton": "press",
};

const controlsClass = defineClass("vek.m.OverflowToolbarAssociativePopoverControls").extends(
  BaseObject,
  {},
  {
    preProcess(control: Control): void {
      // OverflowToolbarButton reads this flag to show its text beside the icon.
      Object.assign(control.removeStyleClass("vekMBarChild vekMTBShrinkItem"), { _bInOverflow: true });
      if (control instanceof Button) this._preProcessVekMButton(control);
    },

    postProcess(control: Control): void {
      Object.assign(control, { _bInOverflow: false });
      if (control instanceof Button) this._postProcessVekMButton(control);
    },

    _preProcessVekMButton(button: Button): void {
      // The icon classes are set at once and again after each "_change", so they follow an icon
      // that is set or removed later.
      markIcon(button.attachEvent("_change", this._onVekMButtonUpdated, this));
    },

    _postProcessVekMButton(button: Button): void {
      button.detachEvent("_change", this._onVekMButtonUpdated, this);
      button.removeStyleClass("vekMOTAPButtonWithIcon vekMOTAPButtonNoIcon");
    },

    _onVekMButtonUpdated(event: { getSource(): unknown }): void {
      markIcon(event.getSource() as Button);
    },
  },
);

/** Knows which controls can sit in the popover of an overflow toolbar, and adapts them while they do. */
const OverflowToolbarAssociativePopoverControls = Object.assign(controlsClass, {
  // The test is against undefined because "" is a valid answer: a vek.m.InputBase is supported but
  // has no closing event.
  supportsControl: (control: Control): boolean => findClosingEvent(control) !== undefined,
  getClosingEvent: findClosingEvent,
});

/**
 * The nearest listed class wins, so an unlisted subclass of vek.m.Button yields "press". With no
 * listed ancestor the loop runs out of parents and the result is undefined.
 */
function findClosingEvent(control: Control): string | undefined {
  type Lineage = { getName(): string; getParent(): Lineage | undefined };
  let metadata = control.getMetadata() as Lineage | undefined;
  while (metadata && !(metadata.getName() in SUPPORTED)) metadata = metadata.getParent();
  return metadata && SUPPORTED[metadata.getName()];
}

function markIcon(button: Button): void {
  button.toggleStyleClass("vekMOTAPButtonWithIcon", Boolean(button.getIcon()));
  button.toggleStyleClass("vekMOTAPButtonNoIcon", !button.getIcon());
}

declare global {
  interface VekTypes {
    "vek.m.OverflowToolbarAssociativePopoverControls": OverflowToolbarAssociativePopoverControls;
  }
}

export default OverflowToolbarAssociativePopoverControls;
