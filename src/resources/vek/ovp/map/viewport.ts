import d3 from "vek/ui/thirdparty/d3-geo";

export interface Place {
  longitude: number;
  latitude: number;
}

/** What a map is to show. */
export interface Focus {
  places: Place[];
  /** With a level the view has a fixed width; without one it is as close as the places allow. */
  level?: number;
}

const PROJECTIONS = { Mercator: d3.geoMercator, EqualEarth: d3.geoEqualEarth };
export type ProjectionName = keyof typeof PROJECTIONS;

const EARTH_RADIUS_KM = 6371;
const WIDE_VIEW_KM = 10_000;
const CLOSEST_LEVEL = 5;
const HOME: Place = { longitude: 10, latitude: 35 };
/** Around the outermost spots, in pixels. */
const MARGIN = 32;

/** Level 5 shows 500 km, and each level less twice as much. */
const kilometresAt = (level: number) => 500 * 2 ** (CLOSEST_LEVEL - level);

/** The projection that brings a focus into an area of the given size. */
export default function viewport({ places, level }: Focus, width: number, height: number, name?: ProjectionName) {
  const coordinates = (places.length ? places : [HOME]).map(({ longitude, latitude }) => [longitude, latitude]);
  const points = { type: "MultiPoint" as const, coordinates };
  // The shorter way round: places on both sides of the date line lie close together.
  const [[west, south], [east, north]] = d3.geoBounds(points);
  const middle = west + ((east - west + 360) % 360) / 2;
  const projection = (PROJECTIONS[name ?? "Mercator"] ?? d3.geoMercator)()
    .rotate([-middle, 0])
    .scale(1)
    .translate([0, 0]);

  const project = (point: number[]) => projection([point[0], Math.min(Math.max(point[1], -85), 85)]) ?? [0, 0];
  const [xs, ys] = [0, 1].map((axis) => coordinates.map((point) => project(point)[axis]));
  const [left, right, top, bottom] = [Math.min(...xs), Math.max(...xs), Math.min(...ys), Math.max(...ys)];
  const stretch = Math.max(Math.cos((((south + north) / 2) * Math.PI) / 180), 0.1);
  const scaleFor = (kilometres: number) => (width * EARTH_RADIUS_KM * stretch) / kilometres;
  const room = (size: number) => Math.max(size - 2 * MARGIN, size / 2);
  const fitting = Math.min(
    room(width) / (right - left),
    room(height) / (bottom - top),
    scaleFor(kilometresAt(CLOSEST_LEVEL)),
  );
  const scale = !places.length ? scaleFor(WIDE_VIEW_KM) : level === undefined ? fitting : scaleFor(kilometresAt(level));
  return projection
    .scale(scale)
    .translate([(width - scale * (left + right)) / 2, (height - scale * (top + bottom)) / 2])
    .clipExtent([
      [-2, -2],
      [width + 2, height + 2],
    ]);
}
