/*
 * Defines a marker that shows its type either as an icon or as a word, through one hidden inner
 * control. The glyph table decides: a type listed there becomes an icon, and any other type
 * becomes text. The inner control is made on demand while drawing and thrown away before the next
 * drawing, so a changed type needs no setter of its own.
 */
import "./library";
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import Control from "vek/ui/core/Control";
import Icon from "vek/ui/core/Icon";
import IconPool from "vek/ui/core/IconPool";
import getText from "./helpers/getText";
import Text from "./Text";

/** The other markers are words. */
const ICONS: Record<string, string | undefined> = { Flagged: "flag", Favorite: "star", Locked: "lock" };

interface ObjectMarker extends Declared<typeof ObjectMarker> {}

/** Marks an object as flagged, a favourite, locked, a draft or unsaved. */
const ObjectMarker = defineClass("vek.m.ObjectMarker").extends(
  Control,
  {
    library: "vek.m",
    /** Without a type there is nothing to show. */
    properties: { type: { type: "vek.m.ObjectMarkerType", defaultValue: null } },
    aggregations: { _innerControl: { type: "vek.ui.core.Control", multiple: false, visibility: "hidden" } },
  },
  {
    onBeforeRendering(): void {
      // The inner control has a fixed id, so the old one has to go before _getInnerControl can
      // make its successor.
      this.destroyAggregation("_innerControl", "KeepDom");
    },

    _isIconVisible(): boolean {
      return Boolean(this._getGlyph());
    },

    _isTextVisible(): boolean {
      return Boolean(this.getType()) && !this._isIconVisible();
    },

    _getGlyph(): string | undefined {
      // A missing type looks up the empty key, which has no entry, and so gives no glyph.
      return ICONS[this.getType() ?? ""];
    },

    _getInnerControl(): Control {
      if (!this.getAggregation("_innerControl")) {
        // Icon and text get the same id ending, so a list row can name the marker in its label
        // without knowing which of the two it is.
        const [id, icon, type] = [`${this.getId()}-text`, this._getGlyph(), this.getType()];
        // The type makes the text key: "Flagged" asks for OM_FLAGGED. An icon carries the words as
        // its tooltip.
        const text = type ? getText(`OM_${type.toUpperCase()}`) : "";
        const inner = icon
          ? new Icon(id, { src: IconPool.getIconURI(icon), decorative: false }).setTooltip(text)
          : new Text(id).setText(text);
        // The true keeps this from asking for a new drawing, as it happens in the middle of one.
        this.setAggregation("_innerControl", inner, true);
      }
      return this.getAggregation("_innerControl");
    },
  },
);

declare global {
  interface VekTypes {
    "vek.m.ObjectMarker": ObjectMarker;
  }
}

export default ObjectMarker;
