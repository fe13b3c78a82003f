import type DateFormat from "vek/ui/core/format/DateFormat";

/** A format that is made anew only once it is asked for with other settings. */
export default class CachedFormat {
  private settings?: string;
  private format?: DateFormat;

  get(settings: readonly string[], create: () => DateFormat): DateFormat {
    if (!this.format || this.settings !== String(settings)) this.format = create();
    this.settings = String(settings);
    return this.format;
  }

  /** The locale is another one. */
  clear(): void {
    this.format = undefined;
  }
}
