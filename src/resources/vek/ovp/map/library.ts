import defineLibrary from "vek/ui/core/defineLibrary";

// A library of its own, so that only pages with a map load the world's outlines.
export default defineLibrary(
  { name: "vek.ovp.map", dependencies: ["vek.ui.core"], description: "Vek Pelto library of the overview page's map" },
  {},
);
