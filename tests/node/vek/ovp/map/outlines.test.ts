import { geoContains } from "d3-geo";
import outlines from "vek/ovp/map/outlines";
import viewport, { type Focus, type ProjectionName } from "vek/ovp/map/viewport";
import { expect, test } from "vitest";
import atlas from "world-atlas/countries-50m.json";

const at = (longitude: number, latitude: number) => ({ longitude, latitude });
const LAND = { Singapore: [103.8, 1.35], Malta: [14.4, 35.9], Suva: [178.2, -17.9] };
const SEA = { Atlantic: [-30, 40], Pacific: [-150, -5], Baltic: [19.5, 57], Tasman: [160, -38] };

const VIEWS: Record<string, { focus: Focus; width?: number; projection?: ProjectionName; shows: string[] }> = {
  "the world": {
    focus: { places: [at(-60, 40), at(110, -30)] },
    shows: ["Singapore", "Malta"],
  },
  "the world, with bent meridians": {
    focus: { places: [at(-60, 40), at(110, -30)] },
    projection: "EqualEarth",
    shows: ["Singapore", "Malta"],
  },
  Europe: { focus: { places: [at(-5, 35), at(20, 60)] }, shows: ["Malta"] },
  "both sides of the date line": { focus: { places: [at(170, -15), at(-170, -20)] }, shows: ["Suva"] },
  "a city": { focus: { places: [at(103.9, 1.4)] }, shows: ["Singapore"] },
};

test.each(Object.entries(VIEWS))("a map of %s has all its countries, and few points", (_, view) => {
  const land = outlines(atlas, viewport(view.focus, 300, 230, view.projection), 300, 230);
  const contains = (place: number[]) => geoContains(land, place as [number, number]);
  const found = Object.entries(LAND)
    .filter(([, place]) => contains(place))
    .map(([name]) => name);
  expect(found).toEqual(expect.arrayContaining(view.shows));
  expect(Object.entries(SEA).filter(([, place]) => contains(place))).toEqual([]);
  expect(land.coordinates.flat(2).length).toBeLessThan(15_000);
});
