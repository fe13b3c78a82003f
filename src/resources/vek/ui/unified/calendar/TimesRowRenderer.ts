/*
 * Draws a row of hours, with the day above each run of cells.
 */
import createRowRenderer from "./createRowRenderer";
import units from "./units";

export default createRowRenderer({
  rootClass: "vekUiCalTimesRow",
  key: ["data-vek-time", "yyyyMMddHHmm"],
  largerUnit: units.Day,
  skeletons: { text: "j", full: "yMMMMdjm", heading: "MMMd" },
});
