import type { Value } from "../../../types";
import type ODataModel from "../ODataModel";

/** Of those whose values are numbers in JSON, too. Larger ones are texts there. */
const NUMBERS = ["Edm.Byte", "Edm.SByte", "Edm.Int16", "Edm.Int32", "Edm.Single", "Edm.Double"];

/** Of those that know an empty text. */
const TEXTS = ["Edm.String", "Edm.Binary"];

/**
 * A number that comes as a text, such as a chosen key, in the form that the service expects at the path. An amount or a date
 * that has been deleted is nothing.
 */
export default function toServiceNumber(model: ODataModel, path: string, value: Value): Value {
  if (typeof value !== "string") return value;
  const { oMetadata: metadata } = model;
  const { store } = model._oHelpers;
  const [key, ...steps] = store.followLinks(path);
  const type = metadata._getEntityTypeByName(store.get(key)?.__metadata?.type) ?? metadata._getEntityTypeByPath(key);
  const expected = metadata._getPropertyMetadata(type, steps.join("/"))?.type;
  if (!expected || TEXTS.includes(expected)) return value;
  if (!value) return null;
  return NUMBERS.includes(expected) && String(Number(value)) === value ? Number(value) : value;
}
