import type { VekEvent } from "vek/ui/base/Event";
import Model, { type Discard } from "vek/ui/model/Model";
import type { EntitySet, Property } from "vek/ui/model/odata/metadata/schema";
import type ODataModel from "vek/ui/model/odata/v2/ODataModel";
import log from "vek.util.log";
import objects from "vek.util.objects";
import lookup from "../../annotations/lookup";
import messages from "../errorMessages";
import type { Attribute, ChartTypeEntry, Kind, PropertyMap } from "../types";
import attributes from "./attributes";

type PropertyMaps = Record<string, PropertyMap | undefined>;
type PropertyMapsByModel = Record<string, PropertyMaps>;

const CACHE = "vek.ovp.cards.charts.cachedMetaModel";

const constants = {
  LABEL_KEY: "vek:label",
  TEXT_KEY: "vek:text",
  TYPE_KEY: "type",
  UNIT_KEY: "vek:unit",
  DISPLAY_FORMAT_KEY: "vek:display-format",
  SEMANTICS_KEY: "vek:semantics",
  NAME_KEY: "name",
  NAME_CAP_KEY: "Name",
  ERROR_NO_CHART: 'Analytic cards require valid "chartAnnotationPath" configured in manifest.json',
} as const;

/** What a service says about the properties of its entity sets. */
const metadata = {
  constants,

  cacheODataMetadata(model?: ODataModel): PropertyMaps | undefined {
    if (!model) return void log.error(messages.CARD_ERROR + messages.CACHING_ERROR);
    if (!objects.getObject(CACHE)) objects.setObject(CACHE, {});
    const cache: PropertyMapsByModel = objects.getObject(CACHE);
    cache[model.getId()] ??= readPropertyMaps(model);
    return cache[model.getId()];
  },

  getMetadata: (model: ODataModel | undefined, entitySet: string): PropertyMap | undefined =>
    metadata.cacheODataMetadata(model)?.[entitySet],

  /** The property with a measure's unit or currency. */
  unitPathOf: (path: string, properties: PropertyMap | undefined): string | undefined =>
    lookup.unitPathIn(properties?.[path]),

  /** As a chart names a property, which its dataset knows by its path: two may have one label. */
  getVekLabel: (path: string, properties: PropertyMap | undefined): string =>
    lookup.labelOf(properties?.[path]) || path,

  /** Whether the one category is a date. Among mere categories, a month without records would be missing unseen. */
  hasTimeSemantics(dimensions: Attribute[], entry: ChartTypeEntry, model: ODataModel, entitySet: string): boolean {
    if (!Object.keys(entry?.time ?? {}).length) return false;
    const category = categoryIn(dimensions, model, entitySet);
    const isPeriod = category?.[constants.SEMANTICS_KEY]?.startsWith("year");
    return isDay(category) || Boolean(isPeriod && category?.[constants.TYPE_KEY] === "Edm.String");
  },

  /** The same for days alone, which a chart reads as they are. */
  isOverDays: (dimensions: Attribute[], model: ODataModel, entitySet: string): boolean =>
    isDay(categoryIn(dimensions, model, entitySet)),

  isMeasureCurrency: (properties: PropertyMap, unit: string | undefined): boolean =>
    properties[unit ?? ""]?.[constants.SEMANTICS_KEY] === "currency-code",

  checkEDMINT32Exists: (properties: PropertyMap, attribute: Attribute, _kind?: Kind): boolean =>
    properties[attributes.pathOf(attribute) ?? ""]?.[constants.TYPE_KEY] === "Edm.Int32",
};

// The page may stay open all day, and each opening of an overview brings a model of its own.
Model.discards.attachEvent("discard", (event: VekEvent<Discard>) => {
  const { model } = event.getParameters();
  const cache: PropertyMapsByModel | undefined = objects.getObject(CACHE);
  if (model.bDestroyed && cache) delete cache[model.getId()];
});

const categoryIn = (dimensions: Attribute[], model: ODataModel, entitySet: string) =>
  metadata.getMetadata(model, entitySet)?.[attributes.pathOf(onlyCategoryOf(dimensions)) ?? ""];

const isDay = (property?: PropertyMap[string]): boolean =>
  Boolean(property?.[constants.TYPE_KEY]?.startsWith("Edm.Date")) &&
  property?.[constants.DISPLAY_FORMAT_KEY]?.toLowerCase() === "date";

/** The dimension of the axis, if all others are series. */
function onlyCategoryOf(dimensions: Attribute[] = []): Attribute | undefined {
  if (dimensions.length === 1) return dimensions[0];
  const [category, ...others] = dimensions.filter((one) => attributes.roleOf(one) !== "Series");
  return !others.length && category && attributes.roleOf(category) === "Category" ? category : undefined;
}

function readPropertyMaps(model: ODataModel): PropertyMaps {
  const metaModel = model.getMetaModel();
  const entitySets: EntitySet[] = metaModel.getODataEntityContainer()?.entitySet ?? [];
  return Object.fromEntries(
    entitySets.map(({ name, entityType }) => {
      const properties: Property[] = metaModel.getODataEntityType(entityType)?.property ?? [];
      return [name, Object.fromEntries(properties.map((property) => [property.name, property]))];
    }),
  );
}

export default metadata;
