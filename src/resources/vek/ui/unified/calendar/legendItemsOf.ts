/*
 * Looks up a control's legend by id and returns its items, or throws if the id belongs to an
 * element of another class.
 */
import type Element from "vek/ui/core/Element";
import ElementRegistry from "vek/ui/core/ElementRegistry";
import log from "vek.util.log";
import CalendarLegend from "../CalendarLegend";
import type CalendarLegendItem from "../CalendarLegendItem";

/** The items of the legend that a control refers to. */
export default function legendItemsOf(control: Element & { getLegend(): string | null }): CalendarLegendItem[] {
  const id = control.getLegend();
  const legend = ElementRegistry.byId(id);
  if (legend instanceof CalendarLegend) return legend.getItems();
  if (legend) throw new Error(`${legend} is not a vek.ui.unified.CalendarLegend. ${control}`);
  // A control without a legend id gets an empty list silently; an id that finds nothing is logged
  // as well.
  if (id) log.warning(`CalendarLegend ${id} does not exist!`, String(control));
  return [];
}
