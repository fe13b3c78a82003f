import hiddenTexts from "../../hiddenTexts";
import type { Change } from "./lib/_changeFacts";
import Helper from "./lib/_Helper";
import type ODataModel from "./ODataModel";

/** An edit, perhaps of an entity whose address is unknown. */
type Entry = Pick<Change, "property" | "value"> & Partial<Pick<Change, "url">>;

const LABEL = "@com.vek.vocabularies.Common.v1.Label";

/** What was lost, for the user who has entered it: 'Phone "12"', or "Password". */
export default function describeEntry(model: ODataModel, { property, value, url }: Entry): string {
  const { oMetaModel: metaModel } = model;
  const place = url && metaModel.getMetaContext(`/${Helper.dropQuery(url)}/${property}`).getPath();
  const label: string = (place && metaModel.getObject(place + LABEL)) || property;
  return hiddenTexts.has(model, property) ? label : `${label} "${value ?? ""}"`;
}
