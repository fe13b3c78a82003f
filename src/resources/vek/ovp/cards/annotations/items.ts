/*
 * Builds the binding text by which a card reads its entity set: path, length, select and expand,
 * sorters and filters. formatItems gathers the property paths that the annotated fields need and
 * hands them to bindingText, which adds the card's own order and conditions; getAggregateNumber
 * writes a smaller binding for a single figure. Both take their path from pathFor, which turns to
 * the analytics library when a selection variant carries parameters. Each starts from cardFor, so
 * that annotations are looked up on the type of the entity set being read.
 */
import Device from "vek/ui/Device";
import odata4analytics from "vek/ui/model/analytics/odata4analytics";
import type { EntitySet } from "vek/ui/model/odata/metadata/schema";
import type ODataModel from "vek/ui/model/odata/v2/ODataModel";
import log from "vek.util.log";
import cardKinds from "../cardKinds";
import bindingTexts from "./bindingTexts";
import filters from "./filters";
import lookup from "./lookup";
import values from "./values";
import type { CardProperties, Field, PresentationVariant, SelectionVariant, Template } from "./vocabulary";

interface SorterRecord {
  path?: string;
  descending: boolean;
}

/** What an items binding reads beyond its entity set. */
export interface Reading {
  length?: number;
  select?: string[];
  expand?: string[];
}

const { quote } = bindingTexts;

/** Writes the bindings by which cards read their entity sets. */
const items = {
  /** @param terms Name the collections or field groups whose values the items show. */
  formatItems(template: Template, entitySet: EntitySet, ...terms: (string | string[] | undefined)[]): string {
    const card = items.cardFor(template, entitySet);
    const annotations = terms.flat().map((term) => card.entityType[term?.trim() ?? ""]);
    const read = (list: unknown[]) => list.flatMap(lookup.fieldsOf).flatMap((field) => items.pathsOf(card, field));
    // The select list is filled only if the card asks for it, but navigation properties are
    // expanded either way. Only collections, which are arrays, add to the expansion; field groups
    // do not.
    return items.bindingText(template, entitySet, {
      length: cardKinds.ofContent(card).countItems(card, Boolean(Device.system.phone)),
      select: card.addODataSelect ? read(annotations) : [],
      expand: items.expandFor(card, read(annotations.filter(Array.isArray))),
    });
  },

  /** With the card's sort order and filters. */
  bindingText(template: Template, entitySet: EntitySet, { length, select = [], expand = [] }: Reading): string {
    const card = items.cardFor(template, entitySet);
    const variant = filters.variantOf(card);
    // An empty list of parameters counts as none here. The check is needed because pathFor would
    // resolve even an empty list.
    const path = items.pathFor(template, entitySet, variant?.Parameters?.length ? variant : undefined);
    const options = Object.entries({ select, expand })
      .filter(([, paths]) => paths.length)
      .map(([name, paths]) => `${name}: ${quote([...new Set(paths)].join())}`);
    // A count of its own would not know the selection, by which an analytical service groups.
    if (select.length && card.entityType["vek:semantics"] === "aggregate") options.push("countMode: 'Inline'");
    const parameters = options.length ? `, parameters: {${options.join(", ")}}` : "";
    const sorters = items.sortersOf(card, card.entityType[card.presentationAnnotationPath ?? ""]);
    return `{path: ${quote(path)}, length: ${length}${parameters}${items.arrangement(card, sorters, variant)}}`;
  },

  /** The members "sorter" and "filters" of a binding's text, each only if it has entries. */
  arrangement(card: CardProperties, sorter: SorterRecord[], variant?: SelectionVariant): string {
    // JSON leaves out members that are undefined, so a condition without a second value is written
    // without value2.
    return Object.entries({ sorter, filters: filters.forBinding(filters.recordsOf(card, variant)) })
      .map(([name, list]) => (list.length ? `, ${name}:${JSON.stringify(list)}` : ""))
      .join("");
  },

  /**
   * Reads only the data point's values, which an analytical service answers with their totals: one for each unit. Elsewhere
   * the first record has the figure.
   */
  getAggregateNumber(template: Template, entitySet: EntitySet, point: Field, variant?: SelectionVariant): string {
    const card = items.cardFor(template, entitySet);
    const path = point.Value?.Path ?? "";
    const unitPath = lookup.unitPathOf(card, path);
    // The set drops repeats, and without a unit the value's own path stands in for it, so the list
    // holds no undefined entry.
    const select = quote([...new Set([path, unitPath ?? path, ...operandPaths(point)])].join());
    // The variant is the one that the caller passes, while bindingText looks it up from the card.
    // The card's own filters apply in both.
    const conditions = filters.forBinding(filters.recordsOf(card, variant));
    const filtered = conditions.length ? `, filters: ${JSON.stringify(conditions)}` : "";
    const source = quote(items.pathFor(template, entitySet, variant));
    const hasTotals = unitPath && card.entityType["vek:semantics"] === "aggregate";
    // With totals no length is set, because there may be a record for each unit.
    if (!hasTotals) return `{path: ${source}, length: 1, parameters:{select:${select}}${filtered}}`;
    // The largest total comes first, unless the metadata says that the property cannot be sorted.
    const canSort = lookup.propertyAt(card, path)?.["vek:sortable"] !== "false";
    const sorted = canSort ? `, sorter: ${JSON.stringify([{ path, descending: true }])}` : "";
    return `{path: ${source}, parameters:{select:${select}, countMode: 'Inline'}${sorted}${filtered}}`;
  },

  pathFor: (template: Template, entitySet: EntitySet, variant?: SelectionVariant): string =>
    variant?.Parameters
      ? items.resolveParameterizedEntitySet(template.getSetting("dataModel"), entitySet, variant)
      : `/${entitySet.name}`,

  // Gives the entity set path with the variant's parameter values in it. Failures are logged, not
  // thrown: the path then names the entity set without parameters, so the caller still gets a
  // binding path.
  resolveParameterizedEntitySet(model: ODataModel, entitySet: EntitySet, variant: SelectionVariant): string {
    const { Model, QueryResultRequest, ParameterizationRequest } = odata4analytics;
    const result = new Model(new Model.ReferenceByModel(model)).findQueryResultByName(entitySet.name);
    if (!result) {
      log.error("findQueryResultByName", "Entity Set not found in the QueryResultRequest");
      return `/${entitySet.name}`;
    }
    const request = new QueryResultRequest(result);
    const parameterization = result.getParameterization();
    try {
      if (parameterization) {
        const given = new ParameterizationRequest(parameterization);
        request.setParameterizationRequest(given);
        for (const { RecordType, PropertyName, ...value } of variant.Parameters ?? []) {
          const isInterval = RecordType === `${lookup.UI}.IntervalParameter`;
          // A single value leaves "to" undefined; only an interval fills both ends.
          const [from, to] = isInterval ? [value.PropertyValueFrom, value.PropertyValueTo] : [value.PropertyValue];
          given.setParameterValue(PropertyName.PropertyPath ?? "", from?.String, to?.String);
        }
      }
      return request.getURIToQueryResultEntitySet();
    } catch (error) {
      log.error("getEntitySetPathWithParameters", `binding path with parameters failed - ${error}`);
      return `/${request.getQueryResult().getEntitySet().getQName()}`;
    }
  },

  // The card's own sorter goes before the annotated ones, which then only order records that are
  // equal by it. Descending is the default in both: a sortBy without sortOrder, or an annotation
  // without Descending, sorts the largest first.
  sortersOf({ sortBy, sortOrder }: CardProperties, variant?: PresentationVariant): SorterRecord[] {
    const own = sortBy ? [{ path: sortBy, descending: !sortOrder || sortOrder.toLowerCase() === "descending" }] : [];
    const annotated = (variant?.SortOrder ?? []).map(({ Property, Descending }) => ({
      path: Property.PropertyPath,
      descending: String(lookup.getPrimitiveValue(Descending)) !== "false",
    }));
    return [...own, ...annotated];
  },

  /** The properties that a record takes: its value with unit and text, its state, its address, and what it is a total of. */
  pathsOf(card: CardProperties, record: Field): string[] {
    // A reference to another annotation is replaced by its target, whose paths already carry the
    // navigation prefix. A target that is not found adds no paths.
    const field = lookup.is(record, "DataFieldForAnnotation") ? lookup.targetOf(card, record) : record;
    if (!field) return [];
    // An address given as a UrlRef is not read for paths here.
    const shown = [field.Value, field.Url?.UrlRef ? undefined : field.Url];
    return [...shown.flatMap((value) => bindingTexts.pathsIn(values.rawTextOf(card, value))), ...operandPaths(field)]
      .flatMap((path) => [
        path,
        lookup.unitPathOf(card, path),
        lookup.textPathOf(card, path),
        lookup.dimensionInWords(card, path),
      ])
      .filter((path): path is string => Boolean(lookup.propertyAt(card, path)));
  },

  // A path such as ToCustomer/Name gives ToCustomer if that is a navigation property; a property
  // of the type itself gives nothing.
  expandFor: (card: CardProperties, paths: string[]): string[] =>
    paths.flatMap((path) => lookup.follow(card, path).navigation || []),

  // Returns a copy, so the template's properties keep their own entity type.
  cardFor(template: Template, entitySet: EntitySet): CardProperties {
    const card = values.propertiesOf(template);
    return { ...card, entityType: card.metaModel.getODataEntityType(entitySet.entityType) };
  },
};

/** What a field's trend and state are worked out from. */
function operandPaths({ TrendCalculation, CriticalityCalculation, Criticality }: Field): string[] {
  // Constants and the improvement direction have no path and drop out in the next line.
  const operands = [...Object.values({ ...TrendCalculation, ...CriticalityCalculation }), Criticality];
  return operands.flatMap((operand) => operand?.Path ?? []);
}

export default items;
