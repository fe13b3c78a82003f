/*
 * Declares the library of test tools, which depends on the core alone.
 */
import defineLibrary from "vek/ui/core/defineLibrary";

export default defineLibrary(
  { name: "vek.ui.test", dependencies: ["vek.ui.core"], description: "Vek Pelto library of tools for testing apps" },
  {},
);
