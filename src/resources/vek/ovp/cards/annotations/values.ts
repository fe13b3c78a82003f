import BindingParser from "vek/ui/base/BindingParser";
import ODataHelper from "vek/ui/model/odata/AnnotationHelper";
import type { EntityType, Property } from "vek/ui/model/odata/metadata/schema";
import type ODataMetaModel from "vek/ui/model/odata/ODataMetaModel";
import bindingTexts from "./bindingTexts";
import formatters from "./formatters";
import lookup, { type TypeInModel } from "./lookup";
import type { CardProperties, Expression, Field, Template } from "./vocabulary";

/** The binding texts that together show one value. */
export interface ValueTexts {
  value: string;
  unit?: string;
  currency?: string;
}

const MOST_DIGITS = 2;

/** Turns data fields and data points into the binding texts of their values. */
const values = {
  propertiesOf: (template: Template): CardProperties => template.getSetting("ovpCardProperties").getProperty("/"),

  formatDataFieldValue(
    template: Template,
    field: Field,
    entityType?: EntityType,
    metaModel?: ODataMetaModel,
    withoutCurrency?: boolean,
    onlyCurrency?: boolean,
    asSimplePath?: boolean,
  ): string {
    const card = cardOf(template, entityType, metaModel);
    const { value, unit, currency } = values.textsOf(card, field, asSimplePath ? "simplePath" : "format");
    const shown = [!onlyCurrency && value, !onlyCurrency && unit, !withoutCurrency && currency];
    return shown.filter(Boolean).join(" ");
  },

  formatDataPointValue(template: Template, point?: Field, entityType?: EntityType, metaModel?: ODataMetaModel): string {
    if (!point?.Value) return "";
    const shown = values.shownFor(cardOf(template, entityType, metaModel), point);
    return values.formatDataFieldValue(template, shown, entityType, metaModel);
  },

  /** A data point is shown in words where its property has some. */
  shownFor(card: CardProperties, point: Field): Field {
    const path = point.Value?.Path ?? "";
    const keepsNumber = card.ignoreVekText && lookup.propertyAt(card, path)?.["vek:aggregation-role"] === "measure";
    const Path = keepsNumber ? undefined : lookup.textPathOf(card, path);
    return Path ? { Value: { Path } } : point;
  },

  textsOf(card: CardProperties, field: Field, style: keyof typeof ODataHelper = "format"): ValueTexts {
    const { Value } = field;
    const plain = () => (Value && ODataHelper[style](lookup.placeOf(card), Value)) ?? "";
    const path = Value?.Path;
    if (path === undefined) return { value: plain() };
    const property = lookup.propertyAt(card, path);
    if (!property) return { value: "" };

    const textOf = (measure?: Expression) =>
      measure?.Path
        ? `{${lookup.beside(path, measure.Path)}}`
        : measure?.String && BindingParser.escape(measure.String);
    return {
      value: dateBinding(card, path, property) ?? numberBinding(card, path, property, field) ?? plain(),
      unit: textOf(property["Org.OData.Measures.V1.Unit"]),
      currency: textOf(property["Org.OData.Measures.V1.ISOCurrency"]),
    };
  },

  /** The binding text of an address or another expression whose values must not be formatted. */
  rawTextOf: (type: TypeInModel, value?: Expression): string | undefined =>
    value && ODataHelper.simplePath(lookup.placeOf(type), value),

  digitsOf: ({ ValueFormat }: Field): number | undefined =>
    formatters.toNumber(ValueFormat?.NumberOfFractionalDigits?.Int),
};

function cardOf(template: Template, entityType?: EntityType, metaModel?: ODataMetaModel): CardProperties {
  const card = values.propertiesOf(template);
  return { ...card, entityType: entityType ?? card.entityType, metaModel: metaModel ?? card.metaModel };
}

function dateBinding(card: CardProperties, path: string, property: Property): string | undefined {
  if (property.type !== "Edm.DateTime" && property.type !== "Edm.DateTimeOffset") return undefined;
  const formatter =
    property["vek:display-format"] === "Date"
      ? formatters.forDay(card.showDateInRelativeFormat)
      : formatters.forMoment(card.showDateInRelativeFormat);
  return bindingTexts.formatted([path], formatter);
}

function numberBinding(type: TypeInModel, path: string, property: Property, field: Field): string | undefined {
  if (!field.ValueFormat?.NumberOfFractionalDigits && !property.scale) return undefined;
  const digits = Math.min(values.digitsOf(field) ?? 0, MOST_DIGITS);
  const unitPath = lookup.unitPathOf(type, path);
  const isAmount =
    property["Org.OData.Measures.V1.ISOCurrency"]?.Path ||
    lookup.propertyAt(type, unitPath)?.["vek:semantics"] === "currency-code";
  return bindingTexts.formatted(
    isAmount && unitPath ? [path, unitPath] : [path],
    formatters.forNumber(digits, formatters.toNumber(property.scale)),
  );
}

export default values;
