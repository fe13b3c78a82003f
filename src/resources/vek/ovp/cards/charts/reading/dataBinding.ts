/*
 * Turns a card's annotations into the text of a binding with path, filters, sorters, selected
 * properties and length. `formatItems` checks the length first, then collects the pieces from the
 * functions below it, with the service's metadata giving the types, texts and units of properties.
 * Problems are logged rather than thrown, and the answer is then `NOTHING` or a binding with less
 * in it.
 */
import type { EntitySet } from "vek/ui/model/odata/metadata/schema";
import log from "vek.util.log";
import bindingTexts from "../../annotations/bindingTexts";
import filters from "../../annotations/filters";
import items from "../../annotations/items";
import type {
  CardProperties,
  Expression,
  FilterRecord,
  PresentationVariant,
  SelectionVariant,
  Template,
} from "../../annotations/vocabulary";
import messages from "../errorMessages";
import type { Attribute, PropertyMap, Source } from "../types";
import attributes from "./attributes";
import metadata from "./metadata";

const { quote } = bindingTexts;
const { TEXT_KEY, TYPE_KEY } = metadata.constants;

/** Writes the binding by which a chart reads its records. */
const dataBinding = {
  /** The answer for a chart that can read nothing. */
  NOTHING: "{}",

  formatItems(
    template: Template,
    entitySet: EntitySet,
    selection?: SelectionVariant,
    presentation?: PresentationVariant & { MaxItems?: Expression },
    dimensions: Attribute[] = [],
    measures: Attribute[] = [],
  ): string {
    // `Int32` wins over `Int`. Without either, the binding has no length and the records are not
    // limited.
    const length = presentation?.MaxItems?.Int32 ?? presentation?.MaxItems?.Int;
    // A length of "0" or "2.5" stops here, before any other piece is worked out. `describeChart`
    // compares with this same constant and then leaves the data out.
    if (length != null && !isLength(String(length))) return dataBinding.NOTHING;
    const opening = `{path: ${quote(items.pathFor(template, entitySet, selection))}`;
    const card: CardProperties | undefined = template.getSetting("ovpCardProperties")?.getProperty("/");
    const model = template.getSetting("dataModel");
    if (!card) log.error(messages.ANALYTICAL_CONFIG_ERROR);
    // Without the card's entity set or the model there is no metadata to go by, so the binding has
    // its path alone.
    if (!card?.entitySet || !model) return `${opening}}`;

    const { entityType } = card;
    const properties = metadata.getMetadata(model, card.entitySet) ?? {};
    // The selection's ranges come first, with typed values; the card's own filters follow as they
    // are.
    const conditions = filters.forBinding([...rangesOf(selection, properties), ...(card.filters ?? [])]);
    const sorters = sortersOf(presentation);
    const sortTexts = sorters.map(({ path, descending }) => `{path: ${quote(path)},descending: ${descending}}`);
    const sortPaths = sorters.map(({ path }) => path);
    // The sort paths are selected too, so the service also returns a property that is used for
    // sorting but not shown.
    const select = selectionOf({ entityType, properties, dimensions, measures }, sortPaths);
    // A count of its own would not know the selection, by which an analytical service groups.
    const counting = entityType["vek:semantics"] === "aggregate" ? ", countMode: 'Inline'" : "";
    // An absent piece is 0, undefined or an empty text, and the filter below drops it. With no
    // conditions, for example, the text has no `filters` at all.
    const pieces = [
      opening,
      conditions.length && `filters: ${JSON.stringify(conditions)}`,
      sorters.length && `sorter: [${sortTexts.join()}]`,
      `parameters: {select:${quote(select.join())}${counting}}`,
      length && `length: ${length}`,
    ];
    return `${pieces.filter(Boolean).join(", ")}}`;
  },

  /** An annotation's constant, as a filter on the property needs it. Decimals and dates stay texts. */
  formatByType(properties: PropertyMap | undefined, path: string, value: unknown): unknown {
    // A property that the metadata does not know has no type, and its value passes through
    // unchanged.
    const type = properties?.[path]?.[TYPE_KEY] ?? "";
    // Must come before the conversions: `Number("")` would give 0 and `String(null)` the text
    // "null".
    if (value == null || value === "") return value;
    if (type === "Edm.Boolean") return String(value).toLowerCase() === "true";
    // "10" becomes 10 for an `Edm.Int32`.
    if (/^Edm\.(S?Byte|Int16|Int32|Single|Double|Float)$/.test(type)) return Number(value);
    // An Int64 or a decimal can have more digits than a JavaScript number holds exactly, hence the
    // text.
    return /^Edm\.(String|Decimal|Int64)$/.test(type) ? String(value) : value;
  },
};

function isLength(text: string): boolean {
  // Only digits pass, so "-1" and "2.5" are refused here and "0" in the next step.
  if (!/^\d+$/.test(text)) log.error("OVP-AC: Analytic card Error: maxItems is Invalid. Please enter an Integer.");
  else if (Number(text) === 0) log.error(`OVP-AC: Analytic card Error: maxItems is configured as ${text}`);
  else return true;
  return false;
}

/** The ranges that the card's key figure has too, with values of their properties' types. */
function rangesOf(selection: SelectionVariant | undefined, properties: PropertyMap): FilterRecord[] {
  // A sign is passed on only for excluding ranges; including ones go without.
  return filters.recordsOf({}, selection).map(({ path = "", operator, value1, value2, sign }) => ({
    path,
    operator,
    value1: dataBinding.formatByType(properties, path, value1),
    value2: dataBinding.formatByType(properties, path, value2),
    ...(sign === "E" && { sign }),
  }));
}

function sortersOf(presentation: PresentationVariant | undefined): { path: string; descending: boolean }[] {
  const order = presentation?.SortOrder;
  // An empty order is reported, a missing one is not; neither sorts.
  if (order && !order.length) log.warning(messages.CARD_WARNING + messages.SORTORDER_WARNING);
  return (order ?? []).flatMap(({ Property, Descending }) => {
    // Sorting is descending unless the annotation says otherwise. A `Descending` with neither kind
    // of boolean is logged and counts as true, as does a missing one; "false" as a text gives
    // ascending.
    const flag = Descending?.Bool ?? Descending?.Boolean;
    if (Descending && flag == null) log.warning(messages.CARD_WARNING + messages.BOOLEAN_ERROR);
    const path = Property?.PropertyPath;
    // An entry without a path cannot sort and is left out.
    return path ? { path, descending: String(flag ?? true).toLowerCase() === "true" } : [];
  });
}

function selectionOf({ entityType, properties, dimensions, measures }: Source, sortPaths: string[]): string[] {
  const withText = (attribute: Attribute) => {
    const path = attributes.pathOf(attribute) ?? "";
    const text = properties[path]?.[TEXT_KEY];
    // A property that is its own text is selected once. If it has no text, the undefined second
    // part stays until the last filter.
    return text === path ? [path] : [path, text];
  };
  const shown = [
    ...dimensions.flatMap(withText),
    ...measures.flatMap((measure) => [attributes.forecastPathOf(measure, entityType), ...withText(measure)]),
    ...sortPaths,
  ];
  // Without their units, a service would add up amounts in different currencies.
  const units = new Set(measures.map((measure) => metadata.unitPathOf(attributes.pathOf(measure) ?? "", properties)));
  // Two measures with the same currency property add it once, and a unit that is already shown is
  // not added. The last filter removes missing texts, forecasts and units.
  return [...shown, ...[...units].filter((unit) => !shown.includes(unit))].filter(Boolean);
}

export default dataBinding;
