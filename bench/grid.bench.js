// The grid table against ag-grid-community, which stands in the column "plain": from the records to the first rows.
const Core = vek.ui.getCore();
await new Promise((resolve) => Core.attachInit(resolve));
const [Table, Column, Text, JSONModel] = await vek.ui.requireAsync(
  "vek/ui/table/Table",
  "vek/ui/table/Column",
  "vek/m/Text",
  "vek/ui/model/json/JSONModel",
);
// The script is loaded as a classic one, which sets the global agGrid. The promise's own resolve
// function serves as the load handler, so the module goes on once the script has run.
await new Promise((onload) => {
  const src = "/node_modules/ag-grid-community/dist/ag-grid-community.min.js";
  document.head.append(Object.assign(document.createElement("script"), { src, onload }));
});
while (!Core.isThemeApplied()) await new Promise((resolve) => setTimeout(resolve, 10));

const FIELDS = ["name", "place", "price", "stock", "buyer", "state"];
const ROW_HEIGHT = 44;
const IN_VIEW = 12;

const make = (length) =>
  Array.from({ length }, (_, index) => Object.fromEntries(FIELDS.map((field) => [field, `${field} ${index}`])));

/**
 * Both mounts return the function that removes their table again, which finish calls after the
 * measurement.
 */
const mounts = {
  plain(host, rowData) {
    const columnDefs = FIELDS.map((field) => ({ field, width: 160 }));
    // Without its animation frames it draws as early as it can.
    const options = { columnDefs, rowData, rowHeight: ROW_HEIGHT, rowBuffer: 1, suppressAnimationFrame: true };
    const grid = agGrid.createGrid(host, options);
    return () => grid.destroy();
  },
  framework(host, rows) {
    const columns = FIELDS.map(
      (field) => new Column({ label: field, width: "160px", template: new Text({ text: `{${field}}` }) }),
    );
    const table = new Table({ visibleRowCountMode: "Auto", selectionMode: "None", columns, rows: { path: "/" } });
    table.setModel(new JSONModel(rows)).placeAt(host);
    Core.applyChanges();
    return () => table.getUIArea().destroy();
  },
};

/**
 * Returns undefined if the text is already there, so that compare has nothing to wait for and no
 * extra turn is timed. Otherwise the promise ends at the first change of the page that brings the
 * text.
 */
function whenShown(host, text) {
  if (host.textContent.includes(text)) return undefined;
  return new Promise((resolve) => {
    const observer = new MutationObserver(() => host.textContent.includes(text) && resolve(observer.disconnect()));
    observer.observe(host, { childList: true, characterData: true, subtree: true });
  });
}

export const cases = [1000, 100_000].map((length) => ({
  name: `grid: first rows of ${length.toLocaleString("en")}`,
  runs: 11,
  prepare(side, host) {
    const rows = make(length);
    let destroy;
    // Room for twelve rows and one more row height for the header: 13 * 44 = 572 px.
    host.style.height = `${(IN_VIEW + 1) * ROW_HEIGHT}px`;
    return {
      act() {
        destroy = mounts[side](host, rows);
        // "state 11" is the last field of the twelfth row, so rows and columns must both have been
        // drawn to the end of the view.
        return whenShown(host, `state ${IN_VIEW - 1}`);
      },
      finish: () => destroy(),
    };
  },
}));
