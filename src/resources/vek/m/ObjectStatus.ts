/*
 * Defines a status made of a title, an icon and a text. Setting the title or the text replaces the
 * words in the drawn element where that is enough, and takes the normal way through a new drawing
 * where parts would appear or vanish. The image control is kept by the status itself and destroyed
 * with it.
 */
import "./library";
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import Control, { type AccessibilityInfo } from "vek/ui/core/Control";
import dom from "vek.util.dom";
import ImageHelper, { type Picture } from "./helpers/ImageHelper";
import stateText from "./helpers/stateText";

/**
 * The image lives in a plain field and not in an aggregation, which is why exit has to destroy it.
 */
interface ObjectStatus extends Declared<typeof ObjectStatus> {
  _oImageControl?: Picture;
}

/** A status as title, icon and text, in the colour of its state. */
const ObjectStatus = defineClass("vek.m.ObjectStatus").extends(
  Control,
  {
    library: "vek.m",
    properties: {
      title: { type: "string" },
      text: { type: "string" },
      state: { type: "vek.ui.core.ValueState", defaultValue: "None" },
      icon: { type: "vek.ui.core.URI" },
      iconDensityAware: { type: "boolean", defaultValue: true },
      textDirection: { type: "vek.ui.core.TextDirection", defaultValue: "Inherit" },
    },
    associations: { ariaDescribedBy: { multiple: true, singularName: "ariaDescribedBy" } },
  },
  {
    setTitle<This>(this: This, title?: string | null): This {
      // The colon has to match the one the renderer writes after the title, as a patched title
      // does not pass through the renderer.
      setPart(this as ObjectStatus, "title", title, ":");
      return this;
    },

    setText<This>(this: This, text?: string | null): This {
      setPart(this as ObjectStatus, "text", text, "");
      return this;
    },

    // An icon alone makes the status worth drawing, but a state alone does not.
    _isEmpty(): boolean {
      return !(this.getText() + this.getIcon() + this.getTitle()).trim();
    },

    _getImageControl(): Picture {
      const settings = { src: this.getIcon(), densityAware: this.getIconDensityAware(), useIconTooltip: false };
      // The previous image is handed in and the result kept, so the field always holds the image
      // used last.
      this._oImageControl = ImageHelper.getImageControl(`${this.getId()}-icon`, this._oImageControl, this, settings);
      return this._oImageControl;
    },

    getAccessibilityInfo(): AccessibilityInfo {
      return { description: `${this.getTitle()} ${this.getText()} ${stateText(this.getState())}`.trim() };
    },

    exit(): void {
      this._oImageControl?.destroy();
    },
  },
);

function setPart(status: ObjectStatus, name: string, value: string | null | undefined, ending: string): void {
  // A blank value finds no node on purpose, since its span, or the whole status, may have to
  // disappear. A part that was not drawn before has no node either, and both cases lead to a new
  // drawing.
  const node = status.bOutput && String(value ?? "").trim() ? status.getDomRef(name) : null;
  status.setProperty(name, value, Boolean(node));
  // Reads the stored value back. A drawn title set to "Stock" becomes "Stock:", and a text gets no
  // ending.
  if (node) dom.setText(node, status.getProperty(name) + ending);
}

declare global {
  interface VekTypes {
    "vek.m.ObjectStatus": ObjectStatus;
  }
}

export default ObjectStatus;
