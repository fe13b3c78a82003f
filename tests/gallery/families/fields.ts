/*
 * Builds gallery samples of input controls, grouped under titles, in states such as required,
 * error, warning, read-only and disabled. The default export makes the whole array anew on each
 * call, leaning on small helpers that pair a field with its label, turn the city table into list
 * items and make radio buttons. The city table is the one piece of data the groups share. It holds
 * only text, so controls made for one sample never turn up in another.
 */
import CheckBox from "vek/m/CheckBox";
import Column from "vek/m/Column";
import ColumnListItem from "vek/m/ColumnListItem";
import ComboBox from "vek/m/ComboBox";
import Input from "vek/m/Input";
import Label from "vek/m/Label";
import RadioButton from "vek/m/RadioButton";
import RadioButtonGroup from "vek/m/RadioButtonGroup";
import SearchField from "vek/m/SearchField";
import Select from "vek/m/Select";
import SelectList from "vek/m/SelectList";
import Slider from "vek/m/Slider";
import SuggestionItem from "vek/m/SuggestionItem";
import Switch from "vek/m/Switch";
import Text from "vek/m/Text";
import TextArea from "vek/m/TextArea";
import VBox from "vek/m/VBox";
import type Control from "vek/ui/core/Control";
import Item from "vek/ui/core/Item";
import ListItem from "vek/ui/core/ListItem";
import SeparatorItem from "vek/ui/core/SeparatorItem";
import type { Sample } from "../page";

/**
 * Maps each city to its country and feeds every list of cities below. Readers take it in written
 * order, since string keys like these keep insertion order. The suggestion table uses each [city,
 * country] pair as the cells of a row, so the pair must stay in the order of the "City" and
 * "Country" columns. The search field uses the same pair as text and description.
 */
const CITIES = { Bergen: "Norway", Berlin: "Germany", Bern: "Switzerland", Leeds: "England", Osaka: "Japan" };

/**
 * Makes new Items on every call, so two lists never hold the same Item. The city name is both key
 * and text, which is why selectedKey values such as "Berlin" and "Bergen" must be spelled exactly
 * as in CITIES. Leeds alone comes out disabled, which puts one item that can't be chosen into each
 * list.
 */
const cities = () => Object.keys(CITIES).map((text) => new Item({ key: text, text, enabled: text !== "Leeds" }));
/**
 * Uses the same field twice: as the target of labelFor, which ties the label to it, and as the
 * second item of the box, which puts it on the page. The box is 16rem wide, so a field with a
 * width of 100% fills those 16rem.
 */
const labelled = (text: string, field: Control) =>
  new VBox({ width: "16rem", items: [new Label({ text, labelFor: field }), field] });
/**
 * Gives one button per text in the order of the arguments, so a group's selectedIndex counts along
 * them: in radios("Road", "Rail"), Road is 0 and Rail is 1.
 */
const radios = (...texts: string[]) => texts.map((text) => new RadioButton({ text }));

/**
 * Being a function, it creates no control until it is called. Some values depend on each other:
 * the Discount slider's 12.5 fits its step of 0.5 and lies below its max of 50, and the Road and
 * Rail group has selectedIndex -1, which matches neither button, so it shows the error state with
 * nothing chosen.
 */
export default (): Sample[] => [
  {
    title: "Text fields",
    controls: [
      labelled("Supplier", new Input({ value: "Orchard & Pine GmbH", showValueHelp: true, required: true })),
      labelled("Password", new Input({ type: "Password", value: "secret" })),
      labelled("Port", new Input({ placeholder: "443" })),
      labelled("Weight", new Input({ type: "Number", value: "12.5", description: "kilograms" })),
      labelled("Cost centre", new Input({ value: "4711-X", valueState: "Error", valueStateText: "Use digits only." })),
      labelled("Quantity", new Input({ value: "9000", valueState: "Warning" })),
      labelled("Order number", new Input({ value: "PO-20391", editable: false })),
      labelled("Plant", new Input({ value: "North", enabled: false })),
      labelled("City", new Input({ showSuggestion: true, suggestionItems: cities() })),
      labelled(
        "Destination",
        new Input({
          showSuggestion: true,
          suggestionColumns: ["City", "Country"].map((text) => new Column({ header: new Text({ text }) })),
          suggestionRows: Object.entries(CITIES).map(
            (texts) => new ColumnListItem({ cells: texts.map((text) => new Text({ text })) }),
          ),
        }),
      ),
      labelled("Note", new TextArea({ width: "100%", value: "Ring twice.\nGate 4 closes at six." })),
    ],
  },
  {
    title: "Choices from a list",
    controls: [
      labelled("Warehouse", new Select({ width: "100%", selectedKey: "Berlin", items: cities() })),
      labelled("Origin", new Select({ width: "100%", valueState: "Error", items: cities() })),
      labelled("Port of call", new ComboBox({ placeholder: "Choose or type", items: cities() })),
      labelled("Home port", new ComboBox({ selectedKey: "Bergen", editable: false, items: cities() })),
      new Select({ items: cities() }),
      new Select({ enabled: false, items: cities() }),
      new Select({ type: "IconOnly", icon: "vek-icon://filter", tooltip: "Filter", items: cities() }),
      new SelectList({
        width: "16rem",
        showSecondaryValues: true,
        items: [
          new ListItem({ text: "Euro", additionalText: "EUR" }),
          new SeparatorItem(),
          new ListItem({ text: "Yen", additionalText: "JPY" }),
        ],
      }),
    ],
  },
  {
    title: "Search",
    controls: [
      new SearchField({
        width: "16rem",
        enableSuggestions: true,
        suggestionItems: Object.entries(CITIES).map(([text, description]) => new SuggestionItem({ text, description })),
      }),
      new SearchField({ width: "16rem", value: "freight", showRefreshButton: true }),
      new SearchField({ width: "16rem", enabled: false }),
    ],
  },
  {
    title: "On and off",
    controls: [
      new CheckBox({ text: "Partial delivery", selected: true }),
      new CheckBox({ text: "Express" }),
      new CheckBox({ text: "I accept the terms", valueState: "Error" }),
      new CheckBox({ text: "Insured", selected: true, editable: false }),
      new CheckBox({ text: "Gift wrap", enabled: false }),
      new Switch({ state: true }),
      new Switch(),
      new Switch({ type: "AcceptReject", state: true }),
      new Switch({ type: "AcceptReject" }),
      new Switch({ state: true, enabled: false }),
    ],
  },
  {
    title: "One of several",
    layout: "column",
    controls: [
      new RadioButtonGroup({ columns: 3, buttons: radios("Invoice", "Card", "Cash") }),
      new RadioButtonGroup({ columns: 2, valueState: "Error", selectedIndex: -1, buttons: radios("Road", "Rail") }),
      new RadioButtonGroup({ columns: 2, editable: false, buttons: radios("Net", "Gross") }),
    ],
  },
  {
    title: "Sliders",
    controls: [
      labelled("Volume", new Slider({ value: 40 })),
      labelled("Discount", new Slider({ value: 12.5, max: 50, step: 0.5, showAdvancedTooltip: true })),
      labelled("Pallets", new Slider({ value: 70, showAdvancedTooltip: true, inputsAsTooltips: true })),
      labelled("Locked", new Slider({ value: 25, enabled: false })),
    ],
  },
];
