// The framework's side. Both sides offer setRows, setNames and destroy, and have drawn when these return.
import { Button, Entry, Line, List, others, Price, Row, Text } from "./controls.js";

const Core = vek.ui.getCore();
const JSONModel = vek.ui.requireSync("vek/ui/model/json/JSONModel");

const TEMPLATES = {
  text: () => new Line({ text: "{name}" }),
  row: () =>
    new Row({
      content: [new Text({ text: "{name}" }), new Price({ number: "{price}" }), new Button({ text: "{action}" })],
    }),
  entry: () => new Entry({ name: "{name}", number: "{price}", action: "{action}" }),
  // Gives one row 30 controls, each of its own class with its own property, `text0` to `text29`,
  // all bound to the same name.
  others: () => new Row({ content: others.map(([Other, property]) => new Other({ [property]: "{name}" })) }),
};

export function mount(host, kind) {
  const model = new JSONModel({ rows: [] });
  // A list binding takes no more entries than this limit, so long tables would otherwise be cut
  // short.
  model.setSizeLimit(1e6);
  const list = new List({ items: { path: "/rows", key: "id", template: TEMPLATES[kind](), templateShareable: false } });
  list.setModel(model).placeAt(host);
  Core.applyChanges();
  return {
    setRows(rows) {
      model.setProperty("/rows", rows);
      Core.applyChanges();
    },
    setNames(names) {
      // `index` is the position in the rows last set, not a row's `id`: `[3, "x"]` writes
      // `/rows/3/name`.
      for (const [index, name] of names) model.setProperty(`/rows/${index}/name`, name);
      model.checkUpdate(); // whatever the model has put off
      Core.applyChanges();
    },
    destroy: () => list.getUIArea().destroy(),
  };
}

/** A copy of the list's markup, with that row in it. */
export function drawOne(kind, row) {
  const host = document.body.appendChild(document.createElement("div"));
  const list = mount(host, kind);
  list.setRows([row]);
  // Cloned before `destroy`, which takes the list's markup out of the host.
  const copy = host.firstElementChild.cloneNode(true);
  list.destroy();
  host.remove();
  return copy;
}

await new Promise((resolve) => Core.attachInit(resolve));
// Has to follow the wait above, as `mount` draws at once. An importing module goes on only after
// 20 × 30 = 600 such controls were drawn.
for (let round = 0; round < 20; round++) drawOne("others", { id: 1, name: "other" });
