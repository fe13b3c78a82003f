import type ODataModel from "../odata/v2/ODataModel";
import AnalyticalBinding from "./AnalyticalBinding";
import odata4analytics, { type QueryModel } from "./odata4analytics";

export interface AnalyticalModel extends ODataModel {
  /** The service's queries; there are none before the metadata has come. */
  getAnalyticalExtensions(): QueryModel | undefined;
  setAnalyticalExtensions(queries: QueryModel): void;
}

/**
 * Applied to an OData V2 model, as `ODataModelAdapter.apply(model)`: a list that has the parameter `analyticalInfo`
 * then gets an analytical binding. Other lists stay as they are.
 */
export default function ODataModelAdapter(this: ODataModel): void {
  if ("getAnalyticalExtensions" in this) return;
  const bindPlainList = this.bindList;
  let queries: QueryModel | undefined;

  const members: Pick<AnalyticalModel, "bindList" | "getAnalyticalExtensions" | "setAnalyticalExtensions"> = {
    bindList: (path, context, sorters, filters, parameters) =>
      parameters?.analyticalInfo
        ? new AnalyticalBinding(this, path, context, sorters, filters, parameters)
        : bindPlainList.call(this, path, context, sorters, filters, parameters),

    getAnalyticalExtensions: () => {
      if (this.oMetadata.isLoaded())
        queries ??= new odata4analytics.Model(new odata4analytics.Model.ReferenceByModel(this));
      return queries;
    },

    setAnalyticalExtensions: (given) => {
      queries = given;
    },
  };
  Object.assign(this, members);
}
