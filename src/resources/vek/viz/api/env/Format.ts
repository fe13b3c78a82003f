import ChartFormatter from "../../pelto/format/ChartFormatter";

export interface NumericFormatter {
  /** Anything but a text means that the format string is not this formatter's. */
  format(value: never, formatString: string): unknown;
}

let installed: NumericFormatter | null = null;
let lastOfApps: NumericFormatter | null = null;

/** How all charts of the page write their numbers. */
const Format = {
  /** Gives the formatter; with an argument it installs that first. */
  numericFormatter(formatter?: NumericFormatter | null): NumericFormatter | null {
    if (formatter === undefined) return installed;
    installed = formatter;
    if (!(formatter instanceof ChartFormatter)) lastOfApps = formatter;
    return installed;
  },

  /**
   * The value's text; nothing if no formatter knows the format string. Libraries replace each other's formatter while
   * their charts are still on the page, so the one that was replaced is asked too.
   */
  _format(value: number, formatString: string): string | undefined {
    for (const formatter of [installed, lastOfApps, ChartFormatter.getInstance()]) {
      const text = formatter?.format(value as never, formatString);
      if (typeof text === "string") return text;
    }
    return undefined;
  },
};

export default Format;
