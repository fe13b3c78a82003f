/*
 * Registers the library with its enumerations and derives the global types from the same `types`
 * object, so names and values are written once. Removing a `CalendarEventType` value also stops
 * `DayMarks.removeTypes` from clearing that type's marks.
 */
import defineLibrary from "vek/ui/core/defineLibrary";
import enumeration, { type LibraryTypes } from "vek/ui/core/enumeration";

const types = {
  CalendarDesign: enumeration("Action", "Approval"),
  CalendarEventType: enumeration("Type00", "Type01", "Type04", "Type06", "Type07", "Type10"),
  CalendarSelectionMode: enumeration("SINGLE", "MULTIPLE", "RANGE"),
};

declare global {
  interface VekTypes extends LibraryTypes<"vek.me", typeof types> {}
}

export default defineLibrary(
  {
    name: "vek.me",
    dependencies: ["vek.ui.core"],
    description: "VekPelto library with controls specialized for mobile devices (extension).",
    ach: "PELTO-ME",
    supportedThemes: ["base", "vek_solvene", "vek_solvene_plus", "vek_glassmere", "vek_hcb"],
  },
  types,
);
