// For the type checker only: what an app's controllers are told of events, owners, texts and names.
import Button from "vek/m/Button";
import type DatePicker from "vek/m/DatePicker";
import type DateRangeSelection from "vek/m/DateRangeSelection";
import List from "vek/m/List";
import type ObjectStatus from "vek/m/ObjectStatus";
import type SearchField from "vek/m/SearchField";
import StandardListItem from "vek/m/StandardListItem";
import Text from "vek/m/Text";
import type TimePicker from "vek/m/TimePicker";
import type { EventOf } from "vek/ui/base/Event";
import Controller from "vek/ui/core/mvc/Controller";
import type Route from "vek/ui/core/routing/Route";
import Filter from "vek/ui/model/Filter";
import type ResourceModel from "vek/ui/model/resource/ResourceModel";
import Sorter from "vek/ui/model/Sorter";
import VizFrame from "vek/viz/pelto/controls/VizFrame";

Controller.extend("app.Orders", {
  onInit() {
    const owner = this.getOwnerComponent();
    owner.getRouter()?.getRoute("orders")?.attachPatternMatched(this.onMatched, this);
    // @ts-expect-error: no such method
    owner.getRoute();
    // @ts-expect-error: a handler for another event
    owner.getRouter()?.getRoute("orders")?.attachPatternMatched(this.onSearch, this);
  },

  onMatched(event: EventOf<Route, "patternMatched">) {
    return event.getParameter("arguments").region;
  },

  onSearch(event: EventOf<SearchField, "liveChange">) {
    event.getSource().getValue().concat(event.getParameter("newValue"));
    // @ts-expect-error: no such parameter
    event.getParameter("value");
    // @ts-expect-error: no such method
    event.getSource().getItems();
  },

  /** The fields for dates and times add to the parameters of any other's "change". */
  onDate(event: EventOf<DatePicker, "change"> | EventOf<TimePicker, "change">) {
    return event.getParameter("valid") ? event.getParameter("value").trim() : "";
  },
  onPeriod: (event: EventOf<DateRangeSelection, "change">) => event.getParameter("from")?.getTime(),

  // @ts-expect-error: no such event
  onTyped: (event: EventOf<SearchField, "typed">) => event,

  /** A formatter runs on the control, whose type it can name. */
  formatLate(this: ObjectStatus, days: number) {
    return this.getState() === "Error" ? `${days}!` : String(days);
  },

  getText(key: string) {
    const texts = this.getView().getModel<ResourceModel>("i18n")?.getResourceBundle();
    // @ts-expect-error: no such method
    texts?.getTexts();
    return texts?.getText(key).trim();
  },
});

new Button({ press: (event) => event.getSource().getText() }).attachPress((event) => event.getSource().getText());
// @ts-expect-error: no such method
new Button({ press: (event) => event.getSource().getValue() });
new Text({ text: { path: "a", formatter: (value: string) => value.trim() } }).bindProperty("tooltip", {
  path: "b",
  formatter(value: string) {
    return this.getText() + value;
  },
});
new Text({
  text: {
    path: "a",
    formatter(value: string) {
      // @ts-expect-error: the text has none
      return this.getView() + value;
    },
  },
});

new Filter({ filters: [new Filter("Region", "EQ", "North")] });
// @ts-expect-error: no such operator
new Filter("Region", "EQUALS", "North");
const template = new StandardListItem({ title: "{Name}" });
new List({ items: { path: "/Suppliers", sorter: [new Sorter("Country"), new Sorter("Name")], template } });
// @ts-expect-error: only in the text of a view
new List({ items: { path: "/Suppliers", sorter: { path: "Name" }, template } });
new VizFrame({ vizType: "info/column" }).setVizType("stacked_bar");
// @ts-expect-error: no such type of chart
new VizFrame({ vizType: "columns" });
// @ts-expect-error: no such property
new Text().bindProperty("txt", "a");
// @ts-expect-error: an event
new Button().bindProperty("press", "a");
// A plain control may be of any class.
new Text().getParent()?.bindProperty("title", "a");
