import defineClass, { type Declared } from "vek/ui/base/defineClass";
import Element from "vek/ui/core/Element";
import type { Place } from "./viewport";

interface Spot extends Declared<typeof Spot> {}

/** A marked place on a map. Its tooltip names it. */
const Spot = defineClass("vek.ovp.map.Spot").extends(
  Element,
  {
    library: "vek.ovp.map",
    properties: {
      /** "longitude;latitude;height". "0;0;0" stands for no place. */
      position: { type: "string", defaultValue: "0;0;0" },
      labelText: { type: "string" },
    },
  },
  {
    /** Nothing for a spot without a place on earth. */
    _getPlace(): Place | undefined {
      const [longitude, latitude] = this.getPosition().split(";").map(Number.parseFloat);
      const isOnEarth = Math.abs(longitude) <= 180 && Math.abs(latitude) <= 90;
      return isOnEarth && (longitude || latitude) ? { longitude, latitude } : undefined;
    },
  },
);

declare global {
  interface VekTypes {
    "vek.ovp.map.Spot": Spot;
  }
}

export default Spot;
