import objects from "vek.util.objects";
import type ShapeConfig from "../config/Shape";
import type { ShapeOwner } from "../drawingRecords";
import type Shape from "./Shape";

type ShapeClass = new (id?: string) => Shape;

/** Makes a shape, without children, loading its class if need be. The owner has to destroy it. */
function createShape(className: string, config: ShapeConfig, owner: ShapeOwner, id?: string): Shape {
  if (!objects.getObject(className)) vek.util.require(className);
  const Class = objects.getObject<ShapeClass>(className);
  if (typeof Class !== "function") throw new Error(`There is no shape class "${className}"`);
  return Object.assign(new Class(id), { mShapeConfig: config, mChartInstance: owner });
}

export default Object.assign(createShape, {
  /**
   * The same with its members or paths, to any depth. Nothing comes of a configuration that names no class.
   * @param accepts Shapes that it refuses are left out.
   */
  withChildren(
    config: ShapeConfig,
    owner: ShapeOwner,
    id?: string,
    accepts?: (shape: Shape) => boolean,
  ): Shape | undefined {
    return createFamily(config, owner, id, accepts);
  },
});

function createFamily(
  config: ShapeConfig,
  owner: ShapeOwner,
  id?: string,
  accepts?: (shape: Shape) => boolean,
): Shape | undefined {
  const className = config.getShapeClassName();
  if (!className) return undefined;
  const shape = createShape(className, config, owner, id);
  if (accepts && !accepts(shape)) {
    shape.destroy();
    return undefined;
  }
  const members = config.getGroupAggregation();
  for (const childConfig of members ?? config.getClippathAggregation() ?? []) {
    const child = createFamily(childConfig, owner, undefined, accepts);
    if (child) shape.addAggregation(members ? "shapes" : "paths", child, true);
  }
  return shape;
}
