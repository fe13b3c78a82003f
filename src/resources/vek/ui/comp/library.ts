import defineLibrary from "vek/ui/core/defineLibrary";
import enumeration, { type LibraryTypes } from "vek/ui/core/enumeration";

const smartfield = { JSONType: enumeration("String", "Boolean", "Integer") };

declare global {
  interface VekTypes extends LibraryTypes<"vek.ui.comp.smartfield", typeof smartfield> {}
}

export default defineLibrary(
  {
    name: "vek.ui.comp",
    dependencies: ["vek.ui.core", "vek.m", "vek.ui.layout", "vek.ui.generic.app"],
    description: "Vek Pelto library of controls that follow a service's metadata",
  },
  { smartfield },
);
