import FeedItem from "vek/viz/pelto/controls/common/feeds/FeedItem";
import type VizFrame from "vek/viz/pelto/controls/VizFrame";
import type FlattenedDataset from "vek/viz/pelto/data/FlattenedDataset";
import vizProperties, { type Properties } from "vek/viz/vizProperties";
import log from "vek.util.log";
import getText from "../../../getText";
import messages from "../errorMessages";
import attributes from "../reading/attributes";
import type { Attribute, FeedDefinition, Kind, Section, Setting, Source } from "../types";
import AttributePool from "./AttributePool";
import cardLook from "./cardLook";
import definitions from "./definitions";
import FormatTally from "./FormatTally";
import forecast from "./forecast";
import semanticColors from "./semanticColors";

const kindOf = ({ type }: FeedDefinition): Kind => (type === "dimension" ? "dimension" : "measure");

/** One filling of a frame: its dataset's definitions, its feeds, and its viz properties. */
export default class ChartBuild {
  private readonly pools: Record<Kind, AttributePool>;
  private readonly tally: FormatTally;
  /** The first part of each feed's format string, by its uid. */
  private readonly formatKinds = new Map<string, string>();
  private look: Properties = {};

  constructor(
    private readonly frame: VizFrame,
    private readonly source: Source,
    private readonly section: Section,
  ) {
    this.tally = new FormatTally(source);
    this.pools = {
      dimension: new AttributePool(source.dimensions, section.dimensions.defaultRole),
      measure: new AttributePool(source.measures, section.measures.defaultRole),
    };
  }

  /** Reports the attributes that no feed has taken. */
  static checkRolesForProperty(left: Attribute[], section: Section, kind: Kind): void {
    if (!left.length) return;
    const paths = pathsOf(left).join(", ");
    const roles = section.feeds.flatMap((feed) => (kindOf(feed) === kind && feed.role?.split("|")) || []);
    const allowed = messages.ALLOWED_ROLES + section.type + messages.CHART_IS + [...new Set(roles)].join(", ");
    log.error(`${messages.CARD_ERROR}${messages.INVALID_REDUNDANT}${kind}(s) ${paths}. ${allowed}`);
  }

  run(navigation: string | undefined): void {
    const { frame, source, section, tally } = this;
    const colors = section.properties?.semanticColor && semanticColors.rulesFor(source);
    const window = { start: "firstDataPoint", end: "lastDataPoint" };
    const plotArea = colors ? { dataPointStyle: { rules: colors } } : { window };
    this.look = { ...cardLook(navigation), plotArea, general: { groupData: false } };

    for (const feed of section.feeds) if (feed.type && !this.fill(feed)) break;
    const patterns = section.properties?.semanticPattern && forecast.addTo(frame, source);
    if (patterns) this.look.plotArea = { dataPointStyle: { rules: patterns } };

    if (tally.isMixed) log.warning(getText("Currency_non_currency_measure"));
    for (const [uid, kind] of this.formatKinds)
      this.set(`${uid}.label.formatString`, `${kind}/${tally.digitsAndScale}`);
    ChartBuild.checkRolesForProperty(this.pools.dimension.left, section, "dimension");
    ChartBuild.checkRolesForProperty(this.pools.measure.left, section, "measure");
    frame.setVizProperties(this.look);
  }

  /** @returns Whether the further feeds can be filled. */
  private fill(feed: FeedDefinition): boolean {
    const { frame, section } = this;
    const { uid, role, min = 0 } = feed;
    const kind = kindOf(feed);
    const taken = this.pools[kind].takeFor(feed);
    for (const attribute of taken) this.tally.add(attribute, kind);
    if (role && taken.length < min) {
      const counts = `${messages.FEEDS_OBTAINED}${taken.length} ${messages.FEEDS_REQUIRED}${min} ${messages.FEEDS}`;
      log.error(`${messages.CARD_ERROR}${messages.MIN_FEEDS}${section.type} ${counts}`);
      return false;
    }
    if (!taken.length) return true;
    const dataset = frame.getDataset() as FlattenedDataset | null;
    if (!dataset) {
      log.error(messages.NO_DATASET);
      return false;
    }

    const paths = pathsOf(taken);
    const names = paths.map((path) => this.define(dataset, uid === "timeAxis" ? "time" : kind, path));
    frame.addFeed(new FeedItem({ uid, type: kind === "dimension" ? "Dimension" : "Measure" }).setValues(paths));
    this.set(`${uid}.title`, { visible: section.properties?.hideLabel === false, text: names.join(", ") });
    this.formatKinds.set(uid, this.tally.kind);
    this.apply(section.vizProperties);
    this.apply(feed.vizProperties, names.length);
    return true;
  }

  /** @returns As what the chart names the property. */
  private define(dataset: FlattenedDataset, kind: Kind | "time", path: string): string {
    const { properties } = this.source;
    if (kind === "measure") {
      const measure = definitions.measure(path, properties);
      dataset.addMeasure(measure);
      return measure.getName();
    }
    const dimension = definitions[kind === "time" ? "timeDimension" : "dimension"](path, properties);
    dataset.addDimension(dimension);
    return dimension.getName();
  }

  private apply(settings: Setting[] = [], count?: number): void {
    let value: unknown;
    for (const { path, method, min = -Infinity, max = Infinity, value: own } of settings) {
      if (method === "count" && count !== undefined) value = count <= min ? min : Math.min(count, max);
      else if (own !== undefined) value = own;
      if (path) this.set(path, value);
    }
  }

  private set(path: string, value: unknown): void {
    this.look = vizProperties.merge(this.look, { [path]: value });
  }
}

/** Up to the first attribute that names no property. */
function pathsOf(list: Attribute[]): string[] {
  const paths = list.map((attribute) => attributes.pathOf(attribute) ?? "");
  if (!paths.includes("")) return paths;
  log.error(messages.INVALID_CHART_ANNO);
  return paths.slice(0, paths.indexOf(""));
}
