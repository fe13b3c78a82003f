import type { Datum } from "../drawingRecords";
import type GanttChart from "../GanttChart";

/** The chart that has marked a record. */
const writers = new WeakMap<Datum, GanttChart>();

/**
 * The field `selected` of the data. A chart writes its selection there, and selects what the application has marked.
 * What another chart on the page has marked is that one's selection.
 */
const selectedFlag = {
  write(record: Datum, selected: boolean, chart: GanttChart): void {
    if (!selected) writers.delete(record);
    else if (!record.selected) writers.set(record, chart);
    record.selected = selected;
  },

  /** Whether every chart is to select the record. */
  isGiven(record: Datum): boolean {
    const writer = writers.get(record);
    return !!record.selected && (!writer || !!writer.bIsDestroyed);
  },
};

export default selectedFlag;
