import defineClass, { type Declared } from "vek/ui/base/defineClass";
import Element from "vek/ui/core/Element";
import "../library";

interface DefBase extends Declared<typeof DefBase> {}

/** Something that shapes refer to: a pattern, a gradient, a filter or a calendar. */
const DefBase = defineClass("vek.gantt.def.DefBase").extends(
  Element,
  {
    library: "vek.gantt",
    properties: {
      /** Markup that is written as it stands, unless the class builds its own. */
      defString: { type: "string", defaultValue: null },
      refString: { type: "string", defaultValue: null },
    },
    abstract: true,
  },
  {
    /** What a shape takes as its fill or filter. */
    getRefString(): string {
      return this.getProperty("refString") || `url(#${this.generateRefId()})`;
    },

    generateRefId(): string {
      return this.getId();
    },
  },
);

declare global {
  interface VekTypes {
    "vek.gantt.def.DefBase": DefBase;
  }
}

export default DefBase;
