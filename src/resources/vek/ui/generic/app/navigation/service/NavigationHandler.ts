import type { CrossApplicationNavigation } from "vek/brelm/services/CrossApplicationNavigation";
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import BaseObject from "vek/ui/base/Object";
import HashChanger from "vek/ui/core/routing/HashChanger";
import type Router from "vek/ui/core/routing/Router";
import UIComponent from "vek/ui/core/UIComponent";
import jQuery from "vek/ui/thirdparty/jquery";
import log from "vek.util.log";
import objects from "vek.util.objects";
import library from "../../library";
import innerAppStateKey from "./innerAppStateKey";
import NavError from "./NavError";
import SelectionVariant, { type SelectionVariantRecord } from "./SelectionVariant";
import selections, { type SplitSelection, type UrlParameters } from "./selections";

/** What an app stores about itself, or hands to another. */
export interface AppData {
  selectionVariant?: string | SelectionVariantRecord;
  tableVariantId?: string;
  customData?: object;
}

/** What an app was started with; empty for the navigation type "initial". */
export interface NavigationAppData extends AppData {
  selectionVariant?: string;
  oSelectionVariant?: SelectionVariant;
  oDefaultedSelectionVariant?: SelectionVariant;
  bNavSelVarHasDefaultsOnly?: boolean;
}

export interface SmartLinkPopoverParameters {
  semanticAttributes: object;
  setSemanticAttributes(attributes: Record<string, string>): void;
  setAppStateKey(key: string): void;
  open(): void;
}

// biome-ignore format: by outcome (done, fail, progress), for the first, second, third and further values.
export type ParsedNavigation = JQuery.PromiseBase<
  NavigationAppData, NavError, never, UrlParameters, UrlParameters, never, string, string, never, never, never, never
>;
type Parsing = JQuery.Deferred<unknown, unknown>;
type OnError = (error: NavError) => void;

interface NavigationHandler extends Declared<typeof NavigationHandler> {
  oRouter: Router;
  oComponent: UIComponent;
  /** Nothing outside a launchpad. */
  oCrossAppNavService?: CrossApplicationNavigation;
  _sParamHandlingMode: string;
  _aTechnicalParameters: string[];
  _oLastSavedInnerAppData: { sAppStateKey: string; oAppData: AppData; iCacheHit: number; iCacheMiss: number };
}

const { NavType, ParamHandlingMode, SuppressionBehavior } = library.navigation.service;
const DEFAULTED_NAMES = "vek-brelm-defaultedParameterNames";

/** Takes an app to other apps with the user's selection, and tells it with which selection it was started. */
const NavigationHandler = defineClass("vek.ui.generic.app.navigation.service.NavigationHandler").extends(
  BaseObject,
  { publicMethods: ["navigate", "parseNavigation", "storeInnerAppState", "mixAttributesAndSelectionVariant"] },
  {
    /** @param owner The app's component, or the controller of one of its views. */
    constructor: function (this: NavigationHandler, owner: UIComponent | { getOwnerComponent(): unknown }, mode = "") {
      BaseObject.call(this);
      const isComponent = owner instanceof UIComponent;
      if (!isComponent && typeof owner?.getOwnerComponent !== "function") throw selections.invalidInput();
      const router = isComponent ? owner.getRouter() : this._getRouter(owner);
      const own = (isComponent ? owner : owner.getOwnerComponent()) as UIComponent & {
        getAppComponent?(): UIComponent;
      };
      const component = own?.getAppComponent ? own.getAppComponent() : own;
      if (!router || typeof component?.getComponentData !== "function") throw selections.invalidInput();
      this.oRouter = router;
      this.oComponent = component;

      try {
        this.oCrossAppNavService = this._getAppNavigationService();
      } catch {
        log.error("NavigationHandler: Brelm service API for CrossApplicationNavigation is not available.");
      }
      this._sParamHandlingMode = Object.hasOwn(ParamHandlingMode, mode) ? mode : ParamHandlingMode.SelVarWins;
      this._aTechnicalParameters = ["vek-system", DEFAULTED_NAMES, "ostraApplicationId", "vek-app-id"];
      this._oLastSavedInnerAppData = { sAppStateKey: "", oAppData: {}, iCacheHit: 0, iCacheMiss: 0 };
    },

    setTechnicalParameters(names: string[] = []): void {
      if (!Array.isArray(names)) {
        log.error("NavigationHandler: parameter incorrect, array of strings expected");
        throw selections.invalidInput();
      }
      this._aTechnicalParameters = [...names];
    },

    getTechnicalParameters(): string[] {
      return [...this._aTechnicalParameters];
    },

    /**
     * Stores the app's own state for the way back, and opens the other app.
     * @param parameters A selection variant's JSON text, or URL parameters.
     */
    navigate(
      semanticObject: string,
      action: string,
      parameters: string | UrlParameters | null,
      innerAppData: AppData,
      onError: OnError = () => {},
    ): void {
      if (typeof parameters !== "string" && typeof parameters !== "object") throw selections.invalidInput();
      const isVariant = typeof parameters === "string";
      const params = isVariant ? this._getURLParametersFromSelectionVariant(parameters) : (parameters ?? {});
      const selectionVariant = isVariant
        ? parameters
        : this._splitInboundNavigationParameters(new SelectionVariant(), params, []).oNavigationSelVar.toJSONString();
      const navigation = { target: { semanticObject, action }, params };
      const service = this.oCrossAppNavService;
      const report = (code: string) => onError?.(this._createTechnicalError(`NavigationHandler.${code}`));
      const leave = (appStateKey: string) => service?.toExternal({ ...navigation, appStateKey }, this.oComponent);

      (service?.isNavigationSupported([navigation], this.oComponent) ?? refusal())
        .fail(() => report("isIntentSupported.failed"))
        .done(([{ supported }]) => {
          if (!supported) return report("isIntentSupported.notSupported");
          this.storeInnerAppState(innerAppData)
            .fail(onError)
            .done(() => this._saveAppState({ selectionVariant }, leave, onError));
        });
    },

    /** Settles with three values: the app data or an error, the startup parameters, and the navigation type. */
    parseNavigation(): ParsedNavigation {
      const result: Parsing = jQuery.Deferred();
      const data = this.oComponent.getComponentData();
      if (!data) {
        log.warning(
          "The navigation Component's data was not set properly; assuming instead that no parameters are provided.",
        );
      }
      const parameters: UrlParameters = data?.startupParameters ?? {};
      const key = this._getInnerAppStateKey(HashChanger.getInstance().getHash());

      if (key) this._loadAppState(key, result);
      else if (data && "vek-xapp-state" in data) this._loadStartupAppState(parameters, result);
      else {
        const appData = this._getInboundSelection(new SelectionVariant(), parameters);
        if (appData.oSelectionVariant.isEmpty()) result.resolve({}, parameters, NavType.initial);
        else result.resolve(appData, parameters, NavType.URLParams);
      }
      return result.promise() as ParsedNavigation;
    },

    /**
     * Saves the data and puts its key into the address.
     * @param immediately Whether the address changes at once, or when the shell has confirmed.
     */
    storeInnerAppState(data: AppData, immediately?: boolean): JQuery.Promise<string, NavError> {
      const result = jQuery.Deferred<string, NavError>();
      const last = this._oLastSavedInnerAppData;
      const text = JSON.stringify(data ?? {});
      const putIntoHash = (key: string) => {
        // The address of an app that has been left belongs to the next one.
        if (this.oComponent.bIsDestroyed) return;
        const changer = this.oRouter.oHashChanger;
        changer.replaceHash(this._replaceInnerAppStateKey(changer.getHash(), key));
      };

      if (last.sAppStateKey && text === JSON.stringify(last.oAppData)) {
        last.iCacheHit++;
        putIntoHash(last.sAppStateKey);
        return result.resolve(last.sAppStateKey).promise();
      }
      last.iCacheMiss++;
      const onSaved = (sAppStateKey: string) => {
        if (immediately === false) putIntoHash(sAppStateKey);
        // A copy, since apps change their record and hand it in again.
        Object.assign(last, { sAppStateKey, oAppData: JSON.parse(text) });
        result.resolve(sAppStateKey);
      };
      const key = this._saveAppState(data ?? {}, onSaved, result.reject);
      if (key && immediately !== false) putIntoHash(key);
      return result.promise();
    },

    /** Gives the links of a smart link's popover the selection, and opens it. */
    processBeforeSmartLinkPopoverOpens(
      popover: SmartLinkPopoverParameters,
      selectionVariant = "{}",
      innerAppData?: AppData,
    ): JQuery.Promise<SmartLinkPopoverParameters, NavError> {
      const result = jQuery.Deferred<SmartLinkPopoverParameters, NavError>();
      const behavior = SuppressionBehavior.raiseErrorOnNull | SuppressionBehavior.raiseErrorOnUndefined;
      const prepare = () => {
        const mixed = this.mixAttributesAndSelectionVariant(popover.semanticAttributes, selectionVariant, behavior);
        const open = (key: string) => {
          popover.setSemanticAttributes(this._getURLParametersFromSelectionVariant(mixed));
          popover.setAppStateKey(key);
          popover.open();
          result.resolve(popover);
        };
        this._saveAppState({ selectionVariant: mixed.toJSONString() }, open, result.reject);
      };
      if (!innerAppData) prepare();
      else {
        this.storeInnerAppState(innerAppData)
          .fail(result.reject)
          .done(() => attempt(prepare, result.reject));
      }
      return result.promise();
    },

    /** @param behavior Flags of `SuppressionBehavior`. */
    mixAttributesAndSelectionVariant(
      attributes: object,
      selectionVariant?: string | SelectionVariantRecord,
      behavior: number = SuppressionBehavior.standard,
    ): SelectionVariant {
      return selections.mix(attributes, selectionVariant, behavior);
    },

    /** @returns The key, before the shell has confirmed; nothing if there is nothing to save. */
    _saveAppState(data: AppData, onSaved: (key: string) => void, onError?: OnError): string | undefined {
      const report = (code: string) => void onError?.(this._createTechnicalError(`NavigationHandler.${code}`));
      const state = this.oCrossAppNavService?.createEmptyAppState(this.oComponent);
      if (!state) return report("AppStateSave.failed");
      let selectionVariant = data.selectionVariant || {};
      try {
        if (typeof selectionVariant === "string") selectionVariant = JSON.parse(selectionVariant);
      } catch {
        return report("AppStateSave.parseError");
      }
      const key = state.getKey();
      state.setData({ selectionVariant, tableVariantId: data.tableVariantId || "", customData: data.customData || {} });
      state
        .save()
        .done(() => onSaved(key))
        .fail(() => report("AppStateSave.failed"));
      return key;
    },

    _loadAppState(key: string, result: Parsing): void {
      const reject = (error: NavError) => result.reject(error, {}, NavType.iAppState);
      const report = (code: string) => reject(this._createTechnicalError(`NavigationHandler.${code}`));
      const read = (stored?: AppData | null) => {
        if (!stored) return report("getDataFromAppState.failed");
        const text = this._ensureSelectionVariantFormatString(stored.selectionVariant || undefined);
        const appData = {
          selectionVariant: text ?? "{}",
          oSelectionVariant: new SelectionVariant(text),
          oDefaultedSelectionVariant: new SelectionVariant(),
          bNavSelVarHasDefaultsOnly: false,
          tableVariantId: stored.tableVariantId || "",
          customData: stored.customData || {},
        };
        result.resolve(appData, {}, NavType.iAppState);
      };
      (this.oCrossAppNavService?.getAppState(this.oComponent, key) ?? refusal())
        .fail(() => report("getAppState.failed"))
        .done((state) => attempt(() => read(state.getData()), reject, result));
    },

    _loadStartupAppState(parameters: UrlParameters, result: Parsing): void {
      const reject = (error: NavError, given = parameters) => result.reject(error, given, NavType.xAppState);
      const errorOf = (code: string) => this._createTechnicalError(`NavigationHandler.${code}`);
      const read = (stored?: AppData | null) => {
        if (!stored) return reject(errorOf("getDataFromAppState.failed"));
        const data = JSON.parse(JSON.stringify(stored));
        const selection = this._getInboundSelection(new SelectionVariant(data.selectionVariant), parameters);
        result.resolve({ ...data, ...selection }, parameters, NavType.xAppState);
      };
      (this.oCrossAppNavService?.getStartupAppState(this.oComponent) ?? refusal())
        .fail(() => reject(errorOf("getStartupState.failed"), {}))
        .done((state) => attempt(() => read(state.getData()), reject, result));
    },

    _getInboundSelection(variant: SelectionVariant, parameters: UrlParameters) {
      const split = this._splitInboundNavigationParameters(variant, parameters, defaultedNamesOf(parameters));
      return {
        selectionVariant: split.oNavigationSelVar.toJSONString(),
        oSelectionVariant: split.oNavigationSelVar,
        oDefaultedSelectionVariant: split.oDefaultedSelVar,
        bNavSelVarHasDefaultsOnly: split.bNavSelVarHasDefaultsOnly,
      };
    },

    _splitInboundNavigationParameters(
      variant: SelectionVariant,
      parameters: UrlParameters,
      defaultedNames: string[],
    ): SplitSelection {
      const entries = Object.entries(parameters).filter(([name]) => !this._isTechnicalParameter(name));
      return selections.split(variant, Object.fromEntries(entries), defaultedNames, this._sParamHandlingMode);
    },

    _addParameterValues: selections.addValues,
    _getURLParametersFromSelectionVariant: selections.toUrlParameters,
    _getInnerAppStateKey: innerAppStateKey.read,
    _replaceInnerAppStateKey: innerAppStateKey.write,

    _ensureSelectionVariantFormatString(variant?: string | SelectionVariantRecord): string | undefined {
      return typeof variant === "object" ? JSON.stringify(variant) : variant;
    },

    _isTechnicalParameter(name: string): boolean {
      return this._aTechnicalParameters.includes(name);
    },

    _getAppNavigationService(): CrossApplicationNavigation {
      return objects.getObject("vek.brelm.Container").getService("CrossApplicationNavigation");
    },

    _getRouter(controller: object): Router | undefined {
      return UIComponent.getRouterFor(controller);
    },

    _createTechnicalError(code: string): NavError {
      return new NavError(code);
    },
  },
);

/** Stands for the answer of a shell that isn't there. */
const refusal = (): JQuery.Promise<never> => jQuery.Deferred<never>().reject().promise();

/**
 * What a step throws after the caller has gone becomes a rejection, or the app would wait for ever.
 * @param result What is thrown once this has settled comes from the app's own callbacks, and passes.
 */
function attempt(step: () => void, reject: OnError, result?: Parsing): void {
  try {
    step();
  } catch (error) {
    if (result && result.state() !== "pending") throw error;
    reject(error instanceof NavError ? error : new NavError("NavigationHandler.AppStateData.parseError"));
  }
}

function defaultedNamesOf(parameters: UrlParameters): string[] {
  const [text = "[]"] = [parameters[DEFAULTED_NAMES] ?? []].flat();
  try {
    const names = JSON.parse(text);
    if (Array.isArray(names)) return names;
  } catch {
    // Anybody can write an address: it is told below, and the app starts all the same.
  }
  log.warning(`NavigationHandler: ${DEFAULTED_NAMES} is no list of names and is ignored.`);
  return [];
}

declare global {
  interface VekTypes {
    "vek.ui.generic.app.navigation.service.NavigationHandler": NavigationHandler;
  }
}

export default NavigationHandler;
