import daylightSaving, { type Horizon, type RangePiece } from "./daylightSaving";
import timeUnits, { type Interval } from "./timeUnits";

/** A tick in zone time. Around a change of the clocks its three dates differ. */
export interface Tick {
  date: Date;
  /** Standard time: where it stands. */
  place: Date;
  /** What its label says. */
  shown: Date;
}

const { addHours } = daylightSaving;
const isSame = (a: Date, b: Date) => a.getTime() === b.getTime();

/** The ticks of the header's two rows: first those outside daylight saving, then those inside. */
const tickRows = {
  large(interval: Interval, pieces: RangePiece[]): Tick[] {
    return normalFirst(pieces).flatMap(({ range, dstRange }) =>
      timeUnits
        .ticks(interval, dstRange ?? range)
        .map((date) => ({ date, place: dstRange ? addHours(date, -1) : date, shown: date })),
    );
  },

  /** @param isFine Whether a tick falls on every change of the clocks, so that two pieces would both have it. */
  small(interval: Interval, pieces: RangePiece[], horizons: Horizon[], isFine: boolean): Tick[] {
    const isRepeated = (place: Date, haveDST: boolean) =>
      haveDST
        ? pieces.some((piece) => !piece.haveDST && isSame(piece.range[0], place))
        : horizons.some(({ startDate }) => isSame(startDate, place));

    return normalFirst(pieces).flatMap(({ range, dstRange, haveDST }) => {
      const ticks = timeUnits.ticks(interval, dstRange ?? range).map((date, index, all) => ({
        date,
        place: haveDST ? addHours(date, -1) : date,
        shown: readClock(date, index === all.length - 1, horizons),
      }));
      const last = ticks.at(-1);
      return isFine && last && isRepeated(last.place, haveDST) ? ticks.slice(0, -1) : ticks;
    });
  },
};

function normalFirst(pieces: RangePiece[]): RangePiece[] {
  return [...pieces.filter((piece) => !piece.haveDST), ...pieces.filter((piece) => piece.haveDST)];
}

/** A tick at a change of the clocks shows the time after the change. */
function readClock(date: Date, isLast: boolean, horizons: Horizon[]): Date {
  if (horizons.some(({ startDate }) => isSame(date, startDate))) return addHours(date, 1);
  return isLast && horizons.some(({ endDate }) => isSame(date, addHours(endDate, 1))) ? addHours(date, -1) : date;
}

export default tickRows;
