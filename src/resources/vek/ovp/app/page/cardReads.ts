import type Context from "vek/ui/model/Context";
import Filter from "vek/ui/model/Filter";
import ODataUtils from "vek/ui/model/odata/ODataUtils";
import type ODataModel from "vek/ui/model/odata/v2/ODataModel";

type EntityType = NonNullable<ReturnType<ODataModel["oMetadata"]["_getEntityTypeByPath"]>>;
type ReadParameters = NonNullable<Parameters<ODataModel["read"]>[1]>;

const OPTION = "$filter=";

/** Narrows what cards read to the global filter, without their knowing. Value helps read past it by themselves. */
const cardReads = {
  /** Not by OData V4, whose model neither tells when its metadata are there nor reads for others. */
  arePossible: (model: ODataModel): boolean => "loaded" in (model.getMetaModel() ?? { loaded: true }),

  /** @returns The function that gives the model its own reading back. */
  narrow(model: ODataModel, getFilters: () => Filter[]): () => void {
    const { read } = model;
    model.read = (path, parameters = {}) => {
      const type = cardReads.entityTypeAt(model, path, parameters.context);
      const filters = type ? cardReads.relevantTo(type, getFilters()) : [];
      return read.call(
        model,
        path,
        type && filters.length ? withFilters(parameters, filters, model, type) : parameters,
      );
    };
    return () => {
      model.read = read;
    };
  },

  /** Nothing for a single entity, which services refuse to filter. */
  entityTypeAt(model: ODataModel, path: string, context?: Context | null): EntityType | undefined {
    const resource = model._normalizePath(path, context).replace(/\/\$count$/, "");
    const isCollection =
      model.oMetadata.isLoaded() && !resource.endsWith(")") && model.oMetadata._isCollection(resource);
    return isCollection ? model.oMetadata._getEntityTypeByPath(resource) : undefined;
  },

  hasField: (type: Pick<EntityType, "property">, field?: string): boolean =>
    Boolean(type.property?.some(({ name }) => name === field)),

  /** @param filters The filter bar's: one group, with a filter or a group for each field. */
  relevantTo(type: Pick<EntityType, "property">, [group]: Filter[] = []): Filter[] {
    const fieldOf = (filter?: Filter): string | undefined =>
      filter?.aFilters ? fieldOf(filter.aFilters[0]) : filter?.sPath;
    const kept = group?.aFilters?.filter((filter) => cardReads.hasField(type, fieldOf(filter))) ?? [];
    return kept.length ? [new Filter({ filters: kept, and: group.bAnd })] : [];
  },
};

/** A copy, in which the card's own conditions hold as well. */
function withFilters(
  parameters: ReadParameters,
  filters: Filter[],
  model: ODataModel,
  type: EntityType,
): ReadParameters {
  const options = ODataUtils._createUrlParamsArray(parameters.urlParameters);
  const own = [
    ...options.filter((option) => option.startsWith(OPTION)).map((option) => option.slice(OPTION.length)),
    ODataUtils._createFilterParams(parameters.filters, model.oMetadata, type) ?? [],
  ].flat();
  if (own.length === 0) return { ...parameters, filters };
  const conditions = [
    ...own.map((text) => `(${text})`),
    ODataUtils._createFilterParams(filters, model.oMetadata, type),
  ];
  const others = options.filter((option) => !option.startsWith(OPTION));
  return { ...parameters, filters: undefined, urlParameters: [...others, OPTION + conditions.join("%20and%20")] };
}

export default cardReads;
