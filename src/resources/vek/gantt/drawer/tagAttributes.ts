/** Pairs of a name in SVG and the getter of the shape that gives its value, in the order of writing. */
export type Getters = [name: string, getter: string][];

const from = (...names: string[]): Getters =>
  names.map((name) => [name, `get${name.replace(/(?:^|-)(.)/g, (_, letter) => letter.toUpperCase())}`]);

const COMMON = ["filter", "transform", "aria-label"];
const OUTLINE = ["stroke", "stroke-width", "stroke-dasharray"];
const OPACITIES = ["fill-opacity", "stroke-opacity"];
const AREA = from("fill", "fill-opacity", "stroke", "stroke-width");

/** What the element of a shape is given, by its tag. `closed` adds to the style of a closed path. */
const tagAttributes = {
  g: { attributes: [], style: [] },
  line: { attributes: from("x1", "y1", "x2", "y2", ...COMMON), style: from(...OUTLINE, ...OPACITIES) },
  rect: {
    attributes: from("x", "y", "width", "height", "rx", "ry", "filter", "transform", "clip-path", "aria-label"),
    style: from("fill", ...OUTLINE, ...OPACITIES),
  },
  text: {
    attributes: from("x", "y", "text-anchor", "filter", "transform"),
    style: from("font-size", "fill", "font-family", "stroke", "stroke-width"),
  },
  path: {
    attributes: from("d", "transform", "filter", "aria-label"),
    style: from("fill", ...OUTLINE),
    closed: from(...OPACITIES),
  },
  image: { attributes: [["xlink:href", "getImage"], ...from("x", "y", "width", "height", ...COMMON)], style: [] },
  polygon: { attributes: from("points", ...COMMON), style: AREA },
  polyline: { attributes: from("points", ...COMMON), style: AREA },
  circle: { attributes: from(...COMMON, "cx", "cy", "r"), style: AREA },
} satisfies Record<string, { attributes: Getters; style: Getters; closed?: Getters }>;

export default tagAttributes;
