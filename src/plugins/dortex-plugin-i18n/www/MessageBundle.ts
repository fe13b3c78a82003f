import type { PropertyTable } from "./parseProperties";

export interface BundleOptions {
  /** The folder of the property files, relative to the web root. */
  path?: string;
  /** Their base name; "messages" by default. */
  name?: string;
}

/** The texts of one bundle in the user's locale and its fallbacks. */
export default class MessageBundle {
  readonly name: string;
  readonly path: string | undefined;
  /** The table of each locale that has a file, the most specific first. */
  readonly messages: Record<string, PropertyTable> = {};

  constructor(options: BundleOptions) {
    this.name = options.name || "messages";
    this.path = options.path;
  }

  /** The key's text; without one the default text, and without that the key itself. */
  get(key: string, defaultText?: string): string {
    const table = Object.values(this.messages).find((texts) => texts[key]) ?? this.messages.en;
    return table?.[key] ?? (defaultText || key);
  }
}
