import ResourceBundle from "vek.util.ResourceBundle";
import type Locale from "vek/ui/core/Locale";

export interface BundleOptions {
  /** Of the file without a locale suffix. */
  url?: string;
  /** By default the configured language. */
  locale?: string | Locale;
  /** Texts carry an `originInfo`. */
  includeInfo?: boolean;
  async?: boolean;
  /** The locales that have a file, the empty one among them. No other is asked for. */
  fileLocales?: string[];
}

/** Creates a resource bundle. The promise of an asynchronous one is never rejected. */
function createBundle(options: BundleOptions & { async: true }): Promise<ResourceBundle>;
function createBundle(options?: BundleOptions & { async?: false }): ResourceBundle;
function createBundle(options?: BundleOptions): ResourceBundle | Promise<ResourceBundle>;
function createBundle({ url = "", locale, includeInfo, async, fileLocales }: BundleOptions = {}) {
  const bundle = new ResourceBundle(url, locale, includeInfo, Boolean(async), fileLocales);
  return bundle._promise ?? bundle;
}

const resources = Object.assign(createBundle, {
  isBundle: (value: unknown): value is ResourceBundle => value instanceof ResourceBundle,
  _getFallbackLocales: ResourceBundle.fallbackLocales,
});

declare global {
  interface VekUtil {
    resources: typeof resources;
    ResourceBundle: typeof ResourceBundle;
  }
}

Object.assign(vek.util, { resources, ResourceBundle });

export default resources;
