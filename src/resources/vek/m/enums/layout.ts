import enumeration from "vek/ui/core/enumeration";

/** Enumerations of pages, bars, boxes and popups. */
export default {
  BackgroundDesign: enumeration("Solid", "Transparent", "Translucent"),
  BarDesign: enumeration("Auto", "Header", "SubHeader", "Footer"),
  DialogType: enumeration("Standard", "Message"),
  FlexAlignContent: enumeration("Start", "End", "Center", "SpaceBetween", "SpaceAround", "Stretch", "Inherit"),
  FlexAlignItems: enumeration("Start", "End", "Center", "Baseline", "Stretch", "Inherit"),
  FlexAlignSelf: enumeration("Auto", "Start", "End", "Center", "Baseline", "Stretch", "Inherit"),
  FlexDirection: enumeration("Row", "Column", "RowReverse", "ColumnReverse"),
  FlexJustifyContent: enumeration("Start", "End", "Center", "SpaceBetween", "SpaceAround", "Inherit"),
  FlexRendertype: enumeration("Div", "List", "Bare"),
  FlexWrap: enumeration("NoWrap", "Wrap", "WrapReverse"),
  IBarHTMLTag: enumeration("Div", "Header", "Footer"),
  OverflowToolbarPriority: enumeration("NeverOverflow", "High", "Low", "AlwaysOverflow"),
  PageBackgroundDesign: enumeration("Standard", "List", "Solid", "Transparent"),
  /** The spelling "Prefered" is the older one; both work. */
  PlacementType: enumeration(
    ...(["Left", "Right", "Top", "Bottom", "Vertical", "Horizontal", "Auto"] as const),
    ...(["VerticalPreferredTop", "VerticalPreferredBottom", "VerticalPreferedTop", "VerticalPreferedBottom"] as const),
    ...(["HorizontalPreferredLeft", "HorizontalPreferredRight"] as const),
    ...(["HorizontalPreferedLeft", "HorizontalPreferedRight"] as const),
    ...(["PreferredLeftOrFlip", "PreferredRightOrFlip", "PreferredTopOrFlip", "PreferredBottomOrFlip"] as const),
  ),
  ScreenSize: enumeration(
    ...(["Phone", "Tablet", "Desktop"] as const),
    ...(["XXSmall", "XSmall", "Small", "Medium", "Large", "XLarge", "XXLarge"] as const),
  ),
  SplitAppMode: enumeration("ShowHideMode", "StretchCompressMode", "PopoverMode", "HideMode"),
  ToolbarDesign: enumeration("Auto", "Transparent", "Info", "Solid"),
  VerticalPlacementType: enumeration("Top", "Bottom", "Vertical"),
};
