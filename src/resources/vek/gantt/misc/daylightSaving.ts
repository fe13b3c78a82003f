const HOUR = 3_600_000;

export interface Horizon {
  startDate: Date;
  endDate: Date;
}

/** A part of a window, in the zone's standard time. */
export interface RangePiece {
  haveDST: boolean;
  range: Date[];
  /** The same on the clock, an hour later. */
  dstRange?: Date[];
}

/** Divides time into what lies inside and outside the periods of daylight saving. */
const daylightSaving = {
  addHours: (date: Date, hours: number): Date => new Date(date.getTime() + hours * HOUR),

  /** The pieces inside the horizons, then the others in the order of time. */
  split(horizons: Horizon[], start: Date, end: Date): RangePiece[] {
    const daylight: RangePiece[] = [];
    let normal: RangePiece[] = [{ haveDST: false, range: [start, end] }];
    for (const horizon of horizons) {
      const pieces = normal.flatMap(({ range }) => daylightSaving.splitOnce(horizon, range[0], range[1]));
      daylight.push(...pieces.filter((piece) => piece.haveDST));
      normal = pieces.filter((piece) => !piece.haveDST);
    }
    return [...daylight, ...normal];
  },

  splitOnce({ startDate, endDate }: Horizon, start: Date, end: Date): RangePiece[] {
    if (start >= endDate || (start < startDate && end <= startDate)) return [{ haveDST: false, range: [start, end] }];
    const beginsBefore = start < startDate;
    const goesOn = beginsBefore ? end >= endDate : end > endDate;
    const range = [beginsBefore ? startDate : start, goesOn ? endDate : end];
    return [
      ...(beginsBefore ? [{ haveDST: false, range: [start, startDate] }] : []),
      { haveDST: true, range, dstRange: range.map((date) => daylightSaving.addHours(date, 1)) },
      ...(goesOn ? [{ haveDST: false, range: [endDate, end] }] : []),
    ];
  },
};

export default daylightSaving;
