import MessageBox from "vek/m/MessageBox";
import type SmartFilterBar from "vek/ui/comp/smartfilterbar/SmartFilterBar";
import NavigationHandler, {
  type NavigationAppData,
  type ParsedNavigation,
} from "vek/ui/generic/app/navigation/service/NavigationHandler";
import SelectionVariant from "vek/ui/generic/app/navigation/service/SelectionVariant";
import type ODataModel from "vek/ui/model/odata/v2/ODataModel";
import type Lifetime from "vek/ui/util/Lifetime";
import log from "vek.util.log";
import measure from "vek.util.measure";
import CommonUtils from "../../cards/CommonUtils";
import getText from "../../getText";
import type Main from "../Main.controller";
import cardReads from "./cardReads";

/** Connects the filter bar with the navigation that has opened the page, and with the cards' models. */
export default class GlobalFilter {
  /** The mandatory fields are filled and a search has run. Nothing on a page without a filter bar. */
  readonly ready: Promise<void> | undefined;
  readonly models: Record<string, ODataModel> = {};
  /** Until it is ready. */
  isWaiting = false;
  /** Since the last search: the filter, or perhaps the figures that the user asks for anew or a card failed to read. */
  hasChanged = false;
  navigationHandler: NavigationHandler | undefined;
  private readonly page: Main;
  private readonly bar: SmartFilterBar | undefined;
  private readonly lifetime: Lifetime;
  private parsed: ParsedNavigation | undefined;
  /** The selection that a return to the page's address brings back. */
  private kept: string | undefined;
  private declareReady = () => {};

  constructor(page: Main, lifetime: Lifetime) {
    const bar = page.getGlobalFilter();
    this.page = page;
    this.bar = bar;
    this.lifetime = lifetime;
    measure.start("ovp:GlobalFilter", "Main Controller init -> Global Filter loaded", "ovp");
    // The cards' authorization is checked with the handler, which may be before the filter bar has started.
    this.createNavigationHandler();
    if (!bar) {
      this.parseNavigation();
      measure.end("ovp:GlobalFilter");
      return;
    }
    this.isWaiting = true;
    this.ready = new Promise<void>((resolve) => {
      this.declareReady = resolve;
    }).then(() => {
      this.isWaiting = false;
      measure.end("ovp:GlobalFilter");
    });
    bar.attachInitialise(() => {
      // From now on the address names the view.
      bar.getSmartVariant()?.attachSave(() => this.keep(bar.getDataSuiteFormat()));
      this.parseNavigation();
      // With a variant, the work follows its loading.
      if (!bar.getCurrentVariantId()) this.start();
    });
    bar.attachAfterVariantLoad(() => this.start());
    bar.attachFilterChange(() => page.onGlobalFilterChange());
    bar.attachSearch((event) => {
      if (event.getParameter("isUsers")) page.onGlobalFilterChange();
      this.keep(bar.getDataSuiteFormat());
      this.declareReady();
      page.onGlobalFilterSearch();
    });
  }

  /** Searches, if the mandatory fields are filled. */
  verify(): boolean {
    return !!this.bar?.validateMandatoryFields() && this.bar.search();
  }

  /** From now on the model's reads are filtered, and a search refreshes it. */
  register(name: string | undefined): void {
    const model = name ? (this.page.getView().getModel(name) as ODataModel | undefined) : undefined;
    if (!name || !model || !cardReads.arePossible(model) || Object.hasOwn(this.models, name)) return;
    const { bar } = this;
    if (bar && model.oMetadata && !Object.values(this.models).includes(model)) {
      this.lifetime.own(cardReads.narrow(model, () => bar.getFilters()));
      const onFailure = () => this.page.onGlobalFilterChange();
      model.attachRequestFailed(onFailure);
      this.lifetime.own(() => model.detachRequestFailed(onFailure));
    }
    this.models[name] = model;
  }

  /** All models read again, in one group of requests. */
  refreshIfChanged(): void {
    if (!this.hasChanged) return;
    this.hasChanged = false;
    this.refresh();
  }

  /** @param force Also shows anew what has stayed as it was. */
  refresh(force = false): void {
    const groupId = `ovp-${Date.now()}`;
    for (const model of new Set(Object.values(this.models))) model.refresh(force, false, groupId);
  }

  private createNavigationHandler(): void {
    const handler = new NavigationHandler(this.page);
    this.navigationHandler = handler;
    CommonUtils.enable(this.page, handler);
    this.lifetime.own(() => {
      if (CommonUtils.getNavigationHandler() === handler) CommonUtils.enable(undefined, undefined);
      handler.destroy();
    });
  }

  private parseNavigation(): void {
    this.parsed = this.navigationHandler?.parseNavigation();
  }

  /** The navigation counts once: a variant that the user chooses later is not overwritten by it. */
  private start(): void {
    const verify = () => {
      if (this.lifetime.hasEnded) return;
      if (this.verify()) this.declareReady();
      // The field that is still to be filled in must be in sight.
      else if (!this.bar?.getVisible()) this.page.toggleFilterBar();
    };
    const { parsed } = this;
    this.parsed = undefined;
    if (!parsed) return void verify();
    parsed
      .done((data, _parameters, type) => type === "iAppState" && !this.lifetime.hasEnded && this.restore(data))
      .fail(() => this.lifetime.hasEnded || this.tellLoss())
      .always(() => {
        this.kept ??= this.bar?.getDataSuiteFormat();
        verify();
      });
  }

  /** The address may come from somebody else, or from another day. Nobody must take all figures for the filtered ones. */
  private tellLoss(): void {
    log.error("Could not parse navigation variant from URL");
    MessageBox.information(getText("filterGoneHint"), { title: getText("filterGone") });
  }

  /** Puts what has been applied into the address, where it is found whatever leads away: a link, a reload. */
  private keep(selectionVariant: string): void {
    const handler = this.navigationHandler;
    if (selectionVariant === this.kept || !handler?.oCrossAppNavService) return;
    this.kept = selectionVariant;
    handler
      .storeInnerAppState({ selectionVariant })
      .fail((error) => log.error("The page's filter could not be stored", error.getErrorCode(), "vek.ovp.app"));
  }

  /** The selection with which the user has left the page. */
  private restore({ selectionVariant: text }: NavigationAppData): void {
    const { bar } = this;
    if (!bar || !text) return;
    const isUsers = this.hasChanged;
    const selection = new SelectionVariant(text);
    for (const name of [...selection.getParameterNames(), ...selection.getSelectOptionsPropertyNames()]) {
      bar.addFieldToAdvancedArea(name);
    }
    if (isUsers) return;
    bar.clearVariantSelection();
    bar.setCurrentVariantId(JSON.parse(text).SelectionVariantID);
    const ofVariant = bar.getDataSuiteFormat();
    bar.setDataSuiteFormat(text, true);
    bar.getSmartVariant()?.currentVariantSetModified(bar.getDataSuiteFormat() !== ofVariant);
    // The service may have dropped a field since. What belongs to the view, the bar has told of itself.
    const known = new SelectionVariant(bar.fetchVariant().selection).getPropertyNames();
    if (selection.getPropertyNames().some((name) => !known.includes(name))) this.tellLoss();
  }
}
