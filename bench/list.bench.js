// A themed list of standard items that are bound to a model, against plain DOM calls that build the same markup.
import { learn } from "./rows/plain.js";

const Core = vek.ui.getCore();
await new Promise((resolve) => Core.attachInit(resolve));
const [List, StandardListItem, JSONModel, Filter] = await vek.ui.requireAsync(
  "vek/m/List",
  "vek/m/StandardListItem",
  "vek/ui/model/json/JSONModel",
  "vek/ui/model/Filter",
);
while (!Core.isThemeApplied()) await new Promise((resolve) => setTimeout(resolve, 10));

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

function mount(host) {
  const model = new JSONModel({ rows: [] });
  model.setSizeLimit(1e6);
  const template = new StandardListItem({ title: "{name}", description: "{place}", info: "{price}" });
  const list = new List({ showNoData: false, items: { path: "/rows", key: "id", template, templateShareable: false } });
  list.setModel(model).placeAt(host);
  Core.applyChanges();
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

function learnMarkup() {
  const [sample] = make(1);
  const host = document.body.appendChild(document.createElement("div"));
  const list = mount(host);
  list.setRows([sample]);
  const copy = host.querySelector("ul").cloneNode(true);
  list.destroy();
  host.remove();
  return learn(copy, sample);
}

const mountPlain = learnMarkup();

function plain(host, rows) {
  const list = mountPlain(host);
  return { ...list, filter: (isOn) => list.setRows(isOn ? rare(rows) : rows) };
}

// `before` and `act` get the list and its rows; `shown` gives the rows that must be seen afterwards.
const fill = (list, rows) => list.setRows(rows);
export const cases = [
  { name: "list: show 1,000 items", act: fill },
  {
    name: "list: change every 10th item",
    before: fill,
    act: (list, rows) => list.setNames(rows.flatMap((row, index) => (row.isRare ? [[index, `${row.name} !`]] : []))),
    shown: (rows) => rows.map((row) => (row.isRare ? { ...row, name: `${row.name} !` } : row)),
  },
  { name: "list: filter 1,000 to 100", before: fill, act: (list) => list.filter(true), shown: rare },
  {
    name: "list: back from 100 to 1,000",
    before(list, rows) {
      fill(list, rows);
      list.filter(true);
    },
    act: (list) => list.filter(false),
  },
].map(({ name, before, act, shown = (rows) => rows }) => ({
  name,
  runs: 15,
  prepare(side, host) {
    const rows = make(1000);
    const expected = shown(rows)
      .map((row) => row.name + row.place + row.price)
      .join("");
    const list = side === "plain" ? plain(host, rows) : mount(host);
    before?.(list, rows);
    return {
      act: () => act(list, rows),
      finish() {
        if (host.textContent !== expected) throw new Error(`${side} shows something else after "${name}"`);
        list.destroy();
      },
    };
  },
}));
