/*
 * Sets up the vek.uxap library when it is loaded. The enumerations and the one checked string type
 * are built first, then handed to defineLibrary together with the text model and the utilities,
 * and the result is the default export. The same object of types also feeds the global VekTypes
 * interface, so a type added there is known to the compiler as well.
 */
import DataType from "vek/ui/base/DataType";
import defineLibrary from "vek/ui/core/defineLibrary";
import enumeration, { type LibraryTypes } from "vek/ui/core/enumeration";
import ResourceModel from "vek/ui/model/resource/ResourceModel";
import Utilities from "./Utilities";

/**
 * The keys become the type names in the library's description. The column type takes "auto" or one
 * digit from 1 to 4 as text, so "3" passes while "5" and "12" do not.
 */
const listedTypes = {
  /** How many of a subsection's columns a block takes. */
  BlockBaseColumnLayout: DataType.createType(
    "vek.uxap.BlockBaseColumnLayout",
    { isValid: (text: string) => /^(auto|[1-4])$/.test(text) },
    DataType.getType("string"),
  ),
  ObjectPageConfigurationMode: enumeration("JsonURL", "JsonModel"),
  ObjectPageHeaderDesign: enumeration("Light", "Dark"),
  ObjectPageHeaderPictureShape: enumeration("Circle", "Square"),
  ObjectPageSubSectionLayout: enumeration("TitleOnTop", "TitleOnLeft"),
  ObjectPageSubSectionMode: enumeration("Collapsed", "Expanded"),
};

/**
 * What is added here reaches the export and VekTypes, but not the list of type names that is given
 * to defineLibrary.
 */
const types = {
  ...listedTypes,
  BlockBaseFormAdjustment: enumeration("BlockColumns", "OneColumn", "None"),
  Importance: enumeration("Low", "Medium", "High"),
};

const i18nModel = new ResourceModel({ bundleUrl: vek.util.getModulePath("vek.uxap.i18n.i18n", ".properties") });

declare global {
  interface VekTypes extends LibraryTypes<"vek.uxap", typeof types> {}
}

export default defineLibrary(
  {
    name: "vek.uxap",
    dependencies: ["vek.ui.core", "vek.m", "vek.ui.layout"],
    types: Object.keys(listedTypes).map((name) => `vek.uxap.${name}`),
    extensions: {
      flChangeHandlers: {
        "vek.uxap.ObjectPageLayout": { moveElements: "default" },
        "vek.uxap.ObjectPageSection": {
          hideControl: "default",
          unhideControl: "default",
          stashControl: "default",
          unstashControl: "default",
        },
        "vek.ui.core._StashedControl": { unstashControl: "default" },
      },
    },
  },
  { ...types, i18nModel, Utilities },
);
