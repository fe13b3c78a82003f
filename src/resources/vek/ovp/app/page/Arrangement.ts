/*
 * Keeps a page's card list in step with the manifest, the stored state and the layout's live
 * content. The constructor reads the layout as the base for a reset, then merges the stored state
 * over it. With a dashboard layout the places in that layout's model are merged and stored,
 * otherwise the card list itself. Changes from another window are merged against the last known
 * state and come back as a list, which takes effect in the layout's content through show.
 */
import type Control from "vek/ui/core/Control";
import type JSONModel from "vek/ui/model/json/JSONModel";
import DashboardLayout from "../../ui/DashboardLayout";
import type { VariantSet } from "../../ui/dashboard/grid";
import variants from "../../ui/dashboard/variants";
import type EasyScanLayout from "../../ui/EasyScanLayout";
import type { CardVisibility } from "../configuration";
import type Main from "../Main.controller";
import arrangements, { type StoredArrangement } from "./arrangements";
import mergeDashboards from "./mergeDashboards";

/** The order and visibility of the page's cards, and what the layout shows of it. */
export default class Arrangement {
  cards: CardVisibility[] = [];
  /** What a reset goes back to. */
  manifestCards: CardVisibility[] = [];
  /** Only on a page with that layout. */
  readonly dashboard: DashboardLayout | undefined;
  /** The cards as they were last read or stored. */
  private known: CardVisibility[];
  private knownPlaces: VariantSet | undefined;
  private readonly page: Main;
  private readonly layout: EasyScanLayout | DashboardLayout;

  /** Lays what is stored over the layout's content, which is in the manifest's order. */
  constructor(page: Main, stored: StoredArrangement | null) {
    this.page = page;
    this.layout = page.getLayout();
    this.dashboard = this.layout instanceof DashboardLayout ? this.layout : undefined;
    // Has to come before the merge. The card list is still empty here, so selected tabs come from
    // the manifest's settings alone.
    this.manifestCards = this.readLayout();
    this.cards = this.dashboard
      ? this.mergeDashboard(this.dashboard, stored)
      : arrangements.mergeCards(this.manifestCards, stored);
    this.known = this.cards;
    this.knownPlaces = this.dashboard?.getLayoutDataJSON();
  }

  /** The cards with what another window has stored meanwhile; nothing where the page shows that already. */
  takeUp(stored: StoredArrangement | null): CardVisibility[] | undefined {
    if (this.dashboard) return this.takeUpPlaces(this.dashboard, stored);
    const own = this.readLayout();
    // The last known state is the base against which this window's own changes and the stored ones
    // are told apart.
    const cards = arrangements.mergeChanges(this.known, own, arrangements.mergeCards(this.manifestCards, stored));
    this.known = cards;
    return arrangements.areSame(cards, own) ? undefined : cards;
  }

  /** The layout's content as it stands. */
  readLayout(): CardVisibility[] {
    return this.layout.getContent().map((container) => {
      const id = this.page._getCardId(container.getId());
      // The key in the manifest settings wins over the one in the list: with 2 there and 3 in the
      // list, the result is 2.
      const selectedKey = this.page._getCardFromManifest(id)?.settings.selectedKey ?? this.find(id)?.selectedKey;
      return { id, visibility: container.getVisible(), ...(selectedKey && { selectedKey }) };
    });
  }

  toStored(): StoredArrangement {
    return this.dashboard ? { dashboardLayout: this.dashboard.getLayoutDataJSON() } : { cards: this.readLayout() };
  }

  find(id: string): CardVisibility | undefined {
    return this.cards.find((card) => card.id === id);
  }

  /** Refills the layout. */
  show(cards = this.cards): void {
    this.cards = cards;
    // Covers the whole cards model, so a card that the list lacks is passed on as hidden. The
    // lookup needs the new list to be set already.
    const all = this.page._getCardsModel().map(({ id }) => ({ id, visibility: !!this.find(id)?.visibility }));
    this.dashboard?.getDashboardLayoutUtil().updateCardVisibility(all);
    this.publishPlaces();
    this.layout.removeAllContent();
    for (const { id, visibility } of cards) {
      const container = this.page.byId<Control>(id);
      if (container) this.layout.addContent(container.setVisible(visibility));
    }
  }

  /** For good: no reset brings them back. */
  drop(ids: string[]): void {
    const isKept = ({ id }: CardVisibility) => !ids.includes(id);
    this.manifestCards = this.manifestCards.filter(isKept);
    // Refills the layout without these cards before their containers are destroyed below.
    this.show(this.cards.filter(isKept));
    for (const id of ids) this.page.byId(id)?.destroy();
  }

  /** Cards take the size that they start with from the model "ui". */
  publishPlaces(): void {
    const cards = this.dashboard?.getDashboardLayoutModel().aCards;
    const places = cards?.map(({ id, dashboardLayout }) => [id, { ...dashboardLayout }]);
    if (places) this.getUiModel().setProperty("/initialDashboardLayout", [Object.fromEntries(places)]);
  }

  private takeUpPlaces(dashboard: DashboardLayout, stored: StoredArrangement | null): CardVisibility[] | undefined {
    const own = dashboard.getLayoutDataJSON();
    const theirs = arrangements.mergeDashboard(this.manifestCards, this.manifestPlaces, stored).set;
    const merged = mergeDashboards(this.knownPlaces ?? {}, own, theirs);
    this.knownPlaces = merged;
    const model = dashboard.getDashboardLayoutModel();
    const id = variants.idFor(model.iColCount);
    // The layout's model gets its own copy, so that later changes there don't alter the base of
    // the next merge.
    const set = structuredClone(merged);
    // Compared by identity, hence with the merged set and not the clone, whose variants are new
    // objects. If the current column count keeps this window's own variant, nothing is laid out
    // again, yet the model still receives the merged variants for other column counts.
    if (merged[id] === own[id]) {
      model.oLayoutVars = set;
      return undefined;
    }
    model.setLayoutVars(set);
    dashboard.getDashboardLayoutUtil().buildLayout(dashboard._getWidth());
    // A card without an entry counts as shown; it takes an explicit false to hide it.
    const isShown = (cardId: string) => variants.entryOf(merged[id], cardId)?.visible !== false;
    return this.cards.map((card) => ({ ...card, visibility: isShown(card.id) }));
  }

  private get manifestPlaces(): VariantSet {
    return variants.fromManifest(this.getUiModel().getProperty("/dashboardLayout"));
  }

  private mergeDashboard(dashboard: DashboardLayout, stored: StoredArrangement | null): CardVisibility[] {
    const manifestSet = this.manifestPlaces;
    const { set, cards } = arrangements.mergeDashboard(this.manifestCards, manifestSet, stored);
    // From here on a reset goes back to the manifest's places with nothing stored. The merge above
    // still needed the cards as read from the layout.
    this.manifestCards = arrangements.mergeDashboard(this.manifestCards, manifestSet).cards;
    dashboard.getDashboardLayoutModel().setManifestLayoutsJSON(JSON.stringify(manifestSet));
    dashboard.getDashboardLayoutModel().setLayoutVars(set);
    dashboard.getDashboardLayoutUtil().buildLayout(dashboard._getWidth());
    return cards;
  }

  private getUiModel(): JSONModel {
    return this.page.getView().getModel("ui") as JSONModel;
  }
}
