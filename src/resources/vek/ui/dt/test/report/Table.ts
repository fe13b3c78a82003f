/*
 * Shows the result tree in a tree table whose toolbar can collapse, expand and search it. The
 * table is built once, in init, with its rows bound to the model's root. From then on setData
 * gives it a new model through showData, while a search only exchanges the data within that model.
 * The "data" property keeps the whole tree throughout, so each search starts from all entries and
 * not from the last hits.
 */
import Button from "vek/m/Button";
import RatingIndicator from "vek/m/RatingIndicator";
import SearchField from "vek/m/SearchField";
import Text from "vek/m/Text";
import Toolbar from "vek/m/Toolbar";
import ToolbarLayoutData from "vek/m/ToolbarLayoutData";
import ToolbarSpacer from "vek/m/ToolbarSpacer";
import type { Holding } from "vek/ui/base/classMetadata";
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import Control from "vek/ui/core/Control";
import type JSONModel from "vek/ui/model/json/JSONModel";
import Column from "vek/ui/table/Column";
import TreeTable from "vek/ui/table/TreeTable";
import type { Status, TestResult } from "../Test";
import showData from "./showData";

interface Table extends Declared<typeof Table> {}

/** Milliseconds after the last key. */
const SEARCH_DELAY = 100;

const textOf = (path: string) => () => new Text({ text: { path }, wrapping: false });

/**
 * Holds functions instead of controls, so that each table gets cell templates of its own.
 * createRating can be named here, above its declaration, only because function declarations are
 * hoisted.
 */
const COLUMNS: [key: string, label: string, createCell: () => Control][] = [
  ["name", "Name", textOf("name")],
  ["value", "Status Values", createRating],
  ["status", "Status", textOf("status/text")],
  ["message", "Message", textOf("message")],
];

/** Shows the outcome of an enablement test as a tree that can be searched. */
const Table = defineClass("vek.ui.dt.test.report.Table").extends(
  Control,
  {
    library: "vek.ui.dt",
    properties: { data: { type: "object" as Holding<TestResult | null> } },
    aggregations: { _table: { type: "vek.ui.table.TreeTable", multiple: false, visibility: "hidden" } },
  },
  {
    init() {
      const id = `${this.getId()}--table`;
      const table = new TreeTable(id, {
        selectionMode: "MultiToggle",
        visibleRowCount: 20,
        enableSelectAll: false,
        ariaLabelledBy: "title",
        toolbar: this._createToolbar(`${this.getId()}--toolbar`),
        columns: COLUMNS.map(
          ([key, label, createCell]) =>
            new Column(`${id}-column-${key}`, { label, width: "13em", template: createCell() }),
        ),
        rows: { path: "/", parameters: { arrayNames: ["children"] } },
      });
      this.setAggregation("_table", table);
    },

    // Runs before init has stored the table, so the handlers must call _getTable when they fire,
    // not while the toolbar is built.
    _createToolbar(id: string): Toolbar {
      return new Toolbar(id, {
        content: [
          new ToolbarSpacer(`${id}-spacer`),
          new Button(`${id}-collapse-button`, { text: "Collapse all", press: () => this._getTable().collapseAll() }),
          new Button(`${id}-expand-button`, { text: "Expand", press: () => this._getTable().expandToLevel(2) }),
          new SearchField(`${id}-search-field`, {
            layoutData: new ToolbarLayoutData({ shrinkable: true, maxWidth: "16rem" }),
            liveChange: (event) =>
              this.lifetime.start("search", SEARCH_DELAY, () => this.filter(event.getParameter("newValue"))),
          }),
        ],
      });
    },

    _getTable(): TreeTable {
      return this.getAggregation("_table");
    },

    setData<This>(this: This, suite?: TestResult | null): This {
      showData(this as Table, (this as Table)._getTable(), suite);
      return this;
    },

    /** Keeps the top rows whose name holds the text; "status=2" keeps those of that value. */
    filter(text: string): void {
      // Without a result the table has no model from showData, and a delayed search may still
      // arrive then.
      const suite = this.getData();
      if (!suite) return;
      // Hits become a plain array at the root, with their children intact; an empty text puts the
      // whole tree back.
      (this._getTable().getModel() as JSONModel).setData(
        text ? suite.children.filter((entry) => matches(entry, text)) : suite,
      );
    },

    exit() {
      this.setData(null);
    },
  },
);

function createRating(): Control {
  // The status can be undefined while a cell has no row data, which gives an empty tooltip.
  const formatter = (status?: Status) => (status ? `${status.text} (${status.value})` : "");
  return new RatingIndicator({
    maxValue: 3,
    enabled: false,
    value: { path: "status/value" },
    tooltip: { path: "status", formatter },
  });
}

function matches({ name, status }: TestResult, text: string): boolean {
  // For "status=2" the part after the first "=" becomes the number 2. "status=" alone compares
  // with 0, since Number("") is 0, and a part that is no number gives NaN, which matches nothing.
  if (text.includes("status=")) return status.value === Number(text.slice(text.indexOf("=") + 1));
  return name.toLowerCase().includes(text.toLowerCase());
}

declare global {
  interface VekTypes {
    "vek.ui.dt.test.report.Table": Table;
  }
}

export default Table;
