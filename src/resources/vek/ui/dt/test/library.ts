import defineLibrary from "vek/ui/core/defineLibrary";

/** A library of its own, so that adapting an app does not load it. */
export default defineLibrary(
  {
    name: "vek.ui.dt.test",
    dependencies: ["vek.ui.core", "vek.ui.dt"],
    description: "Vek Pelto library that rates controls for the design time",
  },
  {},
);
