/** Null for what is no address. */
export function parseAddress(url: string | null | undefined): URL | null {
  return url && URL.canParse(url, document.baseURI) ? new URL(url, document.baseURI) : null;
}

/** Adds encoded parameters to an address's query, before its fragment. */
export function withQuery(url: string, parameters: string): string {
  return url.replace(/^[^#]*/, (address) => `${address}${address.includes("?") ? "&" : "?"}${parameters}`);
}

/** Writes parameters for a query or a form's body; those without a value are left out. */
export function encodeParameters(parameters: Record<string, string | undefined>): string {
  return Object.entries(parameters)
    .flatMap(([name, value]) => (value === undefined ? [] : `${name}=${encodeURIComponent(value)}`))
    .join("&");
}

/** A query parameter's value. Only percent-escapes are decoded: a "+" in a code stays one. */
export function getUrlParameter(name: string, url: string): string | undefined {
  const query = parseAddress(url)?.search.replaceAll("+", "%2B");
  return new URLSearchParams(query).get(name) ?? undefined;
}

export function isSameServer(one: URL, other: URL): boolean {
  return one.protocol === other.protocol && one.host === other.host;
}
