import type { Value } from "../../../types";
import type ODataModel from "../ODataModel";

/** Of those whose values are numbers in JSON, too. Larger ones are texts there. */
const NUMBERS = ["Edm.Byte", "Edm.SByte", "Edm.Int16", "Edm.Int32", "Edm.Single", "Edm.Double"];

/** A number that comes as a text, such as a chosen key, in the form that the service expects at the path. */
export default function toServiceNumber(model: ODataModel, path: string, value: Value): Value {
  if (typeof value !== "string") return value;
  const { oMetadata: metadata } = model;
  const { store } = model._oHelpers;
  const [key, ...steps] = store.followLinks(path);
  const type = metadata._getEntityTypeByName(store.get(key)?.__metadata?.type) ?? metadata._getEntityTypeByPath(key);
  if (!NUMBERS.includes(metadata._getPropertyMetadata(type, steps.join("/"))?.type ?? "")) return value;
  if (!value) return null;
  return String(Number(value)) === value ? Number(value) : value;
}
