import type { Holding } from "vek/ui/base/classMetadata";
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import Element from "vek/ui/core/Element";

const DEFAULT_EMPTY_OBJECT = Object.freeze({});

type Nested = Shape[] | undefined;

interface Shape extends Declared<typeof Shape> {}

/** A kind of shape that charts draw and legends explain. */
const Shape = defineClass("vek.gantt.config.Shape").extends(
  Element,
  {
    library: "vek.gantt",
    properties: {
      key: { type: "string", defaultValue: null },
      shapeClassName: { type: "string", defaultValue: null },
      /** The field of a row, or of the group's datum, that holds this shape's data. */
      shapeDataName: { type: "string", defaultValue: null },
      /** Empty means every mode. */
      modeKeys: { type: "string[]", defaultValue: [] },
      /** A number; the lower lies on top. */
      level: { type: "string", defaultValue: null },
      /** Attributes that replace the shape's own. Texts may refer to the datum: "{field}", "{a/b}", "No. {no}". */
      shapeProperties: { type: "object" as Holding<Record<string, unknown>>, defaultValue: DEFAULT_EMPTY_OBJECT },
      groupAggregation: { type: "object[]" as Holding<Nested> },
      clippathAggregation: { type: "object[]" as Holding<Nested> },
      selectedClassName: { type: "string", defaultValue: null },
      /** The check box in a list legend: "noShow", "checked" or "unchecked". */
      switchOfCheckBox: { type: "string", defaultValue: "noShow" },
    },
  },
  {
    hasShapeProperty(name: string): boolean {
      return Object.hasOwn(this.getShapeProperties(), name);
    },

    getShapeProperty(name: string): unknown {
      return this.hasShapeProperty(name) ? this.getShapeProperties()[name] : undefined;
    },
  },
);

declare global {
  interface VekTypes {
    "vek.gantt.config.Shape": Shape;
  }
}

export default Shape;
