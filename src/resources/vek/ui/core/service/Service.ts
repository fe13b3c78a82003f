import defineClass, { type Declared } from "vek/ui/base/defineClass";
import BaseObject from "vek/ui/base/Object";

export interface ServiceContext {
  /** Whom the service is for, such as a component. */
  scopeObject: object;
  scopeType: string;
}

interface Service extends Declared<typeof Service> {
  _oServiceContext: ServiceContext;
}

/** Base class of what a component gets from `getService`: the public methods of a subclass. */
const Service = defineClass("vek.ui.core.service.Service").extends(
  BaseObject,
  { abstract: true, library: "vek.ui.core" },
  {
    constructor: function (this: Service, context: ServiceContext) {
      BaseObject.call(this);
      this._oServiceContext = context;
    },

    getContext(): ServiceContext {
      return this._oServiceContext;
    },
  },
);

declare global {
  interface VekTypes {
    "vek.ui.core.service.Service": Service;
  }
}

export default Service;
