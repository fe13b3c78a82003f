import markup from "../markup";
import type SlashPattern from "./SlashPattern";

type Hatch = Pick<
  SlashPattern,
  | "getId"
  | "getTileWidth"
  | "getTileHeight"
  | "getBackgroundColor"
  | "getBackgroundFillOpacity"
  | "getPath"
  | "getStroke"
  | "getStrokeWidth"
>;

/** @param backgroundMeasures The attributes of the background after its width, as markup. */
export default function hatchMarkup(hatch: Hatch, backgroundMeasures: string): string {
  const width = hatch.getTileWidth();
  const stroke = hatch.getStroke() || "var(--vekBorderStrong)";
  return [
    markup`<pattern class='pattern' id='${hatch.getId()}' patternUnits='userSpaceOnUse' x='0' y='0'`,
    markup` width='${width}' height='${hatch.getTileHeight()}'><rect x='0' width='${width}' `,
    backgroundMeasures,
    markup` fill='${hatch.getBackgroundColor()}' fill-opacity='${hatch.getBackgroundFillOpacity()}'></rect>`,
    markup`<path d='${hatch.getPath()}' stroke='${stroke}' stroke-width='${hatch.getStrokeWidth()}'></path></pattern>`,
  ].join("");
}
