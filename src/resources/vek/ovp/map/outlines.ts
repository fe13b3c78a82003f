import topojson from "vek/ui/thirdparty/topojson-client";
import type atlas from "vek/ui/thirdparty/world-atlas";
import type viewport from "./viewport";

export type Atlas = typeof atlas;
type Projection = ReturnType<typeof viewport>;
type Ring = GeoJSON.Position[];

/** A piece of a country, with the box that it lies in. */
interface Piece {
  rings: Ring[];
  west: number;
  east: number;
  south: number;
  north: number;
  /** The country's largest: it is shown at any size, or Malta would lie in the sea. */
  isLargest: boolean;
}

let pieces: Piece[] | undefined;

/** The countries as a map shows them: as far as it reaches, and without what is smaller than a pixel. */
export default function outlines(
  world: Atlas,
  projection: Projection,
  width: number,
  height: number,
): GeoJSON.MultiPolygon {
  pieces ??= readPieces(world);
  const project = (longitude: number, latitude: number) => projection([longitude, latitude]) ?? [0, 0];
  const isShown = ({ west, east, south, north, isLargest }: Piece) => {
    const [top, bottom] = [project(west, north)[1], project(west, south)[1]];
    if (top > height || bottom < 0) return false;
    // Where meridians are bent, a box is widest at the equator, or as near to it as it comes.
    const latitudes = [south, north, Math.min(Math.max(0, south), north)];
    const across = (longitude: number) => latitudes.map((latitude) => project(longitude, latitude)[0]);
    const [left, right] = [Math.min(...across(west)), Math.max(...across(east))];
    // A piece behind the earth's back begins at one side of the map and ends at the other.
    if (left >= right) return left < width || right > 0;
    return left < width && right > 0 && (isLargest || right - left > 1 || bottom - top > 1);
  };
  const pixel = 180 / Math.PI / projection.scale();
  const coordinates = pieces.filter(isShown).map(({ rings }) => rings.map((ring) => simplify(ring, pixel)));
  return { type: "MultiPolygon", coordinates };
}

function readPieces(world: Atlas): Piece[] {
  const topology = world as unknown as Parameters<typeof topojson.feature>[0];
  const { features } = topojson.feature(topology, topology.objects.countries) as GeoJSON.FeatureCollection;
  return features.flatMap(({ geometry }) => {
    const polygons =
      geometry.type === "Polygon" ? [geometry.coordinates] : (geometry as GeoJSON.MultiPolygon).coordinates;
    const sizes = polygons.map(([outline]) => Math.abs(areaOf(outline)));
    const largest = sizes.indexOf(Math.max(...sizes));
    return polygons.map((rings, index) => ({ rings, ...boxOf(rings[0]), isLargest: index === largest }));
  });
}

function boxOf(ring: Ring) {
  let [west, south] = ring[0];
  let [east, north] = ring[0];
  for (const place of ring) {
    west = Math.min(west, place[0]);
    east = Math.max(east, place[0]);
    south = Math.min(south, place[1]);
    north = Math.max(north, place[1]);
  }
  return { west, east, south, north };
}

/**
 * Leaves out places that lie within a pixel of the one before. A ring that this would turn inside out stays as it is: it
 * would enclose the rest of the world.
 */
function simplify(ring: Ring, pixel: number): Ring {
  let last = ring[0];
  const rest = ring.slice(1, -1).filter((place) => {
    if (Math.abs(place[0] - last[0]) + Math.abs(place[1] - last[1]) < pixel) return false;
    last = place;
    return true;
  });
  const simple = [ring[0], ...rest, ring[0]];
  return areaOf(simple) * areaOf(ring) > 0 ? simple : ring;
}

/** Its sign tells the way round. Taken apart by names, 80,000 places would take five times as long. */
function areaOf(ring: Ring): number {
  let sum = 0;
  for (let index = 1; index < ring.length; index++) {
    const [place, last] = [ring[index], ring[index - 1]];
    sum += (place[0] - last[0]) * (place[1] + last[1]);
  }
  return sum;
}
