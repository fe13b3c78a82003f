import BindingParser from "vek/ui/base/BindingParser";
import NumberFormat from "vek/ui/core/format/NumberFormat";
import type Context from "vek/ui/model/Context";
import JSONModel from "vek/ui/model/json/JSONModel";
import type { EntitySet } from "vek/ui/model/odata/metadata/schema";
import bindingTexts from "../annotations/bindingTexts";
import criticality from "../annotations/criticality";
import formatters from "../annotations/formatters";
import lookup from "../annotations/lookup";
import values from "../annotations/values";
import type { CardProperties, Expression, Field, Template, TemplateSettings } from "../annotations/vocabulary";
import addresses from "./addresses";

/** One value of a row, for the fragment "Value". All texts are those of bindings. */
export interface Cell {
  label: string;
  /** With its unit. */
  text: string;
  /** Only for numbers. */
  number?: string;
  unit?: string;
  state?: string;
}

const NUMERIC = /^Edm\.(Decimal|Double|Single|Float|S?Byte|Int\d\d)$/;

/**
 * The fragments stay plain markup: a function works out what a card shows, and its fragment lays that out. An error in
 * such a function ends the card's creation, where one in a formatter would leave a card that never shows anything.
 */
const templates = {
  /** The helper for `<template:with path="ovpTemplate>/" helper="…">`. */
  helper:
    (describe: (card: CardProperties, template: Template) => object) =>
    (context: Context): Context => {
      const template = templates.create(context.getObject());
      return new JSONModel(describe(values.propertiesOf(template), template)).createBindingContext("/") as Context;
    },

  /** Stands for templating's interface where there is none. */
  create: (settings: TemplateSettings): Template & { bDummyContext: true } => ({
    bDummyContext: true,
    getSetting: (name) => settings[name],
  }),

  entitySetOf(card: CardProperties): EntitySet {
    if (!card.entityType) throw new Error(`The card "${card.title}" needs a model and an entity set`);
    return card.metaModel.getODataEntitySet(card.entitySet as string);
  },

  /** An annotation without which the card has nothing to show. */
  demand<Annotation>(card: CardProperties, term: string | undefined): Annotation {
    const { entityType } = templates.entitySetOf(card);
    const annotation = card.entityType[term ?? ""];
    if (!annotation) throw new Error(`${entityType} has no annotation "${term}"`);
    return annotation;
  },

  /** What the records under the card's `annotationPath` show, each kind by importance. */
  cellsOf(card: CardProperties): { fields: Cell[]; points: Cell[] } {
    const collection = lookup.fieldsOf(templates.demand(card, card.annotationPath));
    const isShown = ({ text }: Cell) => text !== "";
    const fields = lookup.dataFieldsOf(card, collection).map((field) => templates.cellOf(card, field));
    const points = lookup
      .dataPointsOf(card, collection)
      .map((point) => templates.cellOf(card, point, values.shownFor(card, point)));
    if (![...fields, ...points].some(isShown)) throw new Error(`"${card.annotationPath}" names no value to show`);
    return { fields: fields.filter(isShown), points: points.filter(isShown) };
  },

  /** @param shown Gives the value, where that is not the field's own. */
  cellOf(card: CardProperties, field: Field, shown = field): Cell {
    const path = shown.Value?.Path ?? "";
    const { value } = values.textsOf(card, shown);
    const unit = templates.unitOf(card, shown);
    const text = withUnit(value, unit);
    // Its sign belongs to the number.
    const isPercentage = unit === "%";
    const ownLabel = lookup.labelOf(lookup.propertyAt(card, field.Value?.Path));
    return {
      label: templates.labelOf(field.Label) ?? BindingParser.escape(ownLabel ?? path),
      text,
      number: NUMERIC.test(lookup.propertyAt(card, path)?.type ?? "") ? (isPercentage ? text : value) : undefined,
      unit: isPercentage ? undefined : unit,
      state: criticality.stateOf(field),
    };
  },

  unitOf(card: CardProperties, field: Field): string | undefined {
    const { currency, unit } = values.textsOf(card, field);
    const path = lookup.unitPathOf(card, field.Value?.Path ?? "");
    return currency ?? unit ?? (path && `{${path}}`);
  },

  /** The binding text of an address that may stand in a link: one that would run a script comes out empty. */
  addressOf(card: CardProperties, url: Expression | undefined): string | undefined {
    const text = url && !url.UrlRef ? values.rawTextOf(card, url) : undefined;
    if (!text) return undefined;
    const format = (...parts: unknown[]) => {
      const address = String(bindingTexts.valueFor(text, parts) ?? "");
      return addresses.isSafe(address) ? address : "";
    };
    const paths = bindingTexts.pathsIn(text);
    if (!paths.length) return BindingParser.escape(format());
    return bindingTexts.formatted(paths, formatters.addFormatFunction(format, "formatAddress"));
  },

  labelOf: (label: Expression | undefined): string | undefined => label?.String && BindingParser.escape(label.String),
};

/** Whether a percentage has a space before its sign is a matter of the language. */
function withUnit(value: string, unit?: string): string {
  const gap = unit === "%" && !/\s/.test(NumberFormat.getPercentInstance().format(1)) ? "" : " ";
  return unit ? value + gap + unit : value;
}

export default templates;
