import defineClass, { type Declared } from "vek/ui/base/defineClass";
import BaseObject from "vek/ui/base/Object";

interface Type extends Declared<typeof Type> {
  sName: string;
}

/** The root of the types that stand between model values and control properties. */
const Type = defineClass("vek.ui.model.Type").extends(
  BaseObject,
  { abstract: true, publicMethods: ["getName"] },
  {
    constructor: function (this: Type) {
      BaseObject.call(this);
      this.sName = "Type";
    },

    getName(): string {
      return this.sName;
    },

    toString(): string {
      return `Type ${this.getMetadata().getName()}`;
    },
  },
);

declare global {
  interface VekTypes {
    "vek.ui.model.Type": Type;
  }
}

export default Type;
