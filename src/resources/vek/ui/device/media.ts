import Listeners from "vek/ui/util/Listeners";
import log from "vek.util.log";

/** From `from` up to, but without, `to`; -1 is open-ended. */
export interface MediaRange {
  from: number;
  to: number;
  unit: string;
  name?: string;
}

export interface Definition {
  name: string;
  points: number[];
  unit: string;
  names?: string[] | null;
  noClasses?: boolean;
}

interface Query extends MediaRange {
  query: string;
  media: MediaQueryList;
}

interface RangeSet extends Definition {
  queries: Query[];
  currentquery?: Query;
  listener: () => void;
}

const COMPONENT = "DEVICE.MEDIA";
const RANGESETS = { VEK_STANDARD: "Std", VEK_STANDARD_EXTENDED: "StdExt" } as const;
const DEFAULT_SET: string = RANGESETS.VEK_STANDARD;

const PREDEFINED: Record<string, Definition> = {
  Std: { name: "Std", points: [600, 1024], unit: "px", names: ["Phone", "Tablet", "Desktop"] },
  StdExt: {
    name: "StdExt",
    points: [600, 1024, 1440],
    unit: "px",
    names: ["Phone", "Tablet", "Desktop", "LargeDesktop"],
  },
};

const sets = new Map<string, RangeSet>();
/** In pixels, while the page is laid out for something else than the window. */
let otherWidth: number | undefined;
const handlers = new Map<string, Listeners<[MediaRange]>>();

/** Named sets of width ranges. The root element carries the class vekUiMedia-SET-RANGE of each current range. */
const media = {
  RANGESETS,
  DEFAULT_RANGE_SET: DEFAULT_SET,
  _predefinedRangeSets: PREDEFINED,

  initRangeSet(name?: string, points?: number[], unit?: string | null, names?: string[] | null, noClasses?: boolean) {
    const key = name || DEFAULT_SET;
    if (sets.has(key)) {
      log.info(`Range set ${key} hase already been initialized`, "", COMPONENT);
      return;
    }
    const own = { name: key, points: points ?? [], unit: (unit || "px").toLowerCase(), names, noClasses };
    const definition = PREDEFINED[key] ?? own;
    const set: RangeSet = { ...definition, queries: createQueries(definition), listener: () => update(set) };
    sets.set(key, set);
    for (const query of set.queries) query.media.addEventListener("change", set.listener);
    update(set);
  },

  hasRangeSet: (name: string): boolean => sets.has(name),

  /** The range of the window, or of the given width in the set's unit. */
  getCurrentRange(name: string = DEFAULT_SET, width?: number): MediaRange | null {
    const set = sets.get(name);
    if (!set) {
      log.warning(`No queryset with name ${name} found`, "", COMPONENT);
      return null;
    }
    const query = width === undefined ? currentQueryOf(set) : set.queries.findLast(({ from }) => width >= from);
    return query ? toRange(query) : null;
  },

  removeRangeSet(name: string): void {
    const set = sets.get(name);
    if (!set) {
      log.info(`RangeSet ${name} not found, thus could not be removed.`, "", COMPONENT);
    } else if (name in PREDEFINED) {
      log.warning("Cannot remove default rangeset - no action taken.", "", COMPONENT);
    } else {
      for (const query of set.queries) query.media.removeEventListener("change", set.listener);
      mark(set, undefined);
      handlers.delete(name);
      sets.delete(name);
    }
  },

  attachHandler(handler: (range: MediaRange) => void, listener?: unknown, name: string = DEFAULT_SET): void {
    if (!handlers.has(name)) handlers.set(name, new Listeners());
    handlers.get(name)?.add(handler, listener);
  },

  detachHandler(handler: (range: MediaRange) => void, listener?: unknown, name: string = DEFAULT_SET): void {
    handlers.get(name)?.remove(handler, listener);
  },

  /** Has all sets tell of the ranges of another width than the window's; nothing ends that. */
  _layOutFor(pixels?: number): void {
    otherWidth = pixels;
    media._refresh();
  },

  /** For who measures the page already at a new width. The browser tells of the new ranges only with the next frame. */
  _refresh(): void {
    for (const set of [...sets.values()]) update(set);
  },

  matches: (from: number, to: number, unit = "px"): boolean => matchMedia(queryText(from, to, unit)).matches,
};

function createQueries({ points, unit, names }: Definition): Query[] {
  const isNamed = names?.length === points.length + 1;
  return [0, ...points].map((from, index) => {
    const to = points[index] ?? -1;
    const query = queryText(from, to, unit);
    return { from, to, unit, name: isNamed ? names[index] : undefined, query, media: matchMedia(query) };
  });
}

/** Ends just under the border, so that no fractional width falls between two ranges. */
const queryText = (from: number, to: number, unit: string) =>
  `all and (min-width:${Math.max(from, 0)}${unit})${to > 0 ? ` and (max-width:${to - 0.02}${unit})` : ""}`;

const toRange = ({ from, to, unit, name }: Query): MediaRange => ({ from, to, unit, ...(name && { name }) });

const currentQueryOf = ({ queries, unit }: RangeSet): Query | undefined =>
  queries.findLast(({ from, media }) =>
    otherWidth !== undefined && unit === "px" ? otherWidth >= from : media.matches,
  );

function update(set: RangeSet): void {
  const current = currentQueryOf(set);
  if (!current || current === set.currentquery) return;
  mark(set, current);
  handlers.get(set.name)?.call(toRange(current));
}

function mark(set: RangeSet, current: Query | undefined): void {
  set.currentquery = current;
  if (set.noClasses) return;
  for (const query of set.queries) {
    if (query.name)
      document.documentElement.classList.toggle(`vekUiMedia-${set.name}-${query.name}`, query === current);
  }
}

export default media;
