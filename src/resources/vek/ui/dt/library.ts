/*
 * Declares the design-time library to the core with its one enumeration, and adds that
 * enumeration's types to the global type map.
 */
import defineLibrary from "vek/ui/core/defineLibrary";
import enumeration, { type LibraryTypes } from "vek/ui/core/enumeration";

const types = { SelectionMode: enumeration("Multi", "Single") };

declare global {
  interface VekTypes extends LibraryTypes<"vek.ui.dt", typeof types> {}
}

export default defineLibrary(
  { name: "vek.ui.dt", dependencies: ["vek.ui.core"], description: "Vek Pelto library of design-time overlays" },
  types,
);
