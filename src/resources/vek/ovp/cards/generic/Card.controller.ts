/*
 * Runs a card from its first set-up to its end: it shows the state of the items, navigates, starts
 * actions and switches tabs. `onInit` makes the watch on the items, and `_onModelsSet` and each
 * rendering point it at the current binding; its reports come back through `_showItemsState`.
 * Clicks on header, items and buttons meet in `doNavigation` or `doAction`. An action's data waits
 * in `actionData` between the press, the parameters form and the call. Card types override members
 * such as `getCardItemsBinding` to supply what is theirs.
 */
import MessageToast from "vek/m/MessageToast";
import type Select from "vek/m/Select";
import type Text from "vek/m/Text";
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import type { VekEvent } from "vek/ui/base/Event";
import BusyIndicator from "vek/ui/core/BusyIndicator";
import type Control from "vek/ui/core/Control";
import Controller from "vek/ui/core/mvc/Controller";
import type UIComponent from "vek/ui/core/UIComponent";
import readAgain from "vek/ui/core/util/readAgain";
import NavError from "vek/ui/generic/app/navigation/service/NavError";
import type SelectionVariant from "vek/ui/generic/app/navigation/service/SelectionVariant";
import criticalActions from "vek/ui/generic/app/util/criticalActions";
import seenRecords from "vek/ui/generic/app/util/seenRecords";
import type Context from "vek/ui/model/Context";
import type JSONModel from "vek/ui/model/json/JSONModel";
import type ListBinding from "vek/ui/model/ListBinding";
import type { EntitySet, EntityType } from "vek/ui/model/odata/metadata/schema";
import type ODataMetaModel from "vek/ui/model/odata/ODataMetaModel";
import type ODataModel from "vek/ui/model/odata/v2/ODataModel";
import type { ControlEvent } from "vek.util.events";
import log from "vek.util.log";
import getText from "../../getText";
import type CardContentContainer from "../../ui/CardContentContainer";
import type CardMessage from "../../ui/CardMessage";
import CustomData from "../../ui/CustomData";
import type ActionUtils from "../ActionUtils";
import type { ActionInfo } from "../ActionUtils";
import AnnotationHelper from "../AnnotationHelper";
import type { CardLayout, CardProperties, FilterRecord, Template } from "../annotations/vocabulary";
import CommonUtils from "../CommonUtils";
import cardKinds from "../cardKinds";
import AutoSpan from "./AutoSpan";
import activates from "./activates";
import addresses from "./addresses";
import type askForParameters from "./askForParameters";
import type { CardData, GlobalFilter } from "./componentData";
import followKeyFigure from "./followKeyFigure";
import ItemsWatch, { type ItemsState } from "./ItemsWatch";
import navigationEntries, { type NavigationEntry } from "./navigationEntries";
import refreshAll from "./refreshAll";
import runAction from "./runAction";
import selection from "./selection";
import shell from "./shell";
import templates from "./templates";

type Item = Context | null | undefined;

interface Card extends Declared<typeof Card> {
  /**
   * Made in `onInit`; `_followItems` and `_readAgain` rely on it.
   */
  _oItems: ItemsWatch;
  /**
   * Undefined for a card whose height is not automatic.
   */
  _oAutoSpan?: AutoSpan;
  /** Of the action that was started last. */
  actionData?: ActionInfo;
}

const HEADER_BUSY_TIME = 1000;
const TOAST_TIME = 1000;

/** The settings of the card whose tab the user has switched: the card made from them next takes the focus. */
const switched = new WeakSet<object>();

/** The controller of every card. A card type's own members replace these; the life cycle hooks of both run. */
const Card = defineClass("vek.ovp.cards.generic.Card").extends(
  Controller,
  {},
  {
    onInit(): void {
      const view = this.getView();
      const header = this.byId<Control>("ovpCardHeader");
      // Mouse and keyboard lead to the same method. Both are attached here once, while the role
      // that announces the header as a link is added only when the card can navigate.
      header?.attachBrowserEvent("click", () => this.onHeaderClick());
      header?.addEventDelegate({ onkeydown: (event: ControlEvent) => activates(event) && this.onHeaderClick() });
      // Repeated after each rendering, since the labels are set on DOM elements that a rendering
      // may replace.
      this.byId("kpiNumberValue")?.addEventDelegate({ onAfterRendering: labelKeyFigure });
      // Bound to the view's lifetime, and made before anything can call `_followItems`.
      this._oItems = new ItemsWatch(view.lifetime, (state) => this._showItemsState(state));
      this._oAutoSpan = AutoSpan.start(view, this._getCardData());
    },

    /** The bindings exist from here on. A read may end before the card is first drawn. */
    _onModelsSet(): void {
      this._followItems();
      this._tellScope();
      followKeyFigure(this.byId<Control>("ovpKeyFigures"));
      // A card that leads nowhere gets neither the style class nor the link role.
      if (!this.checkNavigation()) return;
      const header = this.byId<Control>("ovpCardHeader");
      const { isLeftByHeader } = cardKinds.ofContent(this._getProperties());
      // Where only the header leaves the page, it alone is marked as navigable; otherwise the
      // whole card is.
      (isLeftByHeader ? header : this.getView())?.addStyleClass("vekOvpCardNavigable");
      // The tab index lets the keyboard reach the header, whose key handler is set in `onInit`.
      if (header) CustomData.addTo(header, { role: "link", tabindex: "0" });
    },

    onAfterRendering(): void {
      const { selectedKey } = this._getProperties();
      const tabs = this.byId<Select>("ovp_card_dropdown");
      // A rendering can come with a new binding, so the watch is pointed again.
      this._followItems();
      // The settings may hold the key as a number, but the select compares texts. This must
      // precede the label below, which reads the selected item.
      if (selectedKey) tabs?.setSelectedKey(String(selectedKey));
      this.byId("toolbar")
        ?.getDomRef()
        ?.setAttribute("aria-label", tabs?.getSelectedItem()?.getText() ?? "");
      // `delete` both asks and clears the mark, so the focus is taken at most once for each
      // switch.
      const isWanted = tabs?.getEnabled() && switched.delete(this._getCardData().settings);
      // The body is active when nothing else has the focus. If the user has moved on to another
      // control meanwhile, it keeps the focus.
      if (isWanted && document.activeElement === document.body) tabs?.focus();
    },

    // What card types ask for

    getModel(): ODataModel | undefined {
      // Undefined as long as the view has no default model; the getters for metadata, entity set
      // and entity type then give undefined too.
      return this.getView().getModel() as ODataModel | undefined;
    },

    getMetaModel(): ODataMetaModel | undefined {
      return this.getModel()?.getMetaModel();
    },

    getCardPropertiesModel(): JSONModel {
      return this.getView().getModel("ovpCardProperties") as JSONModel;
    },

    _getProperties(): CardProperties {
      return this.getCardPropertiesModel().getProperty("/");
    },

    /** For the annotation helpers, which are used to being called while a card is templated. */
    _createTemplate(): Template {
      const dataModel = this.getModel() as ODataModel;
      return templates.create({ ovpCardProperties: this.getCardPropertiesModel(), dataModel, _ovpCache: {} });
    },

    _getCardData(): CardData {
      return this.getOwnerComponent<UIComponent>().getComponentData();
    },

    getEntitySet(): EntitySet | undefined {
      // Turns a null answer into undefined, so callers have one case of absence to handle.
      return this.getMetaModel()?.getODataEntitySet(this._getProperties().entitySet ?? "") ?? undefined;
    },

    getEntityType(): EntityType | undefined {
      return this.getMetaModel()?.getODataEntityType(this.getEntitySet()?.entityType ?? "") ?? undefined;
    },

    getCardContentContainer(): CardContentContainer | undefined {
      return this.byId<CardContentContainer>("ovpCardContentContainer");
    },

    // The card's items

    getCardItemsBinding(): ListBinding | undefined {
      // The base card has no items. Card types with a list or chart return its binding here, and
      // the watch follows that.
      return undefined;
    },

    /** Keeps footer, key figure and message in step with the items' binding. To be called when that may be a new one. */
    _followItems(): void {
      this._oItems.follow(this.getCardItemsBinding());
    },

    _handleCountFooter(): void {
      // Footer and key figure are both brought up to date by the one watch, so this and
      // `_handleKPIHeader` do the same.
      this._followItems();
    },

    _handleKPIHeader(): void {
      this._followItems();
    },

    /** A failed read leaves the card in place, so that the page's next search can bring it back. */
    _showItemsState({ outcome, shown, total }: ItemsState): void {
      // Empty means a finished read with a total of 0; a read still under way has the outcome
      // "waiting" and does not count.
      const isEmpty = outcome === "read" && total === 0;
      const kinds = { waiting: "Loading", failed: "Error", forbidden: "Forbidden", read: isEmpty ? "Empty" : "None" };
      this._showMessage(kinds[outcome]);
      const figure = this.getView().getDomRef()?.querySelector<HTMLElement>(".vekOVPKpiHeaderVbox");
      // The key figure disappears when there is nothing to go with it. While the card is waiting
      // it stays visible.
      if (figure) figure.style.display = isEmpty || outcome === "failed" || outcome === "forbidden" ? "none" : "flex";
      // Until a read has succeeded, the footer keeps its last text.
      if (outcome !== "read") return;
      // With 5 of 20 records shown, the text is made from 5 and 20.
      const text = isEmpty ? getText("Count_Zero_Footer") : getText("Count_Footer", [shown, total]);
      // The label goes on the DOM element, which exists only once the text is rendered.
      this.byId<Text>("ovpCountFooter")?.setText(text).getDomRef()?.setAttribute("aria-label", text);
    },

    _showMessage(kind: string): void {
      const message = this.byId<CardMessage>("ovpCardMessage");
      // Set before the kind, so a message that offers another try already has something to call.
      if (message) message._fTryAgain = () => this._readAgain();
      message?.setKind(kind);
    },

    /** What has kept the items from coming has often kept the key figure, too. */
    _readAgain(): void {
      this._oItems.readAgain();
      // The inner call gives a function only if the binding can be read again; otherwise nothing
      // happens.
      readAgain(this.byId("ovpKeyFigures")?.getBinding("items"))?.();
    },

    /** One that cannot be shown leaves its place empty. */
    onPictureAnswer(event: VekEvent): void {
      // The error event sets the class and any other removes it, so a picture that loads later is
      // shown again.
      (event.getSource() as Control).toggleStyleClass("vekOvpNoPicture", event.getId() === "error");
    },

    /** Without a word, everything would pass for what the page filters by. */
    _tellScope(): void {
      const { globalFilter, cardId } = this._getCardData();
      const type = this.getEntityType();
      // A quick view in a stack shows a record of its stack, whose own head tells this.
      const reads = cardId || this.getCardItemsBinding();
      const scope = globalFilter?.scope;
      // Nothing is told without a scope, an entity type or data of the card's own, nor for kinds
      // of card that do not want it.
      if (!scope || !type || !reads || !cardKinds.ofContent(this._getProperties()).tellsScope) return;
      const show = () => {
        // Fields the page filters by but this entity type lacks. With none of them the text is
        // hidden.
        const fields = scope.fieldsBeyond(type);
        this.byId<Text>("ovpScope")
          ?.setVisible(fields.length > 0)
          .setText(getText("notFilteredBy", [fields.join(", ")]));
      };
      // Later changes of the scope call `show` again until the view's lifetime ends; the call
      // below covers the state as it is now.
      this.getView().lifetime.own(scope.follow(show));
      show();
    },

    // What the user does

    changeSelection(): void {
      const { cardId, mainComponent, settings } = this._getCardData();
      // The keys count from 1 and the tabs from 0: key "2" takes `tabs[1]`. Without a selected key
      // the result is NaN, which finds no tab and adds no settings.
      const selectedKey = Number.parseInt(this.byId<Select>("ovp_card_dropdown")?.getSelectedKey() ?? "", 10);
      // Marked before the card is recreated, because this controller may not outlast that call.
      // The new card finds the mark only through the same settings object.
      switched.add(settings);
      // The tab's settings are spread last and win over the values before them.
      mainComponent?.recreateCard({ cardId, selectedKey, ...this._getProperties().tabs?.[selectedKey - 1] });
    },

    onHeaderClick(): void {
      // Shown without delay, as feedback while the target is being opened.
      BusyIndicator.show(0);
      // This outlives the card, which goes with its page.
      setTimeout(() => BusyIndicator.hide(), HEADER_BUSY_TIME);
      this.doNavigation(this.getView().getBindingContext());
    },

    /** An item leads where its own records do, or else where the card does. */
    _navigateFromItem(event: VekEvent, given?: string): void {
      const term = given ?? this._getProperties().annotationPath;
      // A list's event names the pressed item in a parameter; for other controls, the source
      // itself is the item.
      const item = ((event.getParameter("listItem") ?? event.getSource()) as Control).getBindingContext();
      // If the item has no entry of its own, the second argument is undefined and `doNavigation`
      // falls back to the card's first entry.
      this.doNavigation(item, this.getEntityNavigationEntries(item, term)[0]);
    },

    // Navigation

    checkNavigation(): 0 | 1 {
      // Without an entity type there are no annotations to search, and the answer is 0.
      const card = this.getEntityType() && this._getProperties();
      return card && navigationEntries.recordsUnder(card, navigationEntries.ownTermOf(card)).length ? 1 : 0;
    },

    getEntityNavigationEntries(item?: Item, term?: string): NavigationEntry[] {
      // The card's default term is the first in its comma-separated identification path: "A,B"
      // gives "A". A term handed in takes precedence.
      const card = this.getEntityType() && this._getProperties();
      return card
        ? navigationEntries.under(card, term ?? card.identificationAnnotationPath?.split(",")[0] ?? "", item)
        : [];
    },

    doNavigation(item?: Item, given?: NavigationEntry): void {
      const entry = given ?? this.getEntityNavigationEntries(item)[0];
      // An entry of any other type, or none at all, does nothing.
      if (entry?.type === navigationEntries.URL) this.doNavigationWithUrl(item, entry);
      if (entry?.type === navigationEntries.INTENT) this.doIntentBasedNavigation(item, entry, false);
    },

    doNavigationWithUrl(item: Item, { url = "" }: NavigationEntry): void {
      // A URL may stand for an app in the shell. It is then opened as an intent with the card's
      // filters; any other URL goes to a new window.
      const intent = shell.intentOf(url);
      if (intent) this.doIntentBasedNavigation(item, intent, true);
      else addresses.openInNewWindow(url);
    },

    doIntentBasedNavigation(item: Item, intent: NavigationEntry | undefined, isFromUrl?: boolean): void {
      const handler = CommonUtils.getNavigationHandler();
      // Outside an environment with a navigation handler, a click has no effect.
      if (!handler || !intent) return;
      try {
        const { oldSelectionVariant, newSelectionVariant } = this._getEntityNavigationParameters(item?.getObject());
        const { semanticObject = "", action = "" } = intent;
        // An intent from a URL goes through the shell's check for support, which takes the
        // selection as an object and not as text.
        if (isFromUrl) shell.openIfSupported(intent, JSON.parse(newSelectionVariant ?? "{}"));
        else
          handler.navigate(
            semanticObject,
            action,
            newSelectionVariant,
            { selectionVariant: oldSelectionVariant },
            tellRefusal,
          );
      } catch (error) {
        // Only refusals of the navigation service become a message; any other error is a
        // programming matter and goes on to the caller.
        if (!(error instanceof NavError)) throw error;
        tellRefusal(error);
      }
    },

    _getEntityNavigationParameters(entity?: Record<string, unknown>): {
      oldSelectionVariant: string;
      newSelectionVariant: string | null;
    } {
      const { globalFilter } = this._getCardData();
      const filters = AnnotationHelper.getCardFilters(this.getCardPropertiesModel());
      if (filters[0]?.path) filters[0].path = filters[0].path.replace("/", ".");
      // Adds the values of the clicked record to the page's and the card's filters. Without an
      // entity, the filters stand alone.
      const mixed = CommonUtils.getNavigationHandler()?.mixAttributesAndSelectionVariant(
        selection.attributesOf(this.getEntityType(), entity ?? undefined),
        this._buildSelectionVariant(globalFilter, filters).toJSONString(),
      );
      // The old variant has just the page's filters and is handed over as the state to come back
      // to. The new one is what the target receives, and is null if there is no navigation
      // handler.
      return {
        oldSelectionVariant: selection.build(globalFilter, []).toJSONString(),
        newSelectionVariant: mixed?.toJSONString() ?? null,
      };
    },

    _buildSelectionVariant(globalFilter: GlobalFilter | undefined, filters: FilterRecord[]): SelectionVariant {
      return selection.build(globalFilter, filters, this.getEntityType());
    },

    // Actions

    onActionPress(event: VekEvent): void {
      const button = event.getSource() as Control;
      const [item, action] = [button.getBindingContext(), this._getActionObject(button)];
      // Buttons that are not actions navigate. An action needs a record: without a binding
      // context, the press does nothing.
      if (!action.type?.includes("DataFieldForAction")) this.doNavigation(item, action);
      else if (item) this.doAction(item, action, button);
    },

    _getActionObject(control: Control): NavigationEntry {
      // The fragment has put the fields of the entry on the button as custom data; this puts them
      // together again.
      return Object.fromEntries(control.getCustomData().map((entry) => [entry.getKey(), entry.getValue()]));
    },

    /** @param source What the user has pressed; without it, the card. */
    async doAction(item: Context, action: NavigationEntry, source?: Control): Promise<void> {
      // Only now: its form can need a field of any kind, and few openings of a page lead to one.
      const utils = vek.ui.requireSync("vek/ovp/cards/ActionUtils") as typeof ActionUtils;
      const data = utils.getActionInfo(item, action, this.getEntityType());
      // Kept on the controller because the form and `_callFunction` read it from there. The next
      // action replaces it.
      this.actionData = data;
      // Three ways on: without a function import the action ends in the log, with parameters the
      // form opens, and otherwise the call starts directly. A critical action without parameters
      // first asks the user and is dropped on a refusal.
      if (!data) log.error(`The service has no function import for the action ${action.action}`);
      else if (data.allParameters.length) this._loadParametersForm();
      else if (
        !criticalActions.includes(data.oFunctionImport) ||
        (await criticalActions.ask(data.sFunctionLabel, [item]))
      )
        this._callFunction(undefined, source);
    },

    _loadParametersForm(): void {
      const { actionData } = this;
      const ask = vek.ui.requireSync("vek/ovp/cards/generic/askForParameters") as typeof askForParameters;
      // The form calls back with the values entered and gets the promise of `_callFunction`, which
      // tells it whether the action has succeeded.
      if (actionData) ask(actionData, this.getView(), (...given) => this._callFunction(...given));
    },

    /** @returns Whether the action has succeeded. */
    async _callFunction(values?: Record<string, unknown>, source?: Control): Promise<boolean> {
      const { actionData } = this;
      if (!actionData) return false;
      const { oContext, oFunctionImport, eTag } = actionData;
      // The record's own model, which holds the data the action changes.
      const model = oContext.getModel() as ODataModel;
      const { mainComponent } = this._getCardData();
      // `runAction` receives the request as a function and supplies the two callbacks that end it.
      // Its result is the answer to the caller, and `tellOutcome` shows the user a toast.
      return runAction(
        source ?? this.getView(),
        ({ success, error }) =>
          model.callFunction(`/${oFunctionImport.name}`, {
            method: oFunctionImport.httpMethod,
            urlParameters: values,
            batchGroupId: "Changes",
            changeSetId: "Changes",
            eTag,
            success(...answer) {
              // The refresh is started before success is reported.
              refreshAll(model, mainComponent);
              success(...answer);
            },
            async error(failure) {
              // Awaited, so the failure is reported only after the record's renewal has ended.
              await seenRecords.renew(oContext, failure);
              error(failure);
            },
          }),
        tellOutcome,
      );
    },

    // Size and end

    /** The page has given the card a size: it no longer follows its content. */
    resizeCard(layout: CardLayout): void {
      log.info(JSON.stringify(layout));
      // Otherwise the next change of content would overwrite the height that the layout has just
      // been given.
      this._oAutoSpan?.stopFollowing();
    },

    /** Puts a card that says so in the place of this one, which cannot work. */
    setErrorState(): void {
      const component = this.getOwnerComponent<UIComponent>();
      const { category, title, description, subTitle, entitySet } = this._getProperties();
      // Only what the replacement needs to show its header, with the state that turns the loading
      // card into an error card.
      const settings = { category, title, description, subTitle, entitySet, state: "Error" };
      const componentData = { model: this.getModel(), i18n: this._getCardData().i18n, settings };
      const container = component.oContainer;
      // A component that sits in no container cannot be replaced, so it stays.
      if (!container) return;
      container.setComponent(vek.ui.component({ name: "vek.ovp.cards.loading", componentData }));
      // Destroyed in a later task, since this code still runs inside the component and the
      // container must first have let go of it.
      setTimeout(() => component.destroy());
    },

    onExit(): void {
      this.exit();
    },

    exit(): void {
      // Ends the resize handler that `onInit` has registered; without this it would outlive the
      // card.
      this._oAutoSpan?.stopFollowing();
    },
  },
);

function labelKeyFigure({ srcControl }: ControlEvent): void {
  // A key figure that is not rendered has no DOM element, and the loop then runs over an empty
  // list.
  for (const part of srcControl?.getDomRef()?.querySelectorAll(".vekMNCValueScr, .vekMNCScale") ?? []) {
    part.setAttribute("aria-label", part.textContent ?? "");
  }
}

function tellRefusal(error: NavError): void {
  // The error code goes to the log, while the user sees the same toast as for a failed action.
  log.warning("A card could not navigate", error.getErrorCode(), "vek.ovp.cards");
  tellOutcome(false);
}

function tellOutcome(hasSucceeded: boolean): void {
  const text = getText(hasSucceeded ? "Toast_Action_Success" : "Toast_Action_Error");
  MessageToast.show(text, { duration: TOAST_TIME });
}

declare global {
  interface VekTypes {
    "vek.ovp.cards.generic.Card": Card;
  }
}

export default Card;
