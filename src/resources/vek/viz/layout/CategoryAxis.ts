/*
 * Lays out the category or time side of a chart. The constructor settles how many bands are in
 * view, how wide they are and which categories fall among them; positions are then worked out from
 * that window. For an axis below the plot, arrangeBelow has to run before drawBelow, since it
 * stores the form, the widest name and the depth that drawing reads. drawBeside needs none of
 * these. The window is fixed once built, so another scroll position takes a new instance.
 */
import columns from "../model/columns";
import type { Category, Model } from "../model/types";
import labels from "./labels";
import Slots from "./Slots";
import shapes from "./shapes";
import timeTicks from "./timeTicks";
import type { Box, Figure, Label, Sheet } from "./types";

const LINE = 15;
const LONGEST_TURNED = 120;

/** The bands of a chart along one side: which are in view, where they stand, and what they are called. */
export default class CategoryAxis {
  readonly slots: Slots;
  readonly title: string;
  readonly isScrolled: boolean;
  readonly band: number;
  readonly shown: Category[];
  private readonly first: number;
  private readonly visible: number;
  private readonly hasLabels: boolean;
  private form: "time" | "thinned" | "level" | "turned" = "level";
  private widest = 0;
  private depth = 0;

  /**
   * @param start Where the axis begins, in pixels.
   * @param leastBand Narrower bands are scrolled instead; 0 has all in view.
   */
  constructor(
    private readonly model: Model,
    private readonly sheet: Sheet,
    private readonly start: number,
    length: number,
    leastBand: number,
  ) {
    const { categories, feeds, options, table } = model;
    const { visible, title, label } = feeds.dimensions.timeAxis ? options.timeAxis : options.categoryAxis;
    const dimensions = feeds.dimensions.timeAxis ?? feeds.dimensions.categoryAxis ?? [];
    this.title = visible && title.visible ? (title.text ?? dimensions.map(({ name }) => name).join(", ")) : "";
    this.hasLabels = visible && label.visible;
    // Slots, not categories, are counted from here on. With 30 slots, a length of 600 and a least
    // band of 50, 12 are visible and the band is 50; with only 8 slots all are visible and the
    // band grows to 75.
    this.slots = new Slots(model);
    const { count } = this.slots;
    const { start: from, end } = options.plotArea.window;
    const showsAll = !leastBand || (from === "firstDataPoint" && end === "lastDataPoint");
    this.visible = showsAll ? count : Math.max(1, Math.min(count, Math.floor(length / leastBand)));
    // A paged list counts as scrolled even when all its loaded slots fit, provided that there is a
    // least band.
    this.isScrolled = this.visible < count || Boolean(table.pagedList && leastBand);
    this.band = length / this.visible;
    this.first = this.isScrolled ? sheet.scrollTo(count, this.visible) : 0;
    // The first slot may be a fraction while scrolling. A category stays as long as less than 0.3
    // of its band is cut off: with 5 visible, a first slot of 2 shows 2 to 6, and 2.4 shows 3 to
    // 6.
    const isInView = (slot: number) => slot > this.first - 0.3 && slot < this.first + this.visible - 0.7;
    this.shown = this.isScrolled ? categories.filter((category) => isInView(this.slots.of(category))) : categories;
  }

  /** Longer words are turned. */
  private get wordRoom(): number {
    return this.band - 4;
  }

  middleOf(category: Category): number {
    return this.at(this.slots.of(category));
  }

  /** Chooses how the labels stand below the plot, by all of them so that scrolling changes nothing; gives their height. */
  arrangeBelow(mostHeight: number): number {
    // Without labels only a small gap is asked for, and the form stays as it was, which is
    // harmless because drawBelow returns early too.
    if (!this.hasLabels) return 4;
    const { categories, feeds } = this.model;
    const { measure } = this.sheet;
    // Times need one row of text, or two when there are large ticks; drawTimes sets the rows at 14
    // and 31 below the plot.
    if (this.slots.duration) {
      this.form = "time";
      return this.timeTicks().large.length ? 39 : 22;
    }
    // Crowded names are thinned if they form a sequence from which a reader can fill the gaps, and
    // turned if a word is wider than its band. Otherwise they stay level and are wrapped. Measure
    // names used as categories are not thinned, as none can be inferred from its neighbours.
    const names = categories.map(({ name }) => name);
    const inner = feeds.hasMeasuresAsCategories ? undefined : feeds.dimensions.categoryAxis?.at(-1);
    this.widest = labels.widest(names, measure);
    const isCrowded = this.widest > this.band - 6;
    const isWordTooLong = (name: string) => name.split(" ").some((word) => measure(word) > this.wordRoom);
    if (isCrowded && inner && isSequence(inner.values, names)) this.form = "thinned";
    else if (isCrowded && names.some(isWordTooLong)) this.form = "turned";
    // Turned names run at 45 degrees, so a height allows a text √2 times as long. The 18 is the
    // same margin that the depth adds below.
    if (this.form === "turned")
      this.widest = Math.min(this.widest, LONGEST_TURNED, Math.max(30, mostHeight - 18) * Math.SQRT2);
    // A level row takes 7 + 15 = 22 pixels, two lines take 37. A turned name of 120 needs 85 + 18
    // = 103.
    const lines = this.form === "level" && isCrowded ? 2 : 1;
    this.depth = this.form === "turned" ? Math.ceil(this.widest * Math.SQRT1_2) + 18 : 7 + lines * LINE;
    return this.depth + (categories[0].group ? 17 : 0);
  }

  drawBelow(y: number): { labels: Label[]; lines: Figure[] } {
    if (!this.hasLabels) return { labels: [], lines: [] };
    if (this.form === "time") return this.drawTimes(y);
    const { measure, width } = this.sheet;
    const { band, form } = this;
    // Names are thinned only where the app has asked for more of them at once than can be told apart.
    const step =
      form === "thinned" ? labels.thinning(band, this.widest) : form === "turned" ? Math.ceil(14.9 / band) : 1;
    const all = this.model.categories.map(({ name }) => name);
    const names = this.shown.flatMap((category): Label[] => {
      // The category's own index decides, not its place among those shown, so the same names
      // survive while scrolling. Turned names in bands of 6 pixels have a step of 3.
      if (category.index % step) return [];
      const { name, points } = category;
      const x = this.middleOf(category);
      const shared = { points, isOnAxis: true };
      if (form === "turned") {
        // The text ends at x + 4 and reaches back towards the left edge, so names near that edge
        // get less room: at x = 40 at most about 62 pixels.
        const text = labels.cut(name, Math.min(this.widest, (x + 4) * Math.SQRT2), measure, all);
        return [{ ...shared, x: x + 4, y: y + 10, text, anchor: "end", isTurned: true }];
      }
      if (form === "thinned" && (x < measure(name) / 2 || x + measure(name) / 2 > width + 2)) return [];
      const lines = form === "thinned" ? [name] : labels.wrap(name, this.wordRoom, measure, all);
      return lines.map((text, line) => ({ ...shared, x, y: y + 14 + line * LINE, text, anchor: "middle" }));
    });
    const groups = this.drawGroups(y);
    return { labels: [...names, ...groups.labels], lines: groups.lines };
  }

  /** The names before the bands of a lying chart, or with `barWidth` above their bars. */
  drawBeside(plot: Box, barWidth?: number): Label[] {
    // Bands lower than a line of text show only some names: a band of 5 pixels gives a step of 3.
    const step = Math.ceil(12.9 / this.band);
    const isAbove = barWidth !== undefined;
    const all = this.model.categories.map(CategoryAxis.fullName);
    return (this.hasLabels ? this.shown : []).flatMap((category) => {
      if (category.index % step) return [];
      const room = isAbove ? plot.width : plot.x - 10;
      const text = labels.cut(CategoryAxis.fullName(category), room, this.sheet.measure, all);
      const y = this.middleOf(category) - (isAbove ? barWidth / 2 + 2 : 0);
      const place = isAbove ? ({ x: 0, anchor: "start" } as const) : ({ x: plot.x - 10, anchor: "end" } as const);
      // Above its bar a name may stand in the way of a line.
      const className = isAbove ? "vekVizName vekVizHalo" : "vekVizName";
      return { ...place, y, text, className, points: category.points, isOnAxis: true };
    });
  }

  static fullName({ group, name }: Category): string {
    return group ? `${group} / ${name}` : name;
  }

  /**
   * The half moves from the edge of a band to its middle. With a start of 40, a band of 50 and a
   * first slot of 2, slot 3 lies at 40 + 1.5 × 50 = 115.
   */
  private at(slot: number): number {
    return this.start + (slot - this.first + 0.5) * this.band;
  }

  private drawGroups(y: number): { labels: Label[]; lines: Figure[] } {
    // Holds the places in the shown list where a new group begins: groups A, A, B give 0 and 2. A
    // group whose beginning is scrolled out starts again at 0, so its name is centred on what is
    // still in view.
    const starts = this.shown.flatMap(({ group }, at) => (group && group !== this.shown[at - 1]?.group ? at : []));
    const groups = this.model.categories.map(({ group }) => group);
    const drawn = starts.map((start, index) => {
      const members = this.shown.slice(start, starts[index + 1]);
      const x = this.middleOf(members[0]) - this.band / 2;
      const room = members.length * this.band - 8;
      const text = room < 20 ? "" : labels.cut(members[0].group, room, this.sheet.measure, groups);
      const points = members.flatMap((member) => member.points);
      const label: Label = {
        x: x + room / 2 + 4,
        y: y + this.depth + 9,
        text,
        anchor: "middle",
        className: "vekVizValue",
      };
      // Below turned names the divider is only a short tick, since a full line would run through
      // them. The first group in view gets none, as nothing stands before it.
      const d = shapes.down(x, y, y + (this.form === "turned" ? 5 : this.depth + 15));
      return { label: { ...label, points, isOnAxis: true }, d: start ? d : "" };
    });
    const d = drawn.map((group) => group.d).join("");
    // A group too narrow for text loses its label but keeps its divider.
    return {
      labels: drawn.flatMap(({ label }) => (label.text ? label : [])),
      lines: d ? [{ d, className: "vekVizGrid" }] : [],
    };
  }

  /**
   * Both arrangeBelow and drawTimes ask here, so the height that is reserved fits the ticks that
   * are drawn. It may only run when the slots have a duration, because that is a divisor.
   */
  private timeTicks() {
    const { slots, first, visible } = this;
    const axis = {
      from: this.shown[0]?.time ?? slots.timeAt(first),
      to: slots.timeAt(first + visible - 0.7),
      resolution: slots.duration,
      pixelsPerMillisecond: this.band / slots.duration,
      isUtc: this.model.isUtc,
    };
    // Ticks start at the first category in view, unless that lies more than half a band behind the
    // edge; then the gap before it would stay without ticks, so they start at the edge.
    if (slots.atTime(axis.from) > first + 0.5) axis.from = slots.timeAt(first);
    return timeTicks(axis, this.sheet.wording, this.sheet.measure);
  }

  private drawTimes(y: number): { labels: Label[]; lines: Figure[] } {
    const { measure, width } = this.sheet;
    const { small, large } = this.timeTicks();
    const xOf = (time: number) => this.at(this.slots.atTime(time));
    // A tick carries points only if a shown category has exactly its time.
    const byTime = new Map(this.shown.map(({ time, points }) => [time, points]));
    const upper = small.flatMap(({ time, text }): Label[] => {
      const [x, points] = [xOf(time), byTime.get(time)];
      return x + measure(text) / 2 > width + 2
        ? []
        : [{ x, y: y + 14, text, anchor: "middle", points, isOnAxis: true }];
    });
    // Large ticks mark the left edge of their band rather than its middle, and are held at the
    // start of the axis when that edge is scrolled out.
    const edges = large.map(({ time }) => Math.max(this.start, xOf(time) - this.band / 2));
    const lower = large.flatMap(({ text }, index): Label[] =>
      edges[index] + measure(text) > width + 2
        ? []
        : [{ x: edges[index], y: y + 31, text, anchor: "start", className: "vekVizValue" }],
    );
    const d = edges.map((x) => shapes.down(x, y, y + 5)).join("");
    return { labels: [...upper, ...lower], lines: d ? [{ d, className: "vekVizAxis" }] : [] };
  }
}

/** Dates, and numbers that stand for themselves or for short words such as months. An id with a name is no number. */
function isSequence(values: unknown[], names: string[]): boolean {
  // Both tests must hold for the whole list. Value 5 named "May" passes, and so does "2024-05"
  // under its own name; a value of 17 named "Headquarters" fails for its name.
  const isShort = (name: string) => name.length <= 5 || /\d/.test(name);
  const isOrdinal = (value: unknown) =>
    value instanceof Date || columns.toNumber(value) !== null || /^\d[\d\s:./-]+$/.test(String(value));
  return values.every(isOrdinal) && names.every(isShort);
}
