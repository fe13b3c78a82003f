import type { Datum } from "../../../drawingRecords";
import Format from "../../../misc/Format";
import recordsOf from "../../recordsOf";
import type Shape from "../../Shape";

/** A period as it is drawn: it lasts until the next one starts. Positions have one decimal. */
export interface Step {
  left: string;
  right: string;
  supply: number;
  demand: number;
}

const timeOf = (value: unknown) => Format.ketraTimestampToDate(value)?.getTime() ?? Number.NaN;

/** The periods of a utilization record: `{ period: [{ start_date, end_date, supply, demand }, …] }`. */
const periods = {
  position(shape: Shape, time: unknown): string {
    const x = shape._timeToView(time);
    return (Number.isNaN(x) ? shape._timeToView(new Date(0)) : x).toFixed(1);
  },

  steps(shape: Shape, record?: Datum | null): Step[] {
    const list = recordsOf(record?.drawData ?? record?.period);
    const starts = list.map((period) => periods.position(shape, period.start_date));
    return list.map(({ supply, demand }, index) => ({
      left: starts[index],
      right: starts[index + 1] ?? starts[index],
      supply: Number(supply) || 0,
      demand: Number(demand) || 0,
    }));
  },

  /** Over all periods, so that the scale stays while the chart scrolls. Never 0. */
  largestSupply(record?: Datum | null): number {
    const list = recordsOf(record?.period);
    return list.reduce<number>((largest, { supply }) => Math.max(largest, Number(supply) || 0), 0) || 1;
  },

  /** The index of the period that holds the time, or else of a neighbour; -1 where a time cannot be read. */
  search(time: Date, list: Datum[], startName: string, endName: string, from = 0): number {
    let high = list.length - 1;
    let low = from < high ? from : 0;
    let middle = -1;
    while (low <= high) {
      middle = Math.floor((low + high) / 2);
      const start = timeOf(list[middle]?.[startName]);
      const end = list[middle]?.[endName] ? timeOf(list[middle][endName]) : start;
      if (end < +time) low = middle + 1;
      else if (start > +time) high = middle - 1;
      else return Number.isNaN(start + end + +time) ? -1 : middle;
    }
    return middle;
  },
};

export default periods;
