import type { Value } from "../../types";
import wordEntry from "../messages/wordEntry";
import type ODataModel from "./ODataModel";

/** An edit, perhaps of an entity whose address is unknown. */
export interface Entry {
  key?: string;
  path: string;
  value?: Value;
}

const LABEL = "@com.vek.vocabularies.Common.v1.Label";

/** What was lost, for the user who has entered it: 'Phone "12"', or "Password". */
export default function describeEntry(model: ODataModel, { key, path, value }: Entry): string {
  const { oMetaModel: metaModel } = model;
  const place = key && metaModel.getMetaContext(`/${key}/${path}`).getPath();
  const label: string = (place && metaModel.getObject(place + LABEL)) || path;
  return wordEntry(model, path, label, value ?? "");
}
