/*
 * Defines the library with its name, the libraries it depends on, its themes and its description.
 */
import defineLibrary from "vek/ui/core/defineLibrary";

export default defineLibrary(
  {
    name: "vek.ui.generic.template",
    dependencies: ["vek.ui.core", "vek.ui.comp", "vek.ui.generic.app"],
    supportedThemes: ["base", "vek_glassmere"],
    description: "Library with the artifacts of the smart templates",
  },
  {},
);
