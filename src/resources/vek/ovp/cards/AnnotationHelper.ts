import type JSONModel from "vek/ui/model/json/JSONModel";
import type Model from "vek/ui/model/Model";
import SchemaIndex from "vek/ui/model/odata/metadata/SchemaIndex";
import type { Named, ServiceMetadata } from "vek/ui/model/odata/metadata/schema";
import type ODataModel from "vek/ui/model/odata/v2/ODataModel";
import getText from "../getText";
import criticality from "./annotations/criticality";
import filters from "./annotations/filters";
import formatters from "./annotations/formatters";
import items from "./annotations/items";
import lookup, { type Place } from "./annotations/lookup";
import templated from "./annotations/templated";
import trend from "./annotations/trend";
import values from "./annotations/values";
import type {
  CardProperties,
  Field,
  FilterRecord,
  PresentationVariant,
  SelectionVariant,
  Template,
} from "./annotations/vocabulary";

/** What card fragments and controllers can ask about annotations. Most answers are the texts of bindings. */
const AnnotationHelper = {
  // What a card reads

  formatItems: templated(items.formatItems),
  getAggregateNumber: templated(items.getAggregateNumber),
  resolveParameterizedEntitySet: items.resolveParameterizedEntitySet,

  getCardFilters(properties: JSONModel): FilterRecord[] {
    const card: CardProperties = properties.getProperty("/");
    return filters.recordsOf(card, filters.variantOf(card));
  },

  formTheFilterByString: templated((template: Template, variant?: SelectionVariant): string => {
    const card = values.propertiesOf(template);
    return filters.describe(card, filters.recordsOf(card, variant));
  }),

  /** Runs on the element that it formats for. */
  listGroupBy(this: { getModel(name: string): Model | undefined }, variant?: PresentationVariant): string {
    const groups = Array.isArray(variant?.GroupBy) ? variant.GroupBy : variant?.GroupBy?.Collection;
    const card: CardProperties = this.getModel("ovpCardProperties")?.getProperty("/");
    const labels = (groups ?? []).flatMap((group) => lookup.labelOf(lookup.propertyAt(card, group.PropertyPath)) || []);
    return labels.length ? getText("By", [labels.join(", ")]) : "";
  },

  getAssociationObject(model: ODataModel, relationship: string, namespace: string): Named | undefined {
    const index = SchemaIndex.of(model.getServiceMetadata() as ServiceMetadata);
    return index.find("association", relationship) ?? index.find("association", `${namespace}.${relationship}`);
  },

  // Values

  formatFunctions: formatters.formatFunctions,
  DateFormatFunctions: formatters.DateFormatFunctions,
  addFormatFunction: formatters.addFormatFunction,
  getDateFormatFunction: formatters.getDateFormatFunction,
  formatDataFieldValue: templated(values.formatDataFieldValue),
  formatDataPointValue: templated(values.formatDataPointValue),
  getPrimitiveValue: lookup.getPrimitiveValue,

  // States and trends

  criticalityConstants: criticality.criticalityConstants,
  formatCriticalityValueState: templated(criticality.formatCriticalityValueState),
  formThePathForCriticalityCalculation: templated(criticality.formThePathForCriticalityCalculation),
  _calculateCriticalityState: criticality._calculateCriticalityState,
  formThePathForTrendIcon: templated(trend.formThePathForTrendIcon),
  formPathForPercentageChange: trend.formPathForPercentageChange,
  formPathForTargetValue: trend.formPathForTargetValue,
  returnPercentageChange: trend.returnPercentageChange,

  // Collections of records

  getImportanceRank: lookup.getImportanceRank,
  sortCollectionByImportance: lookup.sortCollectionByImportance,

  /** While a card is templated, the answer is kept for it. */
  getSortedDataFields(place: Place & Partial<Template>, collection: Field[]): Field[] {
    const cache = place.getSetting?.("_ovpCache") ?? {};
    const key = `${place.getPath()}-DataFields-Sorted`;
    cache[key] ??= lookup.dataFieldsOf(lookup.typeAt(place), collection);
    return cache[key] as Field[];
  },

  getFirstDataPointValue: (place: Place, collection: Field[]): string | undefined =>
    lookup.dataPointsOf(lookup.typeAt(place), collection)[0]?.Value?.Path,

  isFirstDataPointPercentageUnit(place: Place, collection: Field[]): boolean {
    const path = AnnotationHelper.getFirstDataPointValue(place, collection);
    return lookup.propertyAt(lookup.typeAt(place), path)?.["Org.OData.Measures.V1.Unit"]?.String === "%";
  },
};

export default AnnotationHelper;
