import log from "vek.util.log";

const COMPLAINT = "vek.m.PopupHelper: calcPercentageSize, the first parameter";

export default {
  /** "25%" of 1000 is "250px". Null for what is no percentage. */
  calcPercentageSize(percentage: unknown, baseSize: number | string): string | null {
    if (typeof percentage !== "string") {
      log.warning(`${COMPLAINT}${percentage}isn't with type string`);
      return null;
    }
    if (percentage.indexOf("%") <= 0) {
      log.warning(`${COMPLAINT}${percentage}is not a percentage string (for example '25%')`);
      return null;
    }
    const pixels = (Number.parseFloat(percentage) * Number.parseFloat(String(baseSize))) / 100;
    // A whole number that floating point has missed by a hair must not lose a pixel.
    return `${Math.floor(Number(pixels.toFixed(6)))}px`;
  },
};
