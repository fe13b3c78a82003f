/*
 * Turns one click, tap or key event into changes of the chart's shape, relationship or row
 * selection. A hit that has a uid in this chart and whose shape allows selection is toggled or
 * chosen alone: as a shape if it comes with a row, otherwise as a relationship. The helpers change
 * the selections at once and return which kinds changed; the chart gets that result together with
 * the event.
 */
import type { Datum, RowInfo } from "../drawingRecords";
import type GanttChart from "../GanttChart";
import measured from "./measured";
import type { Place } from "./Pointer";
import type { Hit } from "./ShapeInstances";

/** Which kinds of selection have changed. */
export interface SelectionChange {
  shapes?: boolean;
  relationships?: boolean;
}

/**
 * Changes a chart's selection as a click asks for in its selection mode.
 * @returns False for a click that means nothing: beside the shapes of an expanded chart, where clicks select rows.
 */
export default function applyClick(
  chart: GanttChart,
  hit: Omit<Hit, "node"> | undefined,
  place: Place,
  event: MouseEvent | TouchEvent | KeyboardEvent,
): boolean {
  const mode = chart.getSelectionMode();
  if (hit && chart._oUids.of(hit.datum) && hit.shape.getEnableSelection(hit.datum, hit.row)) {
    // In MultiWithKeyboard, a plain click on one of three selected shapes leaves that one alone;
    // with Ctrl or Meta held it leaves the other two.
    const toggles = mode === "Multiple" || (mode === "MultiWithKeyboard" && (event.ctrlKey || event.metaKey));
    const { datum, row } = hit;
    if (row) chart._reportSelection(toggles ? toggleShape(chart, datum, row) : chooseShape(chart, datum, row), event);
    else chart._reportSelection(toggles ? toggleRelationship(chart, datum) : chooseRelationship(chart, datum), event);
  } else if (mode !== "MultiWithKeyboard") {
    chart._reportSelection(
      { shapes: chart._oSelection.clear(), relationships: chart._oRelationshipSelection.clear() },
      event,
    );
  } else if (place.record?.index) {
    // Index 0, or none, goes on to the row selection; from 1 up nothing is changed.
    return false;
  } else if (place.record) {
    measured("GanttChart syncTTSelection", "function", () =>
      chart._oRowSelection.click(place.rowIndex, event.shiftKey),
    );
  }
  return true;
}

function toggleShape({ _oSelection: shapes }: GanttChart, datum: Datum, row: RowInfo): SelectionChange {
  return { shapes: shapes.has(datum) ? shapes.remove(datum) : shapes.add(datum, row) };
}

function chooseShape(
  { _oSelection: shapes, _oRelationshipSelection }: GanttChart,
  datum: Datum,
  row: RowInfo,
): SelectionChange {
  // Has to be read before the list is cleared.
  const isOnlyOne = shapes.has(datum) && shapes.list().length === 1;
  if (!isOnlyOne) shapes.clear();
  return { shapes: shapes.add(datum, row), relationships: _oRelationshipSelection.clear() };
}

function toggleRelationship({ _oRelationshipSelection: relationships }: GanttChart, record: Datum): SelectionChange {
  relationships.set(record, !relationships.has(record));
  return { relationships: true };
}

function chooseRelationship(
  { _oSelection, _oRelationshipSelection: relationships }: GanttChart,
  record: Datum,
): SelectionChange {
  // Choosing the sole selected relationship again rebuilds the list but reports no change;
  // choosing it out of two reports one.
  const isOnlyOne = relationships.has(record) && relationships.list().length === 1;
  relationships.clear();
  relationships.set(record, true);
  return { shapes: _oSelection.clear(), relationships: !isOnlyOne };
}
