import DataType from "vek/ui/base/DataType";
import ManagedObject from "vek/ui/base/ManagedObject";
import defineLibrary from "./defineLibrary";
import enumeration, { type LibraryTypes } from "./enumeration";

const textType = (name: string, isValid: (text: string) => boolean) =>
  DataType.createType(`vek.ui.core.${name}`, { isValid }, DataType.getType("string"));

const NUMBER = String.raw`[-+]?(\d+|\d*\.\d+)`;
const LENGTH = `[-+]?0*\\.?0+|${NUMBER}(px|r?em|ex|ch|[sld]?v[wh]|vmin|vmax|cm|mm|in|pt|pc|%)`;
const SIZE = new RegExp(String.raw`^(|auto|inherit|${LENGTH}|(calc|min|max|clamp|var)\([\w\s.,%()*/+-]+\))$`, "i");

/** The enumerations and data types that all libraries share. */
const library = {
  BarColor: enumeration("NEUTRAL", "POSITIVE", "CRITICAL", "NEGATIVE"),
  CalendarType: enumeration("Gregorian", "Islamic", "Japanese", "Persian", "Buddhist"),
  HorizontalAlign: enumeration("Begin", "End", "Left", "Right", "Center"),
  IconColor: enumeration("Default", "Positive", "Negative", "Critical", "Neutral", "Contrast"),
  MessageType: enumeration("Information", "Warning", "Error", "None", "Success"),
  OpenState: enumeration("OPEN", "CLOSED", "OPENING", "CLOSING"),
  Orientation: enumeration("Horizontal", "Vertical"),
  Priority: enumeration("None", "Low", "Medium", "High"),
  TextAlign: enumeration("Begin", "End", "Left", "Right", "Center", "Initial"),
  TextDirection: enumeration("LTR", "RTL", "Inherit"),
  TitleLevel: enumeration("Auto", "H1", "H2", "H3", "H4", "H5", "H6"),
  ValueState: enumeration("Error", "Warning", "Success", "None"),
  VerticalAlign: enumeration("Bottom", "Middle", "Top", "Inherit"),

  CSSColor: textType("CSSColor", (text) => text === "" || CSS.supports("color", text)),
  CSSSize: textType("CSSSize", (text) => SIZE.test(text)),
  ID: textType("ID", (text): boolean => ManagedObject.isValidId(text)),
  URI: textType("URI", () => true),
};

declare global {
  interface VekTypes extends LibraryTypes<"vek.ui.core", typeof library> {
    "vek.ui.core.Label": VekTypes["vek.ui.core.Control"];
    "vek.ui.core.Toolbar": VekTypes["vek.ui.core.Control"];
  }
}

/** The functions of `vek.ui` that load their module when they are first read. */
const FACTORIES = {
  component: "Component",
  controller: "mvc/Controller",
  jsonview: "mvc/JSONView",
  jsview: "mvc/JSView",
  template: "tmpl/Template",
  view: "mvc/View",
  xmlfragment: "Fragment",
  xmlview: "mvc/XMLView",
};
for (const [name, module] of Object.entries(FACTORIES)) {
  vek.ui.lazyRequire._onDemand(`vek/ui/core/${module}`, `vek.ui.${name}`);
}

export default defineLibrary(
  {
    name: "vek.ui.core",
    interfaces: ["IShrinkable", "Label", "PopupInterface", "Toolbar"].map((name) => `vek.ui.core.${name}`),
  },
  library,
);
