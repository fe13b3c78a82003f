import DataType from "vek/ui/base/DataType";
import defineLibrary from "vek/ui/core/defineLibrary";
import enumeration, { type LibraryTypes } from "vek/ui/core/enumeration";
import FormHelper from "./form/FormHelper";

const textType = (name: string, pattern: RegExp) =>
  DataType.createType(
    `vek.ui.layout.${name}`,
    { isValid: (text: string) => pattern.test(text) },
    DataType.getType("string"),
  );

const types = {
  BackgroundDesign: enumeration("Solid", "Transparent", "Translucent"),
  BlockBackgroundType: enumeration("Default", "Light", "Mixed", "Accent"),
  BlockRowColorSets: enumeration("ColorSet1", "ColorSet2", "ColorSet3", "ColorSet4"),
  GridPosition: enumeration("Left", "Right", "Center"),
};

const formTypes = {
  /** A number of cells from 1 to 16; "full" gives a field a line of its own. */
  GridElementCells: textType("form.GridElementCells", /^(auto|full|[1-9]|1[0-6])$/),
  SimpleFormLayout: enumeration("ResponsiveLayout", "GridLayout", "ResponsiveGridLayout"),
};

declare global {
  interface VekTypes
    extends LibraryTypes<"vek.ui.layout", typeof types>,
      LibraryTypes<"vek.ui.layout.form", typeof formTypes> {}
}

export default defineLibrary(
  {
    name: "vek.ui.layout",
    dependencies: ["vek.ui.core"],
    extensions: {
      flChangeHandlers: {
        "vek.ui.layout.form.SimpleForm": {
          addSimpleFormGroup: "vek/ui/layout/changeHandler/AddSimpleFormGroup",
          hideSimpleFormField: "vek/ui/layout/changeHandler/HideSimpleForm",
          removeSimpleFormGroup: "vek/ui/layout/changeHandler/HideSimpleForm",
          unhideSimpleFormField: "vek/ui/layout/changeHandler/UnhideSimpleForm",
          moveSimpleFormField: "vek/ui/layout/changeHandler/MoveSimpleForm",
          moveSimpleFormGroup: "vek/ui/layout/changeHandler/MoveSimpleForm",
          renameLabel: "vek/ui/layout/changeHandler/RenameSimpleForm",
          renameTitle: "vek/ui/layout/changeHandler/RenameSimpleForm",
        },
      },
    },
  },
  { ...types, form: { ...formTypes, FormHelper } },
);
