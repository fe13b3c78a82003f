/** The parameters in the query of a URL. */
class UriParameters {
  mParams: Record<string, string[]> = Object.create(null);

  constructor(url: string = globalThis.location?.href ?? "") {
    const query = /^[^#?]*\?([^#]*)/.exec(url)?.[1] ?? "";
    for (const piece of query.split("&")) {
      const [encodedName, value = ""] = piece.split("=");
      const name = decodeURIComponent(encodedName);
      if (!name) continue;
      this.mParams[name] ??= [];
      this.mParams[name].push(decodeURIComponent(value.replaceAll("+", " ")));
    }
  }

  /** The first value, null when it is missing or empty; with `all`, every value. */
  get(name: string, all: true): string[];
  get(name: string, all?: false): string | null;
  get(name: string, all?: boolean): string[] | string | null {
    const values = this.mParams[name] ?? [];
    return all === true ? values : values[0] || null;
  }
}

export default UriParameters;
