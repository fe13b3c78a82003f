/*
 * Draws a row of abbreviated months, with the year above each run of cells.
 */
import createRowRenderer from "./createRowRenderer";
import units from "./units";

export default createRowRenderer({
  rootClass: "vekUiCalMonthsRow",
  key: ["data-vek-month", "yyyyMMdd"],
  largerUnit: units.Year,
  skeletons: { text: "MMM", full: "yMMMM", heading: "y" },
});
