import type { Getter, Row } from "./attribute";
import type Shape from "./Shape";

function getter(name: string, compute: (shape: Shape, row?: Row) => number): Getter<number> {
  return function (this: Shape, datum, row) {
    return this._isConfigured(name) ? this._configFirst(name, datum) : compute(this, row);
  };
}

const edge = (shape: Shape, index: number) => shape.getShapeViewBoundary()?.[index] ?? 0;

/** Makes the getters of shapes that fill their row over the whole drawn band. All give way to the configuration. */
export default {
  left: (name: string) => getter(name, (shape) => edge(shape, 0)),
  right: (name: string) => getter(name, (shape) => edge(shape, 1)),
  width: () => getter("width", (shape) => edge(shape, 1) - edge(shape, 0)),
  top: () => getter("y", (shape, row) => shape._getBand(row).y),
  height: () => getter("height", (shape, row) => shape._getBand(row).rowHeight),
};
