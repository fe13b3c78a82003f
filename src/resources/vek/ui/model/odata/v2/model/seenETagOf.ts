import type { Request } from "./records";

/** The ETag of the version that a change was made for, whatever it leaves with. */
const seenETagOf = ({ _eTag, headers }: Request): string | undefined => _eTag ?? headers["If-Match"];

export default seenETagOf;
