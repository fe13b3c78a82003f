/*
 * Gives the older V2 model its defaults: it calls V2Model as its base constructor and makes list
 * bindings that work in server mode.
 */
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import type { Filters, MaybeContext, Sorters, Values } from "../types";
import ODataListBinding from "./ODataListBinding";
import V2Model, { type ModelParameters } from "./v2/ODataModel";

interface ODataModel extends Declared<typeof ODataModel> {}

/** The older model of a V2 service: requests travel alone unless it is told otherwise, and the server sorts and filters. */
const ODataModel = defineClass("vek.ui.model.odata.ODataModel").extends(
  V2Model,
  {},
  {
    constructor: function (this: ODataModel, urlOrParameters: string | ModelParameters, more?: ModelParameters) {
      // The address wins over a serviceUrl in the second argument. With an object first, the
      // second argument is ignored.
      const parameters =
        typeof urlOrParameters === "object" ? urlOrParameters : { ...more, serviceUrl: urlOrParameters };
      // The default stands first, so a useBatch from the caller replaces it.
      V2Model.call(this, { useBatch: false, ...parameters });
    },

    bindList(
      path: string,
      context?: MaybeContext,
      sorters?: Sorters,
      filters?: Filters,
      more?: Values,
    ): ODataListBinding {
      // Written last, so an operationMode in the caller's parameters has no effect.
      return new ODataListBinding(this, path, context, sorters, filters, { ...more, operationMode: "Server" });
    },
  },
);

declare global {
  interface VekTypes {
    "vek.ui.model.odata.ODataModel": ODataModel;
  }
}

export default ODataModel;
