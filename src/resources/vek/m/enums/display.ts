import enumeration from "vek/ui/core/enumeration";

/** Enumerations of controls that show something. */
export default {
  CarouselArrowsPlacement: enumeration("Content", "PageIndicator"),
  DeviationIndicator: enumeration("None", "Up", "Down"),
  DraftIndicatorState: enumeration("Clear", "Saving", "Saved"),
  FrameType: enumeration("OneByOne", "TwoByOne"),
  GenericTileMode: enumeration("ContentMode", "HeaderMode"),
  IconTabFilterDesign: enumeration("Vertical", "Horizontal"),
  IconTabHeaderMode: enumeration("Standard", "Inline"),
  ImageMode: enumeration("Image", "Background"),
  LightBoxLoadingStates: enumeration("Loading", "Loaded", "Error", "TimeOutError"),
  LabelDesign: enumeration("Standard", "Bold"),
  LoadState: enumeration("Loaded", "Loading", "Failed", "Disabled"),
  ObjectMarkerType: enumeration("Flagged", "Favorite", "Draft", "Locked", "Unsaved"),
  QuickViewGroupElementType: enumeration("text", "phone", "email", "link", "pageLink"),
  ValueColor: enumeration("Neutral", "Good", "Critical", "Error"),
};
