/*
 * Declares the library to the framework: its name, its dependencies and its description.
 */
import defineLibrary from "vek/ui/core/defineLibrary";

export default defineLibrary(
  {
    name: "vek.suite.ui.generic.template",
    dependencies: ["vek.ui.core", "vek.ui.generic.app"],
    description: "The base component of apps that use the generic application services",
  },
  {},
);
