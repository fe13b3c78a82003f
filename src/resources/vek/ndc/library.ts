import defineLibrary from "vek/ui/core/defineLibrary";

export default defineLibrary(
  {
    name: "vek.ndc",
    dependencies: ["vek.ui.core", "vek.m"],
    description: "VekPelto library with controls with native device capabilities.",
    supportedThemes: [],
  },
  {},
);
