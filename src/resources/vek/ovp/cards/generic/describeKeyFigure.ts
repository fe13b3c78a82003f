/*
 * Gathers what the header's key figure shows, starting from the data point that the card names.
 * One selection variant feeds both the binding in `items` and the filter text in `scope`, so the
 * two have to stay in step. Without a data point, or one whose value has a path, the result is an
 * empty object.
 */
import BindingParser from "vek/ui/base/BindingParser";
import AnnotationHelper from "../AnnotationHelper";
import bindingTexts from "../annotations/bindingTexts";
import criticality from "../annotations/criticality";
import filters from "../annotations/filters";
import formatters from "../annotations/formatters";
import values from "../annotations/values";
import type { Field } from "../annotations/vocabulary";
import templates from "./templates";

/** The key figure of a card's header; nothing for a card without a data point. */
export default templates.helper((card, template) => {
  const point: Field | undefined = card.entityType?.[card.dataPointAnnotationPath ?? ""];
  const path = point?.Value?.Path;
  if (!point || !path) return {};

  const variant = filters.variantOf(card);
  const digits = values.digitsOf(point);
  // Value and target both go through the same digits, so that they can be compared at a glance.
  const format = (name: string) => bindingTexts.formatted([name], formatters.forKeyFigure(digits));
  const reference = point.TrendCalculation?.ReferenceValue;
  // Serves as `this` for `listGroupBy`: its `getModel` returns the card's properties, whatever
  // model is asked for.
  const holder = { getModel: () => template.getSetting("ovpCardProperties") };
  // Either part may be empty and is then dropped before joining, so that no separator is left
  // over: "By Region" and "" give "By Region".
  const scope = [
    AnnotationHelper.listGroupBy.call(holder, card.entityType[card.presentationAnnotationPath ?? ""]),
    AnnotationHelper.formTheFilterByString(template, variant),
  ];
  return {
    items: AnnotationHelper.getAggregateNumber(template, templates.entitySetOf(card), point, variant),
    title: templates.labelOf(point.Title),
    value: format(path),
    unit: templates.unitOf(card, { Value: point.Value }),
    color: criticality.stateOf(point, criticality.criticalityConstants.ColorValues),
    trend: AnnotationHelper.formThePathForTrendIcon(template, point) || undefined,
    target: reference?.Path
      ? format(reference.Path)
      : formatters.formatKeyFigure(AnnotationHelper.formPathForTargetValue(point), digits),
    deviation: AnnotationHelper.formPathForPercentageChange(point),
    scope: BindingParser.escape(scope.filter(Boolean).join(" · ")),
  };
});
