/*
 * Defines the vek.viz library, with vek.ui.core as its dependency.
 */
import defineLibrary from "vek/ui/core/defineLibrary";

export default defineLibrary(
  { name: "vek.viz", dependencies: ["vek.ui.core"], description: "Vek Pelto library that draws charts" },
  {},
);
