/*
 * Declares the icon control and works out what screen readers are told about it. Before a drawing,
 * `onBeforeRendering` prepares a hidden text if `ariaLabelledBy` is set. IconRenderer then reads
 * the tab stop and the ARIA state from here and draws that text inside the icon, so that the id in
 * the state has an element behind it.
 */
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import Control from "./Control";
import IconPool from "./IconPool";
import InvisibleText from "./InvisibleText";
import pressMembers from "./pressMembers";
import type { AriaState } from "./rendering/ariaState";

interface Icon extends Declared<typeof Icon> {}

/** One glyph of an icon font. With a listener for "press" it acts as a button. */
const Icon = defineClass("vek.ui.core.Icon").extends(
  Control,
  {
    library: "vek.ui.core",
    properties: {
      src: { type: "vek.ui.core.URI" },
      size: { type: "vek.ui.core.CSSSize" },
      /** Each colour is a member of `IconColor` or a CSS colour. */
      color: { type: "string" },
      hoverColor: { type: "string" },
      activeColor: { type: "string" },
      backgroundColor: { type: "string" },
      hoverBackgroundColor: { type: "string" },
      activeBackgroundColor: { type: "string" },
      width: { type: "vek.ui.core.CSSSize" },
      height: { type: "vek.ui.core.CSSSize" },
      /** Screen readers pass over a decorative icon, unless the keyboard can reach it. */
      decorative: { type: "boolean", defaultValue: true },
      useIconTooltip: { type: "boolean", defaultValue: true },
      alt: { type: "string" },
      noTabStop: { type: "boolean", defaultValue: false },
    },
    aggregations: {
      _invisibleText: { type: "vek.ui.core.InvisibleText", multiple: false, visibility: "hidden" },
    },
    associations: {
      ariaLabelledBy: { multiple: true, singularName: "ariaLabelledBy" },
    },
    events: { press: { allowPreventDefault: true } },
  },
  {
    ...pressMembers,

    onBeforeRendering() {
      if (!this.getAriaLabelledBy().length) return;
      // Made once and then reused with a fresh label. Its id must stay the one that
      // `_getAccessibilityAttributes` refers to.
      const text = this._getInvisibleText() ?? new InvisibleText(`${this.getId()}-label`);
      this.setAggregation("_invisibleText", text.setText(this._getLabel()), true);
    },

    _isTabStop(): boolean {
      return this.hasListeners("press") && !this.getNoTabStop();
    },

    _getInvisibleText(): InvisibleText | null {
      return this.getAggregation("_invisibleText") as InvisibleText | null;
    },

    _getLabel(): string {
      const info = IconPool.getIconInfo(this.getSrc());
      // An empty string counts as missing, so the search goes on. With no alt, tooltip or text, an
      // icon named "arrow-left" gives "arrow left"; an unknown one gives "".
      return this.getAlt() || this.getTooltip_AsString() || info?.text || info?.name.replaceAll("-", " ") || "";
    },

    _getAccessibilityAttributes(): AriaState {
      // A press listener alone does not lift this: with `noTabStop` set, a decorative icon stays
      // hidden from screen readers.
      if (this.getDecorative() && !this._isTabStop()) return { role: "presentation", hidden: true };
      // Follows the listener and not the tab stop, so an icon that isn't decorative is a button
      // even with `noTabStop`.
      const role = this.hasListeners("press") ? "button" : "img";
      if (!this.getAriaLabelledBy().length) return { role, label: this._getLabel() };
      return { role, labelledby: { value: `${this.getId()}-label`, append: true } };
    },
  },
);

declare global {
  interface VekTypes {
    "vek.ui.core.Icon": Icon;
  }
}

export default Icon;
