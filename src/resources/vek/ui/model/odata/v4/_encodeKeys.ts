const TEXT = /'(?:[^']|'')*'/g;

/** An application's path with the texts of its keys written as the model writes them, or nobody would see that it is the same entity. */
const encodeKeys = (path: string): string => (path?.includes("'") ? path.replace(TEXT, encode) : path);

function encode(text: string): string {
  try {
    return encodeURIComponent(decodeURIComponent(text));
  } catch {
    // It has a percent sign of its own.
    return encodeURIComponent(text);
  }
}

export default encodeKeys;
