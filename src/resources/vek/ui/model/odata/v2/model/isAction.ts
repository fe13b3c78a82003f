import type { Request } from "./records";

/** A creation names the type of which it makes an entity, and what only travels as a POST its own method. */
const isAction = ({ entityTypes, headers, method }: Request): boolean =>
  method === "POST" && !entityTypes && !headers["x-http-method"];

export default isAction;
