import columns from "../model/columns";
import type { LegendEntry, Model, Point, Wording } from "../model/types";
import createNode from "./createNode";
import painting from "./painting";

const MOST_ENTRIES = 200;
/** In letters. */
const [LONG, LONGEST_END] = [12, 16];

/** The list of keys above the plot, or beside a donut. */
export default class Legend {
  readonly node = createNode("ul", "vekVizLegend");
  private entries: LegendEntry[] = [];

  /** The entries of a model: what its colours and markers mean, and the area of its bubbles. */
  static entriesOf({ legend, options, feeds, points }: Model, wording: Wording): LegendEntry[] {
    const [width] = feeds.measures.bubbleWidth ?? [];
    const entries = options.legend.visible ? legend : [];
    if (!width || !options.sizeLegend.visible || !options.legend.visible) return entries;
    const sizes = points.map(({ row }) => width.values[row] ?? 0).sort((a, b) => a - b);
    const formatString = options.sizeLegend.formatString ?? options.bubbleWidth.label.formatString;
    const [least, most] = [sizes[0], sizes[sizes.length - 1]].map((size) =>
      wording.number(size, "label", formatString, width),
    );
    const name = wording.text("BUBBLE_AREA", [width.name, least, `${most} ${columns.commonUnit(width)}`.trim()]);
    const paint = legend.length ? { tone: "vekVizNeutral", marker: 0 } : points[0].paint;
    return [...entries, { name, paint, shape: "bubble", points: [] }];
  }

  draw(entries: LegendEntry[], { options, feeds }: Model, wording: Wording): void {
    const { node } = this;
    const { title } = options.color;
    this.entries = entries.slice(0, MOST_ENTRIES);
    const names = this.entries.map(({ name }) => name);
    const items = this.entries.map(({ name, paint, shape, detail }) => {
      const parts = partsOf(name, names).map((part) => createNode("span", "", part));
      const item = createNode(
        "li",
        "",
        painting.createKey(paint, shape),
        createNode("bdi", "vekVizLegendName", ...parts),
      );
      if (detail) item.append(createNode("span", "vekVizLegendDetail", createNode("bdi", "", detail)));
      item.title = name;
      return item;
    });
    const heading = title.visible && (title.text ?? feeds.dimensions.color?.map(({ name }) => name).join(", "));
    node.hidden = items.length === 0;
    node.setAttribute("aria-label", wording.text("LEGEND"));
    node.classList.toggle("vekVizLegendScrolled", options.legend.isScrollable);
    node.replaceChildren(...(heading ? [createNode("li", "vekVizLegendNote", heading)] : []), ...items);
    node.removeAttribute("tabindex");
    const overflows = () => node.scrollHeight > node.clientHeight + 3;
    if (options.legend.isScrollable && items.length > 2 && overflows()) node.tabIndex = 0;
    const mustCut = !options.legend.isScrollable && items.length > 2 && overflows();
    if (!mustCut && entries.length === items.length) return;

    const more = node.appendChild(createNode("li", "vekVizLegendNote"));
    const { bottom } = node.getBoundingClientRect();
    const beyond = mustCut ? items.findIndex((item) => item.getBoundingClientRect().bottom > bottom + 3) : -1;
    for (const item of beyond > 0 ? items.splice(beyond) : []) item.remove();
    more.textContent = wording.text("MORE", [entries.length - items.length]);
    while (mustCut && items.length > 1 && overflows()) {
      items.pop()?.remove();
      more.textContent = wording.text("MORE", [entries.length - items.length]);
    }
  }

  /** @param isSelected Nothing while no point is selected. */
  showSelection(isSelected?: (point: Point) => boolean): void {
    for (const [index, item] of this.items.entries()) {
      const { points } = this.entries[index];
      item.classList.toggle("vekVizChosen", Boolean(isSelected && points.length && points.every(isSelected)));
    }
  }

  pointsAt(target: Node): Point[] | undefined {
    return this.entries[this.items.findIndex((item) => item.contains(target))]?.points;
  }

  private get items(): Element[] {
    return [...this.node.querySelectorAll("li:not(.vekVizLegendNote)")];
  }
}

/** Of names that begin alike for long, the part in which they differ stays in view. */
function partsOf(name: string, names: string[]): string[] {
  const isShared = (length: number) =>
    length <= name.length && names.some((other) => other !== name && other.startsWith(name.slice(0, length)));
  if (!isShared(LONG)) return [name];
  let alike = LONG;
  while (isShared(alike + 1)) alike++;
  const end = Math.max(alike, name.length - LONGEST_END);
  return end < name.length ? [name.slice(0, end), name.slice(end)] : [name];
}
