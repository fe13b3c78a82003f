/*
 * Defines a control that joins a title and a text into one line and can be pressed while it is
 * active. Tap and Enter both end in ontap, which checks the active flag once for the two of them.
 * The renderer and the list row ask _isEmpty first, so that a blank attribute takes up no space.
 */
import "./library";
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import Control, { type AccessibilityInfo } from "vek/ui/core/Control";
import type { ControlEvent } from "vek.util.events";

interface ObjectAttribute extends Declared<typeof ObjectAttribute> {}

/** One fact about an object, as a line of text. An active one is a link. */
const ObjectAttribute = defineClass("vek.m.ObjectAttribute").extends(
  Control,
  {
    library: "vek.m",
    properties: {
      title: { type: "string" },
      text: { type: "string" },
      active: { type: "boolean", defaultValue: false },
      textDirection: { type: "vek.ui.core.TextDirection", defaultValue: "Inherit" },
    },
    events: { press: { parameters: { domRef: { type: "object" } } } },
  },
  {
    _isEmpty(): boolean {
      // Blanks count as nothing: a title of " " with an empty text is empty, but one visible
      // character in either is enough.
      return !(this.getTitle() + this.getText()).trim();
    },

    getAccessibilityInfo(): AccessibilityInfo {
      return { description: `${this.getTitle()} ${this.getText()}`.trim(), focusable: this.getActive() };
    },

    ontap(event: ControlEvent): void {
      // An inactive attribute leaves the event unmarked and fires nothing.
      if (!this.getActive()) return;
      event.setMarked();
      this.firePress({ domRef: this.getDomRef() as HTMLElement });
    },

    onvekenter(event: ControlEvent): void {
      this.ontap(event);
    },
  },
);

declare global {
  interface VekTypes {
    "vek.m.ObjectAttribute": ObjectAttribute;
  }
}

export default ObjectAttribute;
