/*
 * Checks a chart card's annotations and writes each finding to the log.
 * `validateCardConfiguration` runs `checkExists` over the terms of a whole card, while the two
 * attribute checks look at the lists of one chart. The answers are plain booleans; what follows
 * from them is left to the caller.
 */
import type { EntityType } from "vek/ui/model/odata/metadata/schema";
import log from "vek.util.log";
import type { CardProperties } from "../../annotations/vocabulary";
import cardKinds from "../../cardKinds";
import type Card from "../../generic/Card.controller";
import messages from "../errorMessages";
import type { Attribute } from "../types";

const CHART = "Chart Annotation";
/**
 * For each term: the key in the card's settings, its name in the log, and whether a card must have
 * it.
 */
const TERMS = [
  ["selectionAnnotationPath", "Selection Variant", false],
  ["chartAnnotationPath", CHART, true],
  ["presentationAnnotationPath", "Presentation Variant", false],
  ["identificationAnnotationPath", "Identification Annotation", true],
  ["dataPointAnnotationPath", "Data Point", false],
] as const;

/** Tells in the log what a chart card's annotations lack. */
const checks = {
  validateCardConfiguration(controller?: Card): boolean {
    if (!controller) return false;
    const view = controller.getView();
    const prefix = view ? `[${view.getId()}] ` : "";
    const card: CardProperties | undefined = controller.getCardPropertiesModel()?.getProperty("/");
    const opening = `${prefix}${messages.CARD_ERROR}in `;
    if (!card) return fail(opening + messages.CARD_CONFIG + messages.NO_CARD_MODEL);
    if (!Object.keys(card.entityType ?? {}).length) return fail(opening + messages.CARD_ANNO);
    // `map` runs to the end before `every` looks at the results, so one pass logs the problems of
    // all terms and not just the first.
    return TERMS.map(([key, name, isMandatory]) =>
      checks.checkExists(card[key], card.entityType, name, isMandatory, prefix, card.contentFragment),
    ).every(Boolean);
  },

  checkExists(
    term: string | undefined,
    entityType: EntityType,
    name: string,
    isMandatory = false,
    prefix = "",
    contentFragment?: string,
  ): boolean {
    const opening = prefix + messages.CARD_ERROR;
    // An optional term that is not configured is only worth a warning, and the check passes.
    if (!term) {
      if (isMandatory) return fail(opening + name + messages.IS_MANDATORY);
      log.warning(prefix + messages.CARD_WARNING + name + messages.IS_MISSING);
      return true;
    }
    // A term that is configured but leads to no annotation object fails even when it is optional;
    // only the log level differs.
    const annotation = entityType[term];
    if (!annotation || typeof annotation !== "object") {
      log[isMandatory ? "error" : "warning"](`${opening}in ${name}. (${term} ${messages.NOT_WELL_FORMED}`);
      return false;
    }
    // A chart type is demanded only of the chart annotation, and only where the kind of card
    // behind the content fragment needs one.
    const lacksType =
      name === CHART && cardKinds.ofContent({ contentFragment }).needsChartType && !annotation.ChartType?.EnumMember;
    return !lacksType || fail(opening + messages.MISSING_CHARTTYPE + messages.CHART_ANNO);
  },

  // Only the first attribute is examined: a list passes if that one has a path, whatever the
  // others lack.
  dimensionAttrCheck: (list: Attribute[] | undefined): boolean =>
    (Array.isArray(list) && Boolean(list[0]?.Dimension?.PropertyPath)) || failInChart(messages.DIMENSIONS_MANDATORY),

  measureAttrCheck: (list: Attribute[] | undefined): boolean =>
    (Array.isArray(list) && Boolean(list[0]?.Measure?.PropertyPath)) || failInChart(messages.MEASURES_MANDATORY),
};

const failInChart = (text: string) => fail(`${messages.CHART_ANNO_ERROR}in ${messages.CHART_ANNO} ${text}`);

/**
 * Returns `false` as its literal type, so a check can log and answer in one expression.
 */
function fail(text: string): false {
  log.error(text);
  return false;
}

export default checks;
