// Chart cards over the sample service "sales", for the gallery and the tests.
import type { CardSettings } from "vek/ovp/app/configuration";

const UI = "com.vek.vocabularies.UI.v1";

/** @param qualifiers Of the chart, its presentation variant and its key figure. */
function card(type: string, title: string, subTitle: string, ...qualifiers: string[]) {
  // Taken by position, so a key figure can't be given without a presentation variant before it.
  // The ones left out are undefined.
  const [chart, presentation, keyFigure] = qualifiers;
  // Spreading undefined adds nothing, so a setting without its qualifier is absent instead of
  // ending in "#undefined". The chart has no such guard and must be given. "quality" passes only
  // "Quality" and gets neither of the other two paths.
  const settings: CardSettings = {
    ...{ title, subTitle, entitySet: "Figures", chartAnnotationPath: `${UI}.Chart#${chart}` },
    ...(presentation && { presentationAnnotationPath: `${UI}.PresentationVariant#${presentation}` }),
    ...(keyFigure && { dataPointAnnotationPath: `${UI}.DataPoint#${keyFigure}` }),
  };
  return { template: `vek.ovp.cards.charts.${type}`, settings };
}

/**
 * Qualifiers may repeat: "ByMonth" names both a chart and a presentation variant, and "Largest"
 * orders the analytical card and the donut alike.
 */
export default {
  byMonth: card("analytical", "Revenue", "Last 12 months", "ByMonth", "ByMonth", "Revenue"),
  forecast: card("analytical", "Revenue and forecast", "Last 12 months", "Forecast", "ByMonth"),
  share: card("analytical", "Revenue by category", "Last 12 months", "ByCategory", "Largest"),
  complaints: card("analytical", "Complaints", "Five largest markets", "Complaints", "TopFive"),
  quality: card("analytical", "Orders and complaints", "By country", "Quality"),
  byRegion: card("analytical", "Categories", "Revenue by region", "ByRegion"),
  targets: card("analytical", "Targets", "Revenue by category", "Targets"),
  earnings: card("analytical", "Revenue and margin", "Last 12 months", "Earnings", "ByMonth"),
  countries: card("analytical", "Largest markets", "Revenue", "Countries", "TopFive"),
  line: card("line", "Regions", "Revenue by month", "Regions", "ByMonth", "Revenue"),
  donut: card("donut", "Revenue by category", "Last 12 months", "ByCategory", "Largest"),
  bubble: card("bubble", "Margin and orders", "By category", "Margin"),
};
