import type { Value } from "../../../types";
import type ODataModel from "../ODataModel";
import tellOtherDay from "./tellOtherDay";

/** Of those whose values are numbers in JSON, too. Larger ones are texts there. */
const NUMBERS = ["Edm.Byte", "Edm.SByte", "Edm.Int16", "Edm.Int32", "Edm.Single", "Edm.Double"];

/** Of those that know an empty text. */
const TEXTS = ["Edm.String", "Edm.Binary"];

/**
 * A number that comes as a text, such as a chosen key, in the form that the service expects at the path. An amount or a date
 * that has been deleted is nothing.
 */
export default function toServiceNumber(model: ODataModel, path: string, value: Value): Value {
  if (typeof value !== "string" && !(value instanceof Date)) return value;
  const { store } = model._oHelpers;
  const [key, ...steps] = store.followLinks(path);
  const property = model.oMetadata._getPropertyMetadata(store.typeOf(key), steps.join("/"));
  const expected = property?.type;
  if (value instanceof Date) tellOtherDay(value, model.getProperty(path), path, property);
  if (!expected || TEXTS.includes(expected) || value instanceof Date) return value;
  if (!value) return null;
  return NUMBERS.includes(expected) && String(Number(value)) === value ? Number(value) : value;
}
