const round = (value: number, decimals: number) => Math.round(value * 10 ** decimals) / 10 ** decimals;

/** How far the legend's popover is moved so that it ends about where the toolbar does, on a left-to-right page. */
export default function legendOffset(legendWidth: number, pageZoom: number, pixelRatio: number): number {
  const zoom = round(pageZoom, 2);
  if (zoom === 1 || !(zoom > 0 && Number.isFinite(zoom))) return 65 - legendWidth;
  const base = zoom < 1 || Number.isInteger(zoom) ? 65 + 65 * (zoom - 1) * 0.1 : 85;
  return Math.round((base - legendWidth) * scaleOf(zoom, round(round(pixelRatio, 2), 1)));
}

function scaleOf(zoom: number, ratio: number): number {
  if (zoom < 1) return ratio + Math.floor((1 - zoom) * 10) / 10;
  return zoom <= 1.1 ? round(zoom, 1) * ratio : ratio - Math.floor((zoom - 1.1) * 10) / 10;
}
