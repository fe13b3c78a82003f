/*
 * Builds the values from which the chart fragments are templated. `helper` looks up the card's
 * annotations in its entity type, has the dimensions and measures checked, and only then writes
 * the data binding and asks the chart type for its own values. `withDataset` wraps `helper` and
 * adds what a dataset needs: one definition for each attribute with a path, and the chart type's
 * texts in escaped form.
 */
import BindingParser from "vek/ui/base/BindingParser";
import lookup from "../../annotations/lookup";
import type { CardProperties, Template } from "../../annotations/vocabulary";
import templates from "../../generic/templates";
import attributes from "../reading/attributes";
import dataBinding from "../reading/dataBinding";
import type { Attribute, Chart } from "../types";
import Utils from "../Utils";
import VizAnnotationManager from "../VizAnnotationManager";

export interface Described {
  card: CardProperties;
  template: Template;
  chart: Chart;
  dimensions: Attribute[];
  measures: Attribute[];
}

/** The templating helpers of the chart fragments. `canDraw` is false for an annotation that makes no chart. */
const describeChart = {
  /** With the binding of the chart's data. */
  helper: (describe: (described: Described) => object) =>
    templates.helper((card, template) => {
      const entitySet = templates.entitySetOf(card);
      const annotation = (term: string | undefined) => card.entityType[term ?? ""];
      // A missing annotation becomes an empty chart, so both lists fall back to `[]` and go
      // through the same checks as an incomplete one.
      const chart: Chart = annotation(card.chartAnnotationPath) ?? {};
      const { DimensionAttributes: dimensions = [], MeasureAttributes: measures = [] } = chart;
      const { dimensionAttrCheck, measureAttrCheck, formatItems } = VizAnnotationManager;
      // The measures are looked at only once the dimensions have passed.
      if (!dimensionAttrCheck(dimensions) || !measureAttrCheck(measures)) return { canDraw: false };
      const [selection, presentation] = [card.selectionAnnotationPath, card.presentationAnnotationPath].map(annotation);
      const data = formatItems(template, entitySet, selection, presentation, dimensions, measures);
      // What `describe` gives is spread last, so a key of the same name there replaces `canDraw`
      // or `data`.
      return {
        canDraw: true,
        data: data === dataBinding.NOTHING ? undefined : data,
        ...describe({ card, template, chart, dimensions, measures }),
      };
    }),

  /** Also with the dataset's definitions. @param describe Gives plain texts. */
  withDataset: (describe: (described: Described) => Record<string, string> = () => ({})) =>
    describeChart.helper((described) => {
      const { card, template, dimensions, measures } = described;
      // Stands in for the `this` of the `Utils` functions called below. It answers with the card's
      // properties model, whichever model name is asked for.
      const holder = { getModel: () => template.getSetting("ovpCardProperties") };
      // Attributes without a path give `[]` and so drop out of the definitions.
      const define = (list: Attribute[]) =>
        list
          .flatMap((attribute) => attributes.pathOf(attribute) ?? [])
          .map((path) => ({
            identity: path,
            name: BindingParser.escape(Utils.getVekLabel.call(holder, path)),
            value: Utils.wrapInBraces(path),
            displayValue: Utils.formDimensionPath.call(holder, path),
            unit: lookup.unitPathOf(card, path),
          }));
      // Escaped, because the fragment would otherwise take a curly brace in a text for a binding.
      const texts = Object.entries(describe(described)).map(([key, text]) => [key, BindingParser.escape(text)]);
      return { ...Object.fromEntries(texts), dimensions: define(dimensions), measures: define(measures) };
    }),
};

export default describeChart;
