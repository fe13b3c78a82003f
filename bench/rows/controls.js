// Controls as small as can be, so that the core is what gets measured.
const Control = vek.ui.requireSync("vek/ui/core/Control");

function textControl(name, tag, property) {
  return Control.extend(`bench.${name}`, {
    metadata: { properties: { [property]: "string" } },
    [`set${property[0].toUpperCase()}${property.slice(1)}`](text) {
      return this.setTextProperty(property, text);
    },
    renderer(output, control) {
      output.element(tag, { root: control, class: `bench${name}` }, control.getProperty(property));
    },
  });
}

export const Text = textControl("Text", "span", "text");
export const Line = textControl("Line", "div", "text");
export const Price = textControl("Price", "b", "number");
export const Button = textControl("Button", "button", "text");

/** As most controls are, those of apps above all: each new value draws it anew. */
export const Entry = Control.extend("bench.Entry", {
  metadata: { properties: { name: "string", number: "string", action: "string" } },
  renderer(output, entry) {
    output.open("div", { root: entry, class: "benchRow" });
    output.element("span", { class: "benchText" }, entry.getName());
    output.element("b", { class: "benchPrice" }, entry.getNumber());
    output.element("button", { class: "benchButton" }, entry.getAction()).close("div");
  },
});

export const Row = Control.extend("bench.Row", {
  metadata: { aggregations: { content: { singularName: "content" } } },
  renderer(output, row) {
    output.open("div", { root: row, class: "benchRow" }).renderControls(row.getContent()).close("div");
  },
});

export const List = Control.extend("bench.List", {
  metadata: { aggregations: { items: {} } },
  bUseExtendedChangeDetection: true,
  renderer(output, list) {
    output.open("div", { root: list }).renderRows(list, "items").close("div");
  },
});

/** Apps use many classes. With a handful, the engine's caches make the core look faster than it is. */
export const others = Array.from({ length: 30 }, (_, index) => [
  textControl(`Other${index}`, "i", `text${index}`),
  `text${index}`,
]);
