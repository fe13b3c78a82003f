/*
 * Keeps a service class and makes a new instance of it on each call of `createInstance`, passing
 * the caller's context to the constructor. Instances are not stored here.
 */
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import BaseObject from "vek/ui/base/Object";
import type Service from "./Service";
import type { ServiceContext } from "./Service";

type ServiceClass = new (context: ServiceContext) => Service;

interface ServiceFactory extends Declared<typeof ServiceFactory> {
  _fnService: ServiceClass | undefined;
}

/** Creates the objects of a service class. A subclass that does more overrides `createInstance`. */
const ServiceFactory = defineClass("vek.ui.core.service.ServiceFactory").extends(
  BaseObject,
  { library: "vek.ui.core" },
  {
    // The class may be left out by a subclass that overrides `createInstance`.
    constructor: function (this: ServiceFactory, serviceClass?: ServiceClass) {
      BaseObject.call(this);
      this._fnService = serviceClass;
    },

    // Since the method is async, a missing class shows as a rejected promise and not as an
    // exception at the call.
    async createInstance(context: ServiceContext): Promise<Service> {
      if (!this._fnService) throw new Error("A ServiceFactory needs a service class or a createInstance of its own");
      return new this._fnService(context);
    },
  },
);

declare global {
  interface VekTypes {
    "vek.ui.core.service.ServiceFactory": ServiceFactory;
  }
}

export default ServiceFactory;
