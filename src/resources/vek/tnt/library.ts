import defineLibrary from "vek/ui/core/defineLibrary";

export default defineLibrary(
  { name: "vek.tnt", dependencies: ["vek.ui.core", "vek.m"], description: "Vek Pelto library of responsive controls" },
  {},
);
