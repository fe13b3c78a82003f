import type { StoredBindingInfo } from "vek/ui/base/bindingInfo";
import type { AnalyticalInfo } from "vek/ui/model/analytics/AnalyticalBinding";
import odata4analytics, { type Field, type QueryResult } from "vek/ui/model/analytics/odata4analytics";
import type ODataModel from "vek/ui/model/odata/v2/ODataModel";
import type { MaybeContext } from "vek/ui/model/types";
import Dimension from "../data/Dimension";
import Measure from "../data/Measure";
import TimeDimension from "../data/TimeDimension";
import TimeUnitType from "../TimeUnitType";

/** The elements that a chart shows or asks for at its present level. */
export interface Fields {
  dimensions: Dimension[];
  inResult: Dimension[];
  measures: Measure[];
}

/** What a chart has to know of an analytical query, and what it tells one. */
const analytics = {
  PARAMETERS: {
    analyticalInfo: [{ name: "" }],
    useBatchRequests: true,
    provideGrandTotals: false,
    provideTotalsResultSize: false,
    autoexpand: false,
    reloadSingleUnitMeasures: true,
    noPaging: true,
  },

  /** The query that a binding names by its parameter `entitySet`, or else by its path. */
  findQuery(
    model: ODataModel,
    { path, parameters }: StoredBindingInfo,
    context: MaybeContext,
  ): QueryResult | undefined {
    const queries = new odata4analytics.Model(new odata4analytics.Model.ReferenceByModel(model));
    if (parameters?.entitySet) return queries.findQueryResultByName(parameters.entitySet);
    return queries.findQueryResultByType(
      model.oMetadata._getEntityTypeByPath(model.resolve(path, context))?.entityType,
    );
  },

  /** @param model The name of the model, in which the labels are looked up. */
  createElements(query: QueryResult, model?: string): { dimensions: Dimension[]; measures: Measure[] } {
    const type = query.getEntityType().getQName().split(".").at(-1);
    const bound = (field: Field, attribute: string) => ({
      model,
      path: `/#${type}/${field.getName()}/@vek:${attribute}`,
    });
    const settingsOf = (field: Field) => ({ name: field.getName(), label: bound(field, "label") });
    return {
      dimensions: Object.values(query.getAllDimensions()).map((field) => {
        const settings = { ...settingsOf(field), textProperty: bound(field, "text") };
        const timeUnit = timeUnitOf(field);
        return timeUnit ? new TimeDimension({ ...settings, timeUnit }) : new Dimension(settings);
      }),
      measures: Object.values(query.getAllMeasures()).map((field) => new Measure(settingsOf(field))),
    };
  },

  /** The names of all that the results are split by, units too, and of the measures. */
  required({ dimensions, inResult, measures }: Fields): { dimensions: string[]; measures: string[] } {
    const units = measures.flatMap((measure) => measure._getUnitName() || []);
    const names = [...dimensions, ...inResult].map((dimension) => dimension.getName());
    return { dimensions: [...new Set([...names, ...units])], measures: measures.map((measure) => measure.getName()) };
  },

  /** The properties to ask for: the fields, with their texts and units. */
  describe({ dimensions, inResult, measures }: Fields): AnalyticalInfo[] {
    const entries = (names: (string | undefined)[], flags: Omit<AnalyticalInfo, "name">) =>
      names.flatMap((name) => (name ? { name, ...flags } : []));
    const withText = (dimension: Dimension) => [dimension.getName(), dimension._getShownText()];
    const withUnit = (measure: Measure) => [measure.getName(), measure._getUnitName()];
    return [
      ...entries(dimensions.flatMap(withText), { grouped: false, inResult: false, visible: true }),
      ...entries(inResult.flatMap(withText), { grouped: false, inResult: true, visible: false }),
      ...entries(measures.flatMap(withUnit), { total: false, inResult: false, visible: true }),
    ];
  },
};

function timeUnitOf(field: Field): string | undefined {
  if (field.getType() === "Edm.DateTime" && field.getAttribute("display-format") === "Date") return TimeUnitType.Date;
  const semantics = field.getAttribute("semantics") ?? "";
  return field.getType() === "Edm.String" && Object.hasOwn(TimeUnitType, semantics) ? semantics : undefined;
}

export default analytics;
