import defineLibrary from "vek/ui/core/defineLibrary";

export default defineLibrary(
  {
    name: "vek.ui.comp",
    dependencies: ["vek.ui.core", "vek.m", "vek.ui.layout", "vek.ui.generic.app"],
    description: "Vek Pelto library of controls that follow a service's metadata",
  },
  {},
);
