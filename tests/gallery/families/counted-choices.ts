/*
 * Shows controls for choosing, filled through bindings. For each sample, counted() gets a title
 * and a callback; the callback takes binding settings and a name, adds a template to the settings,
 * and returns a control. Fields are wrapped in a label, while dialogs are put behind a button that
 * opens them. The templates read the fields id and supplier, so the bound rows must have them.
 */
import ActionSelect from "vek/m/ActionSelect";
import Button from "vek/m/Button";
import Column from "vek/m/Column";
import ColumnListItem from "vek/m/ColumnListItem";
import ComboBox from "vek/m/ComboBox";
import FacetFilter from "vek/m/FacetFilter";
import FacetFilterItem from "vek/m/FacetFilterItem";
import FacetFilterList from "vek/m/FacetFilterList";
import Input from "vek/m/Input";
import MultiComboBox from "vek/m/MultiComboBox";
import MultiInput from "vek/m/MultiInput";
import Select from "vek/m/Select";
import SelectDialog from "vek/m/SelectDialog";
import StandardListItem from "vek/m/StandardListItem";
import TableSelectDialog from "vek/m/TableSelectDialog";
import Text from "vek/m/Text";
import Token from "vek/m/Token";
import ViewSettingsDialog from "vek/m/ViewSettingsDialog";
import ViewSettingsFilterItem from "vek/m/ViewSettingsFilterItem";
import ViewSettingsItem from "vek/m/ViewSettingsItem";
import type Control from "vek/ui/core/Control";
import Item from "vek/ui/core/Item";
import counted, { labelled } from "../counted";
import type { Sample } from "../page";

/**
 * Makes a new template per call, so that no two controls share one. The braces are binding paths,
 * filled in for each row.
 */
const item = () => new Item({ key: "{id}", text: "{supplier}, {id}" });
/**
 * The popup is made a dependent of its button, which joins it to the button's control tree; there
 * it finds the models its bindings need and is destroyed along with the button.
 */
const opener = (text: string, popup: Control & { open(): unknown }) =>
  new Button({ text, dependents: [popup], press: () => popup.open() });

export default (): Sample[] => [
  counted("Select", (items, name) => labelled(name, new Select({ items: { ...items, template: item() } }))),
  counted("Select with actions", (items, name) => {
    // Created inside the callback, so each select has its own two buttons.
    const buttons = ["Save as", "Manage"].map((text) => new Button({ text }));
    return labelled(name, new ActionSelect({ items: { ...items, template: item() }, buttons }));
  }),
  counted("Combo box", (items, name) => labelled(name, new ComboBox({ items: { ...items, template: item() } }))),
  counted("Combo box for several", (items, name) =>
    labelled(name, new MultiComboBox({ items: { ...items, template: item() } })),
  ),
  counted("Field with suggestions", (suggestionItems, name) =>
    labelled(name, new Input({ showSuggestion: true, suggestionItems: { ...suggestionItems, template: item() } })),
  ),
  counted("Tokens", (tokens, name) => {
    // The id serves as key and as text, which keeps the tokens short.
    const template = new Token({ key: "{id}", text: "{id}" });
    return labelled(name, new MultiInput({ tokens: { ...tokens, template } }));
  }),
  counted(
    "Facet filter",
    (items, title) => {
      // The name goes to the list as its title here, so no label is wrapped around the filter.
      const template = new FacetFilterItem({ key: "{id}", text: "{supplier}, {id}" });
      return new FacetFilter({ lists: [new FacetFilterList({ title, items: { ...items, template } })] });
    },
    { layout: "column" },
  ),
  counted("Select dialog", (items, name) => {
    // This template belongs to the dialog, and the name that the callback receives appears on the
    // button instead.
    const template = new StandardListItem({ title: "{supplier}", description: "{id}" });
    return opener(
      `Orders: ${name}`,
      new SelectDialog({ title: "Orders", multiSelect: true, items: { ...items, template } }),
    );
  }),
  counted("Table select dialog", (items, name) => {
    // The cells must stand in the same order as the columns below: id under Order, supplier under
    // Supplier.
    const template = new ColumnListItem({ cells: ["{id}", "{supplier}"].map((text) => new Text({ text })) });
    const columns = ["Order", "Supplier"].map((text) => new Column({ header: new Text({ text }) }));
    // The binding settings are spread into a new object, so the one passed in stays without a
    // template.
    const rows = { ...items, template };
    return opener(
      `Table: ${name}`,
      new TableSelectDialog({ title: "Orders", multiSelect: true, columns, items: rows }),
    );
  }),
  counted("View settings", (items, name) => {
    // A function, because sorting and filtering are two bindings and each gets a template of its
    // own.
    const option = () => new ViewSettingsItem({ key: "{id}", text: "{supplier}, {id}" });
    // The filter has two levels: one fixed entry, Order, whose items are the bound rows. The sort
    // items below are bound directly.
    const filterItems = [new ViewSettingsFilterItem({ text: "Order", items: { ...items, template: option() } })];
    const sortItems = { ...items, template: option() };
    return opener(`Settings: ${name}`, new ViewSettingsDialog({ sortItems, filterItems }));
  }),
];
