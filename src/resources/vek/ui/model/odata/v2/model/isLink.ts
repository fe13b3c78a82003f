import type { Value } from "../../../types";

/** Whether a member names other entities, or where to read them. */
const isLink = (value: Value): boolean => ["__ref", "__list", "__deferred"].some((name) => value?.[name] !== undefined);

export default isLink;
