/*
 * Declares a one-line heading whose text can be replaced in place while it stays a heading.
 * TitleRenderer chooses the element and role depending on whether there is a text.
 */
import "./library";
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import Control, { type AccessibilityInfo } from "vek/ui/core/Control";

interface Title extends Declared<typeof Title> {}

/** A heading of one line. */
const Title = defineClass("vek.m.Title").extends(
  Control,
  {
    library: "vek.m",
    interfaces: ["vek.ui.core.IShrinkable"],
    properties: {
      text: { type: "string", defaultValue: "" },
      /** The place in the page's outline. */
      level: { type: "vek.ui.core.TitleLevel", defaultValue: "Auto" },
      /** The size, whatever the level. */
      titleStyle: { type: "vek.ui.core.TitleLevel", defaultValue: "Auto" },
      width: { type: "vek.ui.core.CSSSize" },
      textAlign: { type: "vek.ui.core.TextAlign", defaultValue: "Initial" },
    },
  },
  {
    setText<This>(this: This, text?: string | null): This {
      const title = this as Title;
      // An empty title is no heading.
      if (text && title.getText()) title.setTextProperty("text", text, "inner");
      else title.setProperty("text", text);
      return this;
    },

    getAccessibilityInfo(): AccessibilityInfo {
      return { role: "heading", description: this.getText(), focusable: false };
    },
  },
);

declare global {
  interface VekTypes {
    "vek.m.Title": Title;
  }
}

export default Title;
