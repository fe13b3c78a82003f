// The core: bound rows of small controls, against plain DOM calls that build the same markup.
import { drawOne, mount } from "./rows/framework.js";
import { learn } from "./rows/plain.js";

let count = 0;
const make = (length) =>
  Array.from({ length }, () => ({
    id: ++count,
    name: `quiet desk ${count}`,
    price: `${count % 900}.50`,
    action: "Order",
  }));
/**
 * with() copies the array, so the rows that the list already holds stay as they are.
 */
const exchange = (rows) => rows.with(1, rows[998]).with(998, rows[1]);
/**
 * Pairs of index and new name for the rows 0, 10, 20 and so on: 100 of 1,000.
 */
const everyTenth = (rows) => rows.flatMap((row, index) => (index % 10 ? [] : [[index, `${row.name} !`]]));

// `rows` gives the list's next rows, `names` the single names to change.
export const cases = [
  { name: "show 1,000 rows", start: 0, rows: () => make(1000) },
  { name: "change every 10th row", start: 1000, names: everyTenth },
  { name: "draw every 10th row anew", kind: "entry", start: 1000, names: everyTenth },
  { name: "change 100 of 1,000 texts", kind: "text", start: 1000, names: everyTenth },
  { name: "exchange two rows", start: 1000, rows: exchange },
  { name: "insert one at the top", start: 1000, rows: (rows) => [...make(1), ...rows] },
  { name: "reverse 1,000 rows", start: 1000, rows: (rows) => rows.toReversed() },
  { name: "clear 1,000 rows", start: 1000, rows: () => [] },
  { name: "show 10,000 rows", start: 0, rows: () => make(10000), runs: 9 },
].map(toCase);

/**
 * A case gives either rows or names, which decides between setRows and setNames. The plain side
 * learns its markup from a row that the framework has drawn, once per case and before any run.
 */
function toCase({ name, kind = "row", start, rows = undefined, names = undefined, runs = undefined }) {
  const [sample] = make(1);
  const sides = { plain: learn(drawOne(kind, sample), sample), framework: (host) => mount(host, kind) };
  const prepare = (side, host) => {
    const list = sides[side](host);
    const before = make(start);
    list.setRows(before);
    // The next rows or names are made here, so that act measures the list and not the making of
    // its data.
    const next = (rows ?? names)(before);
    return {
      act: () => (rows ? list.setRows(next) : list.setNames(next)),
      finish() {
        // Without names this is an empty map, so each row is expected with its own name.
        const changed = new Map(names && next);
        const shown = (rows ? next : before).map((row, index) => {
          const text = changed.get(index) ?? row.name;
          return kind === "text" ? text : text + row.price + row.action;
        });
        // Compares the whole text, so a missing, doubled or misplaced row fails the run.
        if (host.textContent !== shown.join("")) throw new Error(`${side} shows something else after "${name}"`);
        list.destroy();
      },
    };
  };
  return { name, prepare, runs };
}

export function notes() {
  const used = () => {
    // Collects garbage first, so that the difference shows what is still held.
    gc();
    return performance.memory.usedJSHeapSize;
  };
  const list = mount(document.body.appendChild(document.createElement("div")), "row");
  const rows = make(10000);
  // Read after the rows are made, so their data do not count. If 10,000 rows then add 20,000,000
  // bytes, that is 500 for each of the 40,000 controls.
  const before = used();
  list.setRows(rows);
  // A row is four controls; three of them have a bound property.
  return [`${((used() - before) / 40000).toFixed(0)} bytes of script memory per control`];
}
