import type { EntityType } from "vek/ui/model/odata/metadata/schema";
import type FeedItem from "vek/viz/pelto/controls/common/feeds/FeedItem";
import type VizFrame from "vek/viz/pelto/controls/VizFrame";
import type FlattenedDataset from "vek/viz/pelto/data/FlattenedDataset";
import type { StyleRule } from "vek/viz/vizProperties";
import log from "vek.util.log";
import getText from "../../../getText";
import messages from "../errorMessages";
import attributes from "../reading/attributes";
import metadata from "../reading/metadata";
import type { Attribute, Source } from "../types";
import definitions from "./definitions";

const COLOR = "vekUiChartPaletteSequentialHue1Light1";
const VALUE_FEEDS = ["valueAxis", "actualValues"];

/** The feeds that must hold exactly one name, by viz type. */
const SINGLE_FEEDS: Record<string, string[] | undefined> = {
  line: ["valueAxis", "categoryAxis"],
  column: ["valueAxis", "categoryAxis"],
  vertical_bullet: ["actualValues", "categoryAxis"],
};

/** Draws a measure's forecast beside it, dotted or striped. */
const forecast = {
  /** @returns The rules that tell the two apart; nothing for a chart that gets no forecast. */
  addTo(frame: VizFrame, { entityType, properties, measures }: Source): StyleRule[] | undefined {
    const feeds = frame.getFeeds();
    if (!forecast.getMeasureDimCheck(feeds, frame.getVizType())) return undefined;
    const feed = feeds.find((item) => item.getType() === "Measure" && VALUE_FEEDS.includes(item.getUid()));
    const actual = feed?.getValues()[0];
    const measure = measures.find((one) => attributes.pathOf(one) === actual);
    const path = measure && attributes.forecastPathOf(forecast.checkForecastMeasure(measure, entityType), entityType);
    if (!feed || !path) return undefined;

    if (!feed.getValues().includes(path)) {
      // Only the unit of the actual values is read.
      const unit = metadata.unitPathOf(String(actual), properties) ?? "";
      (frame.getDataset() as FlattenedDataset).addMeasure(definitions.measure(path, properties, unit));
      feed.setValues([...feed.getValues(), path]);
    }
    const rule = (of: string, textKey: string, look: StyleRule["properties"]): StyleRule => ({
      dataContext: { MeasureNamesDimension: of },
      properties: { color: COLOR, lineColor: COLOR, ...look },
      displayName: getText(textKey, [metadata.getVekLabel(of, properties)]),
    });
    return [
      rule(String(actual), "ACTUAL", { lineType: "line" }),
      rule(path, "FORECAST", { lineType: "dotted", pattern: "diagonalLightStripe" }),
    ];
  },

  getMeasureDimCheck(feeds: FeedItem[], vizType: string): boolean {
    const fits = feeds.every(
      (feed) => !SINGLE_FEEDS[vizType]?.includes(feed.getUid()) || feed.getValues().length === 1,
    );
    if (!fits) log.warning(messages.CARD_WARNING + messages.INVALID_DIMMEAS);
    return fits;
  },

  checkForecastMeasure(measure: Attribute, entityType: EntityType): Attribute | undefined {
    if (attributes.forecastPathOf(measure, entityType)) return measure;
    log.warning(messages.CARD_WARNING + messages.INVALID_FORECAST);
    return undefined;
  },
};

export default forecast;
