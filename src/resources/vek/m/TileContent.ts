import "./library";
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import Control from "vek/ui/core/Control";
import type GenericTile from "./GenericTile";

interface TileContent extends Declared<typeof TileContent> {
  _bRenderFooter: boolean;
}

/** One control inside a generic tile, with a line of text below it. */
const TileContent = defineClass("vek.m.TileContent").extends(
  Control,
  {
    library: "vek.m",
    properties: {
      footer: { type: "string" },
      frameType: { type: "vek.m.FrameType", defaultValue: "OneByOne" },
      /** Set by the tile. */
      disabled: { type: "boolean", defaultValue: false },
    },
    defaultAggregation: "content",
    aggregations: { content: { type: "vek.ui.core.Control", multiple: false } },
  },
  {
    onBeforeRendering() {
      this._bRenderFooter = this._getFooterText() !== "";
      this.getContent()?.addStyleClass("vekMTcInnerMarker");
    },

    /** None in a tile that shows only its header. */
    _getShownContent(): Control | null {
      const tile = this.getParent() as Partial<GenericTile> | null;
      return tile?._applyHeaderMode && tile.getMode?.() === "HeaderMode" ? null : this.getContent();
    },

    _getContentType(): string {
      return this.getContent()?.getMetadata().isKindOf("vek.m.NumericContent") ? "vekMTileCntNumeric" : "";
    },

    _getFooterText(): string {
      return this.getFooter();
    },

    getTooltip_AsString(): string {
      return Control.prototype.getTooltip_AsString.call(this) ?? "";
    },

    /** What a screen reader says of it. */
    getAltText(): string {
      const content = this._getShownContent();
      const text = content?.getAccessibilityInfo()?.description || content?.getTooltip_AsString();
      return [text, this._getFooterText()].filter(Boolean).join("\n");
    },
  },
);

declare global {
  interface VekTypes {
    "vek.m.TileContent": TileContent;
  }
}

export default TileContent;
