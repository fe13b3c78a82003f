import decodeKey from "../client/decodeKey";

const TEXT = /'(?:[^']|'')*'/g;

/** An application's path with the texts of its keys written as the model writes them, or nobody would see that it is the same entity. */
const encodeKeys = (path: string): string => path?.replace(TEXT, (text) => encodeURIComponent(decodeKey(text)));

export default encodeKeys;
