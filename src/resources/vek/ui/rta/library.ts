import defineLibrary from "vek/ui/core/defineLibrary";

export default defineLibrary(
  {
    name: "vek.ui.rta",
    dependencies: ["vek.ui.core", "vek.m", "vek.ui.fl"],
    description: "Vek Pelto library with which key users adapt a running app",
  },
  {},
);
