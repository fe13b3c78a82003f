import defineLibrary from "vek/ui/core/defineLibrary";
import enumeration, { type LibraryTypes } from "vek/ui/core/enumeration";

const types = { TaskCircleColor: enumeration("Red", "Yellow", "Green", "Gray") };

declare global {
  interface VekTypes extends LibraryTypes<"vek.ui.suite", typeof types> {}
}

export default defineLibrary(
  {
    name: "vek.ui.suite",
    dependencies: ["vek.ui.core"],
    description: "Vek UI library: vek.ui.suite (by Vek, Author)",
    ach: "PELTO-SUITE",
  },
  types,
);
