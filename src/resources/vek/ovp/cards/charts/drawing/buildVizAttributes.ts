import type ODataModel from "vek/ui/model/odata/v2/ODataModel";
import type VizFrame from "vek/viz/pelto/controls/VizFrame";
import log from "vek.util.log";
import type { CardProperties } from "../../annotations/vocabulary";
import messages from "../errorMessages";
import chartConfig from "../reading/chartConfig";
import checks from "../reading/checks";
import metadata from "../reading/metadata";
import type { Bounds, Chart, Kind } from "../types";
import ChartBuild from "./ChartBuild";

/** Fills an analytical card's frame from its chart annotation. What does not fit goes to the log. */
export default function buildVizAttributes(frame: VizFrame): void {
  const vizType = frame.getVizType();
  const entry = chartConfig.entryFor(vizType);
  const card: CardProperties | undefined = frame.getModel("ovpCardProperties")?.getProperty("/");
  const model = frame.getModel() as ODataModel | undefined;
  const opening = `${messages.CARD_ERROR}in ${messages.CARD_CONFIG}`;
  if (!entry) return void log.error(`${opening}${messages.CARD_CONFIG_ERROR}${vizType} ${messages.CARD_CONFIG_JSON}`);
  if (!card) return void log.error(opening + messages.NO_CARD_MODEL);
  const { entitySet, entityType } = card;
  if (!model || !entitySet) return;
  const chart: Chart | undefined = entityType?.[card.chartAnnotationPath ?? ""];
  if (!chart) return void log.error(`${messages.CARD_ANNO_ERROR}in ${messages.CARD_ANNO}`);
  const { DimensionAttributes: dimensions = [], MeasureAttributes: measures = [] } = chart;
  if (!checks.dimensionAttrCheck(dimensions) || !checks.measureAttrCheck(measures)) return;

  const section = metadata.hasTimeSemantics(dimensions, entry, model, entitySet) ? entry.time : entry.default;
  if (!section) return;
  const faults = [
    ...countFaults(dimensions.length, section.dimensions, "dimension"),
    ...countFaults(measures.length, section.measures, "measure"),
  ];
  for (const fault of faults) log.error(`${messages.CARD_ERROR}in ${vizType}${fault}`);
  if (faults.length) return;
  const source = { entityType, properties: metadata.getMetadata(model, entitySet) ?? {}, dimensions, measures };
  new ChartBuild(frame, source, section).run(card.navigation);
}

function countFaults(count: number, { min = 0, max = Infinity }: Bounds, kind: Kind): string[] {
  if (count < min) return [` ${messages.CARD_LEAST}${min} ${kind}(s)`];
  return count > max ? [`${messages.CARD_MOST}${max} ${kind}(s)`] : [];
}
