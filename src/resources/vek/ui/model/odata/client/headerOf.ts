import type { HeaderMap } from "./records";

/** A header's value, in whatever case its name is written. The last of several counts. */
export default function headerOf(name: string, headers?: HeaderMap | null): string | undefined {
  const wanted = name.toLowerCase();
  let value: string | undefined;
  for (const key in headers) if (key.length === wanted.length && key.toLowerCase() === wanted) value = headers[key];
  return value;
}
