/*
 * Builds gallery samples of facet filters, view settings and column personalization. The default
 * export is a function, so a call makes a fresh set of controls instead of handing out shared
 * ones. One table of facets feeds the facet filters as well as the filter items of the view
 * settings, and one list of chosen texts preselects values in both. Popups are built ahead, hung
 * on a button as dependents and opened when it is pressed.
 */
import Button from "vek/m/Button";
import FacetFilter from "vek/m/FacetFilter";
import FacetFilterItem from "vek/m/FacetFilterItem";
import FacetFilterList from "vek/m/FacetFilterList";
import P13nColumnsPanel from "vek/m/P13nColumnsPanel";
import P13nDialog from "vek/m/P13nDialog";
import P13nDimMeasureItem from "vek/m/P13nDimMeasureItem";
import P13nDimMeasurePanel from "vek/m/P13nDimMeasurePanel";
import P13nItem from "vek/m/P13nItem";
import ViewSettingsDialog from "vek/m/ViewSettingsDialog";
import ViewSettingsFilterItem from "vek/m/ViewSettingsFilterItem";
import ViewSettingsItem from "vek/m/ViewSettingsItem";
import ViewSettingsPopover from "vek/m/ViewSettingsPopover";
import Item from "vek/ui/core/Item";
import type { Sample } from "../page";

const FACETS = {
  Supplier: ["Halvorsen Freight", "Orchard & Pine", "Brightwater Mills", "Kestrel Tools", "Okafor Textiles"],
  Region: ["North", "South", "East", "West"],
  Status: ["Open", "On its way", "Delivered"],
};
/**
 * Matched by text alone, whatever the facet: a value listed under two facets would be selected in
 * both.
 */
const CHOSEN = ["North", "West", "Open"];
const DIMENSIONS = ["Supplier", "Region", "Status", "Month"];
const MEASURES = ["Net amount", "Quantity", "Weight"];

/**
 * The lists come after the spread, so settings can add options but can't replace the lists.
 */
const facets = (settings: object) =>
  new FacetFilter({
    ...settings,
    lists: Object.entries(FACETS).map(([title, values]) => {
      const items = values.map((text) => new FacetFilterItem({ text, selected: CHOSEN.includes(text) }));
      return new FacetFilterList({ title, items });
    }),
  });

const itemsOf = (texts: string[], chosen: string[]) =>
  texts.map((text) => new ViewSettingsItem({ text, selected: chosen.includes(text) }));

/**
 * A function rather than a constant, because the dialog and the popover each need items of their
 * own.
 */
const viewSettings = () => ({
  sortItems: itemsOf(["Delivery date", "Net amount", "Supplier"], ["Delivery date"]),
  groupItems: itemsOf(["Region", "Status"], []),
  filterItems: Object.entries(FACETS).map(
    ([text, values]) => new ViewSettingsFilterItem({ text, items: itemsOf(values, CHOSEN) }),
  ),
});

function personalization(): P13nDialog {
  // Called once for each panel, so that the two panels share no item.
  const fields = () =>
    [...DIMENSIONS, ...MEASURES].map((text, index) => {
      const aggregationRole = DIMENSIONS.includes(text) ? "Dimension" : "Measure";
      // Even positions are visible: Supplier (0), Status (2), Net amount (4) and Weight (6) show,
      // while Region, Month and Quantity start hidden.
      return new P13nItem({ columnKey: text, text, visible: index % 2 === 0, aggregationRole });
    });
  // The chart type key has to equal a lower-cased text from the list below, as "column" does for
  // "Column". Likewise, Month and Weight must be column keys that fields() yields.
  const chart = new P13nDimMeasurePanel({
    chartTypeKey: "column",
    availableChartTypes: ["Column", "Line", "Donut"].map((text) => new Item({ key: text.toLowerCase(), text })),
    items: fields(),
    dimMeasureItems: [
      new P13nDimMeasureItem({ columnKey: "Month", visible: true, index: 0, role: "category" }),
      new P13nDimMeasureItem({ columnKey: "Weight", visible: true, index: 1, role: "axis2" }),
    ],
  });
  return new P13nDialog({ showReset: true, panels: [new P13nColumnsPanel({ items: fields() }), chart] });
}

/**
 * The type parameter keeps the popup's own class for the callback, so that a dialog can call
 * open() and a popover openBy(button) without a cast.
 */
function opener<Popup extends ViewSettingsDialog | ViewSettingsPopover | P13nDialog>(
  text: string,
  popup: Popup,
  open: (popup: Popup, button: Button) => unknown,
): Button {
  const button: Button = new Button({ text, dependents: [popup], press: () => open(popup, button) });
  return button;
}

export default (): Sample[] => [
  {
    title: "Facet filter",
    layout: "column",
    controls: [facets({ showPersonalization: true, showPopoverOKButton: true })],
  },
  { title: "Facet filter, light", layout: "column", controls: [facets({ type: "Light" })] },
  {
    title: "View settings and personalization",
    controls: [
      opener("Settings dialog", new ViewSettingsDialog(viewSettings()), (dialog) => dialog.open()),
      opener("Settings popover", new ViewSettingsPopover(viewSettings()), (popover, button) => popover.openBy(button)),
      opener("Personalize", personalization(), (dialog) => dialog.open()),
    ],
  },
];
