/*
 * Arranges the shared chart cards in columns, grouped by kind. The last sample reuses the card by
 * month with a filter on the region North, which is how it comes to be empty.
 */
import { changed, columns } from "../cardColumns";
import type { Sample } from "../page";
import cards from "../salesCharts";

export default (): Sample[] => [
  {
    title: "Analytical cards",
    layout: "bare",
    controls: [
      columns(
        [cards.byMonth, cards.quality, cards.targets],
        [cards.share, cards.forecast, cards.countries],
        [cards.complaints, cards.byRegion, cards.earnings],
      ),
    ],
  },
  {
    title: "Line, donut and bubble cards",
    layout: "bare",
    controls: [columns([cards.line], [cards.donut], [cards.bubble])],
  },
  {
    title: "Empty",
    layout: "bare",
    controls: [columns([changed(cards.byMonth, { filters: [{ path: "Region", operator: "EQ", value1: "North" }] })])],
  },
];
