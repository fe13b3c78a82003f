/*
 * Defines the library vek.ui.rta, with the libraries that it depends on.
 */
import defineLibrary from "vek/ui/core/defineLibrary";

export default defineLibrary(
  {
    name: "vek.ui.rta",
    dependencies: ["vek.ui.core", "vek.m", "vek.ui.fl", "vek.ui.dt", "vek.ui.unified"],
    description: "Vek Pelto library with which key users adapt a running app",
  },
  {},
);
