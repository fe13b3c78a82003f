/*
 * Arranges its items by flexbox properties and keeps what surrounds them right when an item is
 * drawn without its box. The renderer asks _getWrapperTag for the tag around each item and passes
 * the item to _follow, whose delegate then reports the item's own renderings back to this box.
 */
import "./library";
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import Control, { type AccessibilityInfo } from "vek/ui/core/Control";
import type { ControlEvent } from "vek.util.events";
import FlexBoxStylingHelper from "./FlexBoxStylingHelper";
import FlexItemData from "./FlexItemData";

interface FlexBox extends Declared<typeof FlexBox> {
  /** Follows each drawing of an item, which may have become visible or lost its flex styles. */
  _oItemDelegate?: object;
}

/** Lays its items out as a CSS flexible box. */
const FlexBox = defineClass("vek.m.FlexBox").extends(
  Control,
  {
    library: "vek.m",
    properties: {
      height: { type: "vek.ui.core.CSSSize" },
      width: { type: "vek.ui.core.CSSSize" },
      displayInline: { type: "boolean", defaultValue: false },
      direction: { type: "vek.m.FlexDirection", defaultValue: "Row" },
      fitContainer: { type: "boolean", defaultValue: false },
      renderType: { type: "vek.m.FlexRendertype", defaultValue: "Div" },
      justifyContent: { type: "vek.m.FlexJustifyContent", defaultValue: "Start" },
      alignItems: { type: "vek.m.FlexAlignItems", defaultValue: "Stretch" },
      wrap: { type: "vek.m.FlexWrap", defaultValue: "NoWrap" },
      alignContent: { type: "vek.m.FlexAlignContent", defaultValue: "Stretch" },
      backgroundDesign: { type: "vek.m.BackgroundDesign", defaultValue: "Transparent" },
    },
    defaultAggregation: "items",
    aggregations: { items: {} },
  },
  {
    // Redraws the whole box, because layout data shapes the wrappers, and these are written by the
    // box's renderer and not by the items.
    onLayoutDataChange() {
      this.invalidate();
    },

    /** The tag around an item, or none. */
    _getWrapperTag(item: Control): "li" | "div" | "" {
      // A nested box is itself the flex element, so it gets no wrapper, not even with the render
      // type "List".
      if (item instanceof FlexBox || this.getRenderType() === "Bare") return "";
      return this.getRenderType() === "List" ? "li" : "div";
    },

    _follow(item: Control): void {
      // Created once per box, so that removeDelegate later receives the same object that
      // addDelegate was given.
      this._oItemDelegate ??= {
        onBeforeRendering: ({ srcControl }: ControlEvent) => this._onItemRendering(srcControl),
        onAfterRendering: ({ srcControl }: ControlEvent) => this._onItemRendered(srcControl),
      };
      item.addDelegate(this._oItemDelegate);
    },

    _onItemRendering(item: Control): void {
      const data = item.getLayoutData();
      // The wrapper bears the layout data's id, so its placeholder class can follow the item's
      // visibility without drawing the box. An item that has moved to another parent is let go
      // here.
      if (item.getParent() === this) data?.getDomRef()?.classList.toggle("vekUiHiddenPlaceholder", !item.getVisible());
      else item.removeDelegate(this._oItemDelegate);
    },

    _onItemRendered(item: Control): void {
      const data = item.getLayoutData();
      // In a "Bare" box the flex styles sit on the item's own node and are lost with each drawing
      // of it; a wrapper would have kept them.
      const isBare = this.getRenderType() === "Bare" && item.getParent() === this;
      if (isBare && data instanceof FlexItemData) FlexBoxStylingHelper.setFlexItemStyles(null, data);
    },

    getAccessibilityInfo(): AccessibilityInfo {
      return { children: this.getItems() };
    },
  },
);

declare global {
  interface VekTypes {
    "vek.m.FlexBox": FlexBox;
  }
}

export default FlexBox;
