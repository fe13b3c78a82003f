/** Dates and times as OData V4 writes them. */
const isoText = {
  /** Null unless the text names a day that exists, and a time. One without a zone is in UTC. */
  read(given: string): Date | null {
    const text = /T[\d:.]+$/i.test(given) ? `${given}Z` : given;
    const day = text.match(/^(\d{4}-\d\d-\d\d)T\d\d:\d\d(:\d\d(\.\d{1,12})?)?(Z|[+-]\d\d:\d\d)$/i)?.[1];
    const date = new Date(text.toUpperCase().replace(/(\.\d{3})\d+/, "$1"));
    return day && !Number.isNaN(date.getTime()) && new Date(day).toISOString().startsWith(day) ? date : null;
  },

  /** The UTC time of day, with `precision` digits for the fraction of a second. */
  writeTime(date: Date, precision: number): string {
    const [time, fraction] = date.toISOString().slice(11, -1).split(".");
    return precision ? `${time}.${fraction.padEnd(precision, "0").slice(0, precision)}` : time;
  },

  writeDay: (date: Date): string => date.toISOString().slice(0, 10),
};

export default isoText;
