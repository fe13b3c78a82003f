// A themed list of standard items and a table, bound to a model, against plain DOM calls that build the same markup.
import { learn } from "./rows/plain.js";

const Core = vek.ui.getCore();
await new Promise((resolve) => Core.attachInit(resolve));
const [List, StandardListItem, Table, Column, ColumnListItem, Label, Text, Button, ObjectNumber, JSONModel, Filter] =
  await vek.ui.requireAsync(
    "vek/m/List",
    "vek/m/StandardListItem",
    "vek/m/Table",
    "vek/m/Column",
    "vek/m/ColumnListItem",
    "vek/m/Label",
    "vek/m/Text",
    "vek/m/Button",
    "vek/m/ObjectNumber",
    "vek/ui/model/json/JSONModel",
    "vek/ui/model/Filter",
  );
while (!Core.isThemeApplied()) await new Promise((resolve) => setTimeout(resolve, 10));

/**
 * Runs on through all cases, so no two rows ever share an id or a name, and a list never gets
 * texts that an earlier run has shown.
 */
let count = 0;
const make = (length) =>
  Array.from({ length }, (_, index) => ({
    id: ++count,
    name: `quiet desk ${count}`,
    place: `aisle ${count % 40}`,
    price: `${count % 900}.50`,
    isRare: index % 10 === 0,
  }));
const rare = (rows) => rows.filter((row) => row.isRare);

/**
 * The settings that the list and the table have in common. The template belongs to this one
 * binding, which is why create() makes a new one each time.
 */
const bound = (template) => ({
  showNoData: false,
  items: { path: "/rows", key: "id", template, templateShareable: false },
});
const kinds = {
  list: {
    holder: "ul",
    create: () => new List(bound(new StandardListItem({ title: "{name}", description: "{place}", info: "{price}" }))),
  },
  table: {
    holder: "tbody",
    create() {
      const cells = [
        new Text({ text: "{name}" }),
        new Button({ text: "{place}" }),
        new ObjectNumber({ number: "{price}" }),
      ];
      const columns = ["Name", "Place", "Price"].map((text) => new Column({ header: new Label({ text }) }));
      return new Table({ columns, ...bound(new ColumnListItem({ cells })) });
    },
  },
};

function mount(host, kind) {
  const model = new JSONModel({ rows: [] });
  // Far above the 1,000 rows, so that the limit cannot cut the list short.
  model.setSizeLimit(1e6);
  const list = kinds[kind].create().setModel(model).placeAt(host);
  Core.applyChanges();
  // Applies the changes in the same call, so that the drawing counts towards the measured time and
  // finish sees its result.
  const drawn = (change) => (argument) => {
    change(argument);
    Core.applyChanges();
  };
  return {
    setRows: drawn((rows) => model.setProperty("/rows", rows)),
    setNames: drawn((names) => {
      for (const [index, name] of names) model.setProperty(`/rows/${index}/name`, name);
      model.checkUpdate(); // whatever the model has put off
    }),
    filter: drawn((isOn) => list.getBinding("items").filter(isOn ? new Filter("isRare", "EQ", true) : [])),
    destroy: () => list.getUIArea().destroy(),
  };
}

/**
 * Lets the framework draw one sample row and hands a copy of that markup to learn, so the plain
 * side follows whatever the controls render. The copies have to be taken before the list is
 * destroyed.
 */
function learnMarkup(kind) {
  const [sample] = make(1);
  const host = document.body.appendChild(document.createElement("div"));
  const list = mount(host, kind);
  list.setRows([sample]);
  const holder = host.querySelector(kinds[kind].holder);
  const mountRows = learn(holder.cloneNode(true), sample);
  // For a table, the markup around the rows is kept too, without its body. A ul stands in no
  // table, so frame stays undefined and the rows go straight into the host.
  const frame = holder.closest("table")?.cloneNode(true);
  frame?.querySelector("tbody").remove();
  list.destroy();
  host.remove();
  return (place) => mountRows(frame ? place.appendChild(frame.cloneNode(true)) : place);
}

/**
 * Learned once while the module loads, after the theme is applied, and thus outside all measured
 * times.
 */
const mountPlain = { list: learnMarkup("list"), table: learnMarkup("table") };

/**
 * The learned list has no filter of its own, so filtering sets the fitting rows anew, and
 * switching it off sets all of them again.
 */
function plain(host, kind, rows) {
  const list = mountPlain[kind](host);
  return { ...list, filter: (isOn) => list.setRows(isOn ? rare(rows) : rows) };
}

// `before` and `act` get the list and its rows; `shown` gives the rows that must be seen afterwards.
const fill = (list, rows) => list.setRows(rows);
/**
 * Gives pairs of index and new name for the 100 rare rows. The indexes are positions in the
 * model's rows, so this must run on the unfiltered list.
 */
const change = (list, rows) =>
  list.setNames(rows.flatMap((row, index) => (row.isRare ? [[index, `${row.name} !`]] : [])));
/**
 * Has to add the same " !" as change, or finish would refuse a right result.
 */
const changed = (rows) => rows.map((row) => (row.isRare ? { ...row, name: `${row.name} !` } : row));
export const cases = [
  { name: "list: show 1,000 items", act: fill },
  { name: "list: change every 10th item", before: fill, act: change, shown: changed },
  { name: "list: filter 1,000 to 100", before: fill, act: (list) => list.filter(true), shown: rare },
  {
    name: "list: back from 100 to 1,000",
    before(list, rows) {
      fill(list, rows);
      list.filter(true);
    },
    act: (list) => list.filter(false),
  },
  { name: "table: show 1,000 rows", kind: "table", act: fill },
  { name: "table: change every 10th row", kind: "table", before: fill, act: change, shown: changed },
  { name: "table: clear 1,000 rows", kind: "table", before: fill, act: (list) => list.setRows([]), shown: () => [] },
].map(({ name, kind = "list", before, act, shown = (rows) => rows }) => ({
  name,
  runs: 15,
  prepare(side, host) {
    const rows = make(1000);
    // The text is joined in the order of the cells: the first row ever made would give "quiet desk
    // 1aisle 11.50".
    const expected = shown(rows)
      .map((row) => row.name + row.place + row.price)
      .join("");
    const list = side === "plain" ? plain(host, kind, rows) : mount(host, kind);
    // Brings the list into its starting state, which is not measured.
    before?.(list, rows);
    return {
      act: () => act(list, rows),
      finish() {
        // An amount is followed by blanks, where its unit would stand.
        const seen = host.querySelector(kinds[kind].holder).textContent.replaceAll("  ", "");
        if (seen !== expected) throw new Error(`${side} shows something else after "${name}"`);
        list.destroy();
      },
    };
  },
}));
