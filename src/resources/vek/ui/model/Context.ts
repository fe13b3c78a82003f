import defineClass, { type Declared } from "vek/ui/base/defineClass";
import BaseObject from "vek/ui/base/Object";
import type Model from "./Model";
import type { Value, Values } from "./types";

interface Context extends Declared<typeof Context> {
  oModel: Model;
  sPath: string;
  /** For models that keep the path in a form that is quicker to follow. */
  _aSteps?: readonly (string | number)[];
  /** The service's record is no more. */
  _isDeleted?: boolean;
  /** Its record has yet to be created. False once that is done. */
  bCreated?: boolean;
}

/** A place in a model, against which relative paths are resolved. */
const Context = defineClass("vek.ui.model.Context").extends(
  BaseObject,
  { publicMethods: ["getModel", "getPath", "getProperty", "getObject"] },
  {
    constructor: function (this: Context, model: Model, path: string) {
      BaseObject.call(this);
      this.oModel = model;
      this.sPath = path;
      this._aSteps = undefined;
    },

    getModel(): Model {
      return this.oModel;
    },

    /** The context's absolute path, or that of a path relative to it. */
    getPath(path?: string): string {
      return path ? (this.oModel.resolve(path, this) as string) : this.sPath;
    },

    getProperty(path?: string): Value {
      return this.oModel.getProperty(path ?? "", this);
    },

    getObject(pathOrParameters?: string | Values, parameters?: Values): Value {
      return typeof pathOrParameters === "string"
        ? this.oModel.getObject(pathOrParameters, this, parameters)
        : this.oModel.getObject(this.sPath, undefined, pathOrParameters ?? parameters);
    },

    toString(): string {
      return this.sPath;
    },
  },
);

declare global {
  interface VekTypes {
    "vek.ui.model.Context": Context;
  }
}

export default Context;
