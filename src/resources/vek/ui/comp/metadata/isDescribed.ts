/*
 * Lets only OData V2 models pass, as a type guard, and warns once for each V4 model that it turns
 * down.
 */
import type Model from "vek/ui/model/Model";
import ODataModel from "vek/ui/model/odata/v2/ODataModel";
import log from "vek.util.log";

/**
 * Held weakly, so that remembering a model doesn't keep it from being garbage collected.
 */
const told = new WeakSet<Model>();

/** Whether the model has the metadata that smart controls are made from. */
export default function isDescribed(model: Model | undefined | null): model is ODataModel {
  if (model instanceof ODataModel) return true;
  if (model?.getMetadata().isKindOf("vek.ui.model.odata.v4.ODataModel") && !told.has(model)) {
    told.add(model);
    log.warning(
      "Smart controls read the metadata of OData V2 services, and know nothing of those of V4",
      String(model),
    );
  }
  return false;
}
