/*
 * Loads a resource bundle and serves its texts to one-way bindings by key. The constructor and
 * each language change run the same load from the settings kept in `oData`. A synchronous load
 * stores the bundle at once. An asynchronous one keeps its promise in `_oPromise` until the bundle
 * arrives, and readers get null or the former bundle's texts meanwhile. Each new bundle, and each
 * one merged in by `enhance`, makes the bindings check for updates.
 */
import type ResourceBundle from "vek.util.ResourceBundle";
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import Configuration from "vek/ui/core/Configuration";
import log from "vek.util.log";
import resources from "vek.util.resources";
import BindingMode from "../BindingMode";
import Model from "../Model";
import type { Value } from "../types";
import ResourcePropertyBinding from "./ResourcePropertyBinding";

export interface BundleSettings {
  /** A module name; wins over `bundleUrl`. */
  bundleName?: string;
  bundleUrl?: string;
  /** Without it the model follows the configured language. */
  bundleLocale?: string;
  async?: boolean;
  defaultBindingMode?: BindingMode;
}

interface ResourceModel extends Declared<typeof ResourceModel> {
  /**
   * Kept for the model's whole life, since a language change loads from it again.
   */
  oData: BundleSettings;
  bAsync: boolean;
  _oResourceBundle?: ResourceBundle;
  /** The load under way. */
  _oPromise?: Promise<ResourceBundle>;
}

/** Offers the texts of a resource bundle to bindings, by their keys. */
const ResourceModel = defineClass("vek.ui.model.resource.ResourceModel").extends(
  Model,
  { publicMethods: ["getResourceBundle"] },
  {
    constructor: function (this: ResourceModel, settings: BundleSettings = {}) {
      Model.call(this);
      this.oData = settings;
      this.bAsync = !!settings.async;
      this.sDefaultBindingMode = settings.defaultBindingMode || BindingMode.OneWay;
      // A one-time binding would not pick up texts that arrive after it has read, so an
      // asynchronous model does not offer that mode. Asking for it as the default only logs a
      // warning.
      this.mSupportedBindingModes = { OneWay: true, TwoWay: false, OneTime: !this.bAsync };
      if (this.bAsync && this.sDefaultBindingMode === BindingMode.OneTime) {
        log.warning("Using binding mode OneTime for asynchronous ResourceModel is not supported!");
      }
      if (!urlOf(settings)) throw new Error("Neither bundleUrl nor bundleName are given. One of these is mandatory.");
      load(this);
    },

    loadResourceBundle(settings: BundleSettings): ResourceBundle | Promise<ResourceBundle> {
      const configuration = Configuration.current;
      return resources({
        url: urlOf(settings),
        locale: settings.bundleLocale || configuration.getLanguage(),
        includeInfo: configuration.getOriginInfo(),
        async: !!settings.async,
      });
    },

    /** The bundle. An asynchronous model gives a promise of it: `getResourceBundle<Promise<ResourceBundle>>()`. */
    getResourceBundle<Result = ResourceBundle>(): Result {
      if (!this.bAsync) return this._oResourceBundle as Result;
      // A failed load gives a promise that resolves with the error instead of rejecting, so
      // callers must check what they get.
      return (this._oPromise?.catch((error) => error) ?? Promise.resolve(this._oResourceBundle)) as Result;
    },

    /** Adds texts that win over the present ones, until the language changes. */
    enhance(source: ResourceBundle | BundleSettings): Promise<boolean> | undefined {
      const add = (bundle: ResourceBundle) => {
        this._oResourceBundle?._enhance(bundle);
        this.checkUpdate(true);
      };
      // The model's own mode is written into the given settings object, so an `async` set there by
      // the caller does not count.
      const fetchBundle = (): Value =>
        resources.isBundle(source) ? source : this.loadResourceBundle(Object.assign(source, { async: this.bAsync }));

      if (!this.bAsync) {
        add(fetchBundle());
        return undefined;
      }
      const enhanced = async () => {
        // Waiting lets the load store its bundle first; otherwise there would be nothing yet to
        // add the texts to.
        await this._oPromise;
        add(await fetchBundle());
      };
      // A failure is logged, and the promise still resolves with true.
      return enhanced()
        .catch((error) => log.error("Could not enhance the resource model", error))
        .then(() => true);
    },

    bindProperty(path: string): ResourcePropertyBinding {
      return new ResourcePropertyBinding(this, path);
    },

    getProperty(key: string): Value {
      // Null tells the property binding that it is not resolved yet.
      return this._oResourceBundle ? this._oResourceBundle.getText(key) : null;
    },

    _handleLocalizationChange(): void {
      if (urlOf(this.oData)) load(this);
    },
  },
);

function urlOf({ bundleName, bundleUrl }: BundleSettings): string | undefined {
  return bundleName ? vek.util.getModulePath(bundleName, ".properties") : bundleUrl;
}

function load(model: ResourceModel): void {
  const loaded = model.loadResourceBundle(model.oData);
  if (!(loaded instanceof Promise)) {
    model._oResourceBundle = loaded;
    model.checkUpdate(true);
    return;
  }
  const request = { url: urlOf(model.oData), async: true };
  model.fireRequestSent(request);
  model._oPromise = loaded;
  loaded.then((bundle) => {
    // The language may have changed again meanwhile.
    if (model._oPromise === loaded) {
      // With two loads under way, the first to have started finds the second's promise in
      // `_oPromise`, so its bundle is dropped even if it arrives last.
      model._oResourceBundle = bundle;
      delete model._oPromise;
      model.checkUpdate(true);
    }
    // Also fired for a dropped bundle, so that its request-sent event gets its counterpart.
    model.fireRequestCompleted(request);
  });
}

declare global {
  interface VekTypes {
    "vek.ui.model.resource.ResourceModel": ResourceModel;
  }
}

export default ResourceModel;
