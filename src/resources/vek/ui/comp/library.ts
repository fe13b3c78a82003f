/*
 * Defines the library, together with the handlers that apply changes to smart forms, their groups
 * and the elements in these. One object of enumerations goes both into the definition and into the
 * global types, so the two can't drift apart.
 */
import defineLibrary from "vek/ui/core/defineLibrary";
import enumeration, { type LibraryTypes } from "vek/ui/core/enumeration";

const smartfield = { JSONType: enumeration("String", "Boolean", "Integer") };

declare global {
  interface VekTypes extends LibraryTypes<"vek.ui.comp.smartfield", typeof smartfield> {}
}

/**
 * Renaming leads to one module for forms, groups and elements, and hiding to one for groups and
 * elements, so an edit to either module must suit each control that names it.
 */
export default defineLibrary(
  {
    name: "vek.ui.comp",
    dependencies: ["vek.ui.core", "vek.m", "vek.ui.layout", "vek.ui.generic.app"],
    description: "Vek Pelto library of controls that follow a service's metadata",
    extensions: {
      flChangeHandlers: {
        "vek.ui.comp.smartform.SmartForm": {
          moveElements: "default",
          addGroup: "vek/ui/comp/smartform/changeHandler/AddGroup",
          renameField: "vek/ui/comp/smartform/changeHandler/Rename",
        },
        "vek.ui.comp.smartform.Group": {
          moveElements: "default",
          addFields: "vek/ui/comp/smartform/changeHandler/AddFields",
          renameGroup: "vek/ui/comp/smartform/changeHandler/Rename",
          hideControl: "vek/ui/comp/smartform/changeHandler/HidePart",
        },
        "vek.ui.comp.smartform.GroupElement": {
          renameField: "vek/ui/comp/smartform/changeHandler/Rename",
          hideControl: "vek/ui/comp/smartform/changeHandler/HidePart",
        },
      },
    },
  },
  { smartfield },
);
