/*
 * Shows lists, tables and similar collections, filled through bindings. The callbacks given to
 * counted() receive binding settings and a title, add a row template and return the finished
 * control. Where a control has a header, the title goes there, so no label is needed. Those that
 * could grow tall are put in a scrolling box of fixed height. The samples share one growth setting
 * and one layout.
 */
import Column from "vek/m/Column";
import ColumnListItem from "vek/m/ColumnListItem";
import FeedListItem from "vek/m/FeedListItem";
import List from "vek/m/List";
import NotificationListGroup from "vek/m/NotificationListGroup";
import NotificationListItem from "vek/m/NotificationListItem";
import ObjectListItem from "vek/m/ObjectListItem";
import ObjectMarker from "vek/m/ObjectMarker";
import ObjectNumber from "vek/m/ObjectNumber";
import ObjectStatus from "vek/m/ObjectStatus";
import PlanningCalendar from "vek/m/PlanningCalendar";
import PlanningCalendarRow from "vek/m/PlanningCalendarRow";
import StandardListItem from "vek/m/StandardListItem";
import Table from "vek/m/Table";
import Text from "vek/m/Text";
import UploadCollection from "vek/m/UploadCollection";
import UploadCollectionItem from "vek/m/UploadCollectionItem";
import GridColumn from "vek/ui/table/Column";
import Grid from "vek/ui/table/Table";
import counted, { scrolled } from "../counted";
import type { Sample } from "../page";

/**
 * Five rows are shown at first and more are loaded in steps of five. Spread this first, so that a
 * sample can override the threshold.
 */
const GROWING = { growing: true, growingThreshold: 5 } as const;
const edge = { layout: "edge" } as const;
/**
 * Without a type the marker is left plain; markers() below relies on one of each sort.
 */
const marker = (type?: "Flagged") => new ObjectMarker({ type });

export default (): Sample[] => [
  counted(
    "List",
    (items, headerText) => {
      const template = new StandardListItem({ title: "{supplier}", description: "{id}", info: "{status}" });
      return new List({ ...GROWING, headerText, mode: "MultiSelect", items: { ...items, template } });
    },
    edge,
  ),
  counted(
    "Table",
    (items, headerText) => {
      // Text and state are bound to separate fields, so the wording of a status doesn't decide its
      // colour.
      const status = new ObjectStatus({ text: "{status}", state: "{state}" });
      // The order of the cells must match that of the columns, as they are paired by position.
      const cells = [new Text({ text: "{supplier}" }), status, new ObjectNumber({ number: "{amount}", unit: "EUR" })];
      const columns = ["Supplier", "Status", "Amount"].map((text) => new Column({ header: new Text({ text }) }));
      // Index 2 is Amount; aligning it at the end lets the digits of the numbers line up. Moving a
      // column means changing this index too.
      columns[2].setHAlign("End");
      const rows = { ...items, template: new ColumnListItem({ cells }) };
      const table = new Table({ ...GROWING, headerText, mode: "MultiSelect", columns, items: rows });
      return table;
    },
    edge,
  ),
  counted(
    "Grid",
    (rows, label) => {
      // The title becomes the heading of the first column by way of a computed key. It must differ
      // from "City" and "Status", or two entries would merge and a column be lost. The inner
      // braces make a binding: the path city gives "{city}".
      const columns = Object.entries({ [label]: "supplier", City: "city", Status: "status" }).map(
        ([text, path]) => new GridColumn({ label: text, template: new Text({ text: `{${path}}` }) }),
      );
      // This grid has its templates in the columns, so the rows binding is passed on without one.
      return new Grid({ visibleRowCount: 4, columns, rows });
    },
    edge,
  ),
  counted(
    "Messages that grow upwards",
    (items, headerText) => {
      // Bindings may stand within a text: an id of 17 gives "Order 17 is on its way."
      const template = new FeedListItem({ sender: "{supplier}", text: "Order {id} is on its way.", info: "{city}" });
      const feed = new List({ ...GROWING, headerText, growingDirection: "Upwards", items: { ...items, template } });
      return feed;
    },
    edge,
  ),
  counted(
    "Markers",
    (items, headerText) => {
      // The markers are added to the template, so the rows made from it get them as well.
      const template = new ObjectListItem({ title: "{supplier}", number: "{amount}", numberUnit: "EUR" });
      // The plain marker shows in each row, the flagged one only where isMarked is true.
      // bindProperty takes the bare path, without braces.
      template.addMarker(marker()).addMarker(marker("Flagged").bindProperty("visible", "isMarked"));
      // The threshold comes after the spread and so replaces 5 with 3.
      return new List({ ...GROWING, growingThreshold: 3, headerText, items: { ...items, template } });
    },
    edge,
  ),
  counted(
    "Notifications",
    (items, title) => {
      const template = new NotificationListItem({ title: "{supplier}", description: "{status}" });
      // The group holds the bound items here; the list around it has this group as its one fixed
      // item.
      const group = new NotificationListGroup({ title, items: { ...items, template } });
      return scrolled("12rem", new List({ items: [group] }));
    },
    edge,
  ),
  counted(
    "Uploads",
    (items) => {
      // The address begins with "#", so following the link stays on the page: an id of 17 gives
      // "17.pdf" and "#17".
      const template = new UploadCollectionItem({ fileName: "{id}.pdf", url: "#{id}" });
      return scrolled("14rem", new UploadCollection({ items: { ...items, template } }));
    },
    edge,
  ),
  counted(
    "Planning calendar",
    (rows) => {
      // Binds only the row heads; the template has no appointments.
      const template = new PlanningCalendarRow({ title: "{supplier}", text: "{city}" });
      return scrolled("18rem", new PlanningCalendar({ rows: { ...rows, template } }));
    },
    edge,
  ),
];
