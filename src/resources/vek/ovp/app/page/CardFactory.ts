import type SmartFilterBar from "vek/ui/comp/smartfilterbar/SmartFilterBar";
import type ComponentContainer from "vek/ui/core/ComponentContainer";
import type UIComponent from "vek/ui/core/UIComponent";
import type ODataModel from "vek/ui/model/odata/v2/ODataModel";
import type Lifetime from "vek/ui/util/Lifetime";
import log from "vek.util.log";
import measure from "vek.util.measure";
import script from "vek.util.script";
import type { GlobalFilter } from "../../cards/generic/componentData";
import type { CardEntry } from "../configuration";
import type Main from "../Main.controller";
import cardReads from "./cardReads";
import isCardTemplate from "./isCardTemplate";

/** What cards know of the page's filter. */
const describeFilter = (bar: SmartFilterBar): GlobalFilter => ({
  getFilterDataAsString: () => bar.getDataSuiteFormat(),
  scope: {
    fieldsBeyond: (type) =>
      bar.getFilteringFields().flatMap(({ name, label }) => (cardReads.hasField(type, name) ? [] : label)),
    follow(listener) {
      bar.attachSearch(listener);
      return () => bar.detachSearch(listener);
    },
  },
});

const LOADING_CARD = "vek.ovp.cards.loading";

/** Puts components into the cards' containers: a loading card at once, the real one when all that it needs has come. */
export default class CardFactory {
  /** The loads of the classes, by template. */
  readonly classes: Record<string, Promise<unknown>> = Object.create(null);
  private readonly page: Main;
  private readonly lifetime: Lifetime;
  private readonly replaced = new Set<UIComponent>();

  constructor(page: Main, lifetime: Lifetime) {
    this.page = page;
    this.lifetime = lifetime;
    lifetime.own(() => this.destroyReplaced());
  }

  /** @param state "Error" says at once that the card cannot be loaded. */
  showLoading(card: CardEntry, state?: "Error"): void {
    const settings = { ...script.deepCopy(card.settings), ...(state && { state }) };
    this.place({ id: card.id, template: LOADING_CARD, settings });
  }

  loadClass(template: string): void {
    if (!template || template in this.classes) return;
    const id = `ovp:CardComponentLoad:${template}`;
    measure.start(id, "Card Component load", "ovp");
    this.classes[template] = vek.ui.component.load({ name: template, async: true });
    // A failure is told for each card that waits.
    Promise.allSettled([this.classes[template]]).then(() => measure.end(id));
  }

  /** Of several calls for one card the last counts. */
  async create(card: CardEntry): Promise<void> {
    const wish = this.lifetime.renew(`card ${card.id}`);
    const model = this.page.getView().getModel(card.model || undefined) as ODataModel | undefined;
    if (!model) return;
    const tellFailure = (error?: Error) => {
      log.error(`Can't load card with id:'${card.id}' and type:'${card.template}', reason:${error?.message ?? error}`);
      if (!wish.hasEnded) this.showLoading(card, "Error");
    };
    try {
      if (!cardReads.arePossible(model)) throw new Error(`Cards can't read the OData V4 model "${card.model}"`);
      const meta = model.getMetaModel();
      await Promise.all([
        meta?.loaded().catch((error: Error) => {
          tellFailure(error);
          return meta._pArrived;
        }),
        this.page.oGlobalFilterLodedPromise,
        this.classes[card.template],
      ]);
      if (wish.hasEnded) return;
      if (model.oAnnotations?.isIncomplete()) {
        // They say what the card shows. The meta model hears of them at the same time.
        const createAgain = () =>
          queueMicrotask(() => wish.hasEnded || model.oAnnotations.isIncomplete() || this.create(card));
        model.attachEvent("annotationsLoaded", createAgain);
        wish.own(() => model.detachEvent("annotationsLoaded", createAgain));
      }
      this.place(card, model);
    } catch (error) {
      tellFailure(error as Error);
    }
  }

  /** Also a card that is still on its way. */
  remove(cardId: string): void {
    this.lifetime.renew(`card ${cardId}`);
    const container = this.containerOf(cardId);
    const component = container?.getComponentInstance();
    container?.setComponent(null);
    component?.destroy();
  }

  place({ id, template, settings }: CardEntry, model?: ODataModel): void {
    const container = this.containerOf(id);
    if (!container) return;
    if (!isCardTemplate(template))
      return void log.error(`Could not create Card from '${template}' template. Card is not valid.`);
    measure.start(`ovp:CreateCard-${template}:${id}`, "Create Card", "ovp");
    const { page } = this;
    const bar = page.getGlobalFilter();
    const componentData = {
      ...(model && { model }),
      i18n: page.getView().getModel("@i18n"),
      cardId: id,
      settings,
      appComponent: page.getOwnerComponent(),
      mainComponent: page,
      ...(bar && { globalFilter: describeFilter(bar) }),
    };
    const component = vek.ui.component<UIComponent>({ name: template, componentData });
    const former = container.getComponentInstance();
    container.setComponent(component);
    // Not before its successor is drawn, nor in the middle of a handler of its own.
    if (former) this.replaced.add(former);
    this.lifetime.start("destroyReplaced", 0, () => this.destroyReplaced());
    measure.end(`ovp:CreateCard-${template}:${id}`);
  }

  private containerOf(cardId: string): ComponentContainer | undefined {
    return this.page.byId<ComponentContainer>(cardId);
  }

  private destroyReplaced(): void {
    for (const component of this.replaced) component.destroy();
    this.replaced.clear();
  }
}
