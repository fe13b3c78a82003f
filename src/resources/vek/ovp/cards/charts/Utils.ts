import type Model from "vek/ui/model/Model";
import type { EntityType, Property } from "vek/ui/model/odata/metadata/schema";
import type VizFrame from "vek/viz/pelto/controls/VizFrame";
import type FlattenedDataset from "vek/viz/pelto/data/FlattenedDataset";
import log from "vek.util.log";
import bindingTexts from "../annotations/bindingTexts";
import lookup from "../annotations/lookup";
import templated from "../annotations/templated";
import type { CardProperties, Template } from "../annotations/vocabulary";
import cardLook from "./drawing/cardLook";
import attributes from "./reading/attributes";
import metadata from "./reading/metadata";
import type { Attribute } from "./types";

/** The element that a run-time formatter formats for. */
interface Holder {
  getModel(name: string): Model | undefined;
}

export type CardKind = "Bubble" | "Donut" | "Line";

const LABEL = "com.vek.vocabularies.Common.v1.Label";
const DATE_FORMATTER = "vek.ovp.cards.charts.VizAnnotationManager.returnDateFormat";
const { ERROR_NO_CHART, LABEL_KEY, TEXT_KEY, TYPE_KEY } = metadata.constants;

const constants = {
  CHART_QUALIFIER_KEY: "chartAnnotationPath",
  SELVAR_QUALIFIER_KEY: "selectionAnnotationPath",
  PREVAR_QUALIFIER_KEY: "presentationAnnotationPath",
  ERROR_NO_CHART,
  LABEL_KEY,
  TEXT_KEY,
  TYPE_KEY,
};

/** How many measures and dimensions each kind of card takes; `named` of the measures need a name. */
const DEMANDS: Record<string, { fits(measures: number, dimensions: number): boolean; named: number; text: string }> = {
  Bubble: {
    fits: (measures, dimensions) => measures === 3 && dimensions >= 1,
    named: 3,
    text: "Enter exactly 3 measures and at least 1 dimension.",
  },
  Donut: {
    fits: (measures, dimensions) => measures === 1 && dimensions === 1,
    named: 1,
    text: "Enter exactly 1 measure and 1 dimension.",
  },
  Line: {
    fits: (measures, dimensions) => measures >= 1 && dimensions >= 1,
    named: 1,
    text: "Configure at least 1 dimensions and 1 measure.",
  },
};

const LineChart = {
  /** The paths that were last put on the category axis, by the qualifier of their chart annotation. */
  categoryAxisFeedList: Object.create(null) as Record<string, string[] | undefined>,

  getVizProperties: templated((template: Template, dimensions: Attribute[], measures: Attribute[]): string =>
    toText({
      ...cardLook(cardOf(template)?.navigation),
      valueAxis: axis({ visible: false, text: labelsOf(template, pathsOf(template, measures)) }),
      categoryAxis: axis({ visible: false, text: labelsOf(template, categoriesOf(template, dimensions)) }),
      general: { groupData: false },
    }),
  ),

  getValueAxisFeed: templated((template: Template, measures: Attribute[]): string =>
    pathsOf(template, measures).join(),
  ),

  getCategoryAxisFeed: templated((template: Template, dimensions: Attribute[]): string => {
    const paths = categoriesOf(template, dimensions);
    LineChart.categoryAxisFeedList[chartQualifierOf(template)] = paths;
    return paths.join();
  }),

  /** To be asked after the category feed, which may have taken a series. */
  getColorFeed: templated((template: Template, dimensions: Attribute[]): string => {
    const category = LineChart.categoryAxisFeedList[chartQualifierOf(template)]?.[0];
    return pathsOf(template, dimensions, "Series")
      .filter((path) => path !== category)
      .join();
  }),

  testColorFeed: templated((template: Template, dimensions: Attribute[]): boolean =>
    Boolean(LineChart.getColorFeed(template, dimensions)),
  ),
};

const measureAt = (index: number) =>
  templated((template: Template, measures: Attribute[]): string => prioritize(template, measures)[index] ?? "");
const pathsWith = (role: string) =>
  templated((template: Template, dimensions: Attribute[]): string => pathsOf(template, dimensions, role).join());
const hasAny = (role: string) =>
  templated((template: Template, dimensions: Attribute[]): boolean => pathsOf(template, dimensions, role).length > 0);

const BubbleChart = {
  getVizProperties: templated((template: Template, _dimensions: Attribute[], measures: Attribute[]): string => {
    const [first, second] = prioritize(template, measures).map((path) => labelsOf(template, path ? [path] : []));
    return toText({
      ...cardLook(cardOf(template)?.navigation),
      valueAxis: axis({ visible: true, text: first }),
      valueAxis2: axis({ visible: true, text: second }),
      categoryAxis: axis({ visible: true }),
    });
  }),
  getMeasurePriorityList: templated(prioritize),
  getValueAxisFeed: measureAt(0),
  getValueAxis2Feed: measureAt(1),
  getBubbleWidthFeed: measureAt(2),
  getColorFeed: pathsWith("Series"),
  getShapeFeed: pathsWith("Category"),
  testColorFeed: hasAny("Series"),
  testShapeFeed: hasAny("Category"),
};

/** What the line, bubble and donut cards make their charts of. Feeds name properties by their paths. */
const Utils = {
  constants,
  LineChart,
  BubbleChart,

  getQualifier: templated((template: Template, key: string): string | undefined => {
    const term = key && cardOf(template)?.[key];
    return term ? String(term).split("#")[1] : "";
  }),

  wrapInBraces: (text: string): string => `{${text}}`,

  getVekLabel(this: Holder, path: string): string {
    return Utils.getAllColumnLabels(entityTypeOf(this))[path] ?? path;
  },

  /** The binding text of what is shown for a dimension's value. */
  formDimensionPath(this: Holder, path: string): string {
    const entityType = entityTypeOf(this);
    const isDate = Utils.getEdmTypeOfAll(entityType)[path] === "Edm.DateTime";
    if (isDate) return `{path:${bindingTexts.quote(path)}, formatter: '${DATE_FORMATTER}'}`;
    return Utils.wrapInBraces(Utils.getAllColumnTexts(entityType)[path] ?? path);
  },

  /** The attribute's value for each property; a property without it stands for itself. */
  getAllColumnProperties(attribute: string, entityType: EntityType | undefined): Record<string, string | undefined> {
    const read = (property: Property) => (attribute === LABEL ? lookup.labelOf(property) : property[attribute]);
    return Object.fromEntries((entityType?.property ?? []).map((one) => [one.name, read(one) || one.name]));
  },

  getAllColumnLabels: (entityType?: EntityType) => Utils.getAllColumnProperties(LABEL, entityType),
  getAllColumnTexts: (entityType?: EntityType) => Utils.getAllColumnProperties(TEXT_KEY, entityType),
  getEdmTypeOfAll: (entityType?: EntityType) => Utils.getAllColumnProperties(TYPE_KEY, entityType),

  validateMeasuresDimensions(frame: VizFrame, kind: string): boolean {
    const dataset = frame.getDataset() as FlattenedDataset | null;
    const fault = dataset ? faultOf(dataset, kind) : "No Dataset defined for chart.";
    if (fault) log.error(`OVP-AC: ${kind} Card Error: ${fault}`);
    return !fault;
  },
};

const cardOf = (template?: Template): CardProperties | undefined =>
  template?.getSetting("ovpCardProperties")?.getProperty("/");
const entityTypeOf = (holder: Holder): EntityType | undefined =>
  holder.getModel("ovpCardProperties")?.getProperty("/entityType");
const chartQualifierOf = (template: Template): string =>
  Utils.getQualifier(template, constants.CHART_QUALIFIER_KEY) ?? "";
const axis = (title: object) => ({ title, label: { formatString: "axisFormatter" } });

function pathsOf(template: Template, list: Attribute[] = [], role?: string): string[] {
  if (!cardOf(template)?.entityType) return [];
  const withRole = list.filter((attribute) => !role || attributes.roleOf(attribute) === role);
  return withRole.flatMap((attribute) => attributes.pathOf(attribute) ?? []);
}

function categoriesOf(template: Template, dimensions: Attribute[]): string[] {
  const categories = pathsOf(template, dimensions, "Category");
  return categories.length ? categories : pathsOf(template, dimensions).slice(0, 1);
}

function labelsOf(template: Template, paths: string[]): string {
  const labels = Utils.getAllColumnLabels(cardOf(template)?.entityType);
  return paths.map((path) => labels[path] ?? path).join();
}

/** The measures of a bubble's two axes and of its size. */
function prioritize(template: Template, measures: Attribute[]): (string | undefined)[] {
  if (!cardOf(template)?.entityType) return [""];
  const [x, y, size] = ["Axis1", "Axis2", "Axis3"].flatMap((role) => pathsOf(template, measures, role));
  return [x, y, size];
}

function faultOf(dataset: FlattenedDataset, kind: string): string | undefined {
  if (!Object.hasOwn(DEMANDS, kind)) return undefined;
  const { fits, named, text } = DEMANDS[kind];
  const [measures, dimensions] = [dataset.getMeasures(), dataset.getDimensions()];
  const areNamed = [...measures.slice(0, named), ...dimensions.slice(0, 1)].every((one) => one.getName());
  return fits(measures.length, dimensions.length) && areNamed ? undefined : text;
}

/** As a view's attribute reads it: bare names, and texts in single quotes. */
function toText(value: unknown): string {
  if (typeof value === "string") return bindingTexts.quote(value);
  if (!value || typeof value !== "object") return String(value);
  const members = Object.entries(value).map(([name, member]) => `${name}: ${toText(member)}`);
  return `{${members.join(", ")}}`;
}

export default Utils;
