import log from "vek.util.log";
import grids, {
  type Area,
  type CardLayout,
  type Cell,
  type Grid,
  type GridCard,
  type LayoutVariant,
  type Spans,
  type VariantSet,
} from "./dashboard/grid";
import moves from "./dashboard/moves";
import variants from "./dashboard/variants";

/** The page's model "ui". */
export interface PageModel {
  getProperty(path: string): unknown;
}

/** The grid behind the dashboard, in cells: where each card stands, with one variant for each column count. */
export default class DashboardLayoutModel {
  readonly uiModel: PageModel;
  /** The page's own card entries, which get a `dashboardLayout`. Empty until the first build. */
  aCards: GridCard[] = [];
  iColCount = 0;
  oLayoutVars: VariantSet | undefined;
  oCurrLayoutVar: LayoutVariant | undefined;
  sManifestLayoutsJSON: string | undefined;
  /** No variant is known: the next build places the cards in sequence. */
  bSequenceLayout = true;
  private undoPoint = new Map<GridCard, CardLayout>();

  constructor(uiModel: PageModel) {
    this.uiModel = uiModel;
  }

  private get grid(): Grid {
    return { cards: this.aCards, columns: this.iColCount };
  }

  getCards(colCount: number): GridCard[] {
    if (colCount !== this.iColCount) this.build(colCount);
    return this.aCards;
  }

  getCardById(id: string): GridCard | undefined {
    return this.aCards.find((card) => card.id === id);
  }

  getCardsByGrid(area: Area, skippedId?: string): GridCard[] {
    return grids.cardsIn(this.grid, area, skippedId);
  }

  getCardByGridPos(cell: Cell): GridCard | undefined {
    return grids.cardAt(this.grid, cell);
  }

  /** What is in force so far does not shape the next build. */
  setLayoutVars(set: VariantSet): void {
    this.oLayoutVars = set;
    this.oCurrLayoutVar = undefined;
    this.bSequenceLayout = Object.keys(set).length === 0;
  }

  setManifestLayoutsJSON(text: string): void {
    this.sManifestLayoutsJSON = text;
  }

  getLayoutVariants4Pers(): VariantSet {
    if (this.oCurrLayoutVar) this._updateCurrentLayoutVariant();
    return structuredClone(this.oLayoutVars ?? {});
  }

  /** Forgets all variants but the manifest's. */
  _readVariants(): void {
    this.sManifestLayoutsJSON ??= JSON.stringify(this.uiModel.getProperty("/dashboardLayout") ?? {});
    this.setLayoutVars(variants.fromManifest(JSON.parse(this.sManifestLayoutsJSON)));
  }

  /** Places the cards anew, also for the column count in force. */
  build(colCount: number): void {
    this.iColCount = colCount;
    // The list is sorted over and over, while the page's own has to keep the manifest's order.
    if (this.aCards.length === 0) this.aCards = [...((this.uiModel.getProperty("/cards") as GridCard[]) ?? [])];
    if (!this.oLayoutVars) this._readVariants();
    const set = this.oLayoutVars as VariantSet;
    const id = variants.idFor(colCount);
    if (!set[id]) {
      variants.placeInSequence(
        this.grid,
        this.bSequenceLayout ? undefined : (this.oCurrLayoutVar ?? baseIn(set, colCount)),
      );
      set[id] = variants.extract(this.grid, "auto");
      this.bSequenceLayout = false;
    }
    this._setCardsLayoutFromVariant(set[id]);
    grids.sort(this.aCards, "column");
  }

  /** @returns The cards whose places may have changed; the card alone if it does not fit there. */
  moveCardToGrid(id: string, cell: Cell, pushHorizontal?: boolean, entry?: GridCard, isInternal?: boolean): GridCard[] {
    if (!isInternal) this._registerChange();
    const card = entry ?? this.getCardById(id);
    if (!card) return [];
    if (cell.column < 1 || cell.column + card.dashboardLayout.colSpan - 1 > this.iColCount) return [card];
    const affected = moves.move(this.grid, card, cell, pushHorizontal ? "column" : "row");
    return isInternal ? affected : this.condenseCardArray([...affected, ...this.condenseEmptyRows()]);
  }

  /** @param isManual The user has chosen the size, so the card stops following its content. */
  resizeCard(id: string, spans: Spans, isManual?: boolean): { resizeCard?: GridCard; affectedCards: GridCard[] } {
    this._registerChange();
    const card = this.getCardById(id);
    if (!card) return { affectedCards: [] };
    const place = card.dashboardLayout;
    const colSpan = Math.max(Math.min(spans.colSpan, this.iColCount - place.column + 1), 1);
    const rowSpan = Math.max(spans.rowSpan, 1);
    if (!place.visible || (colSpan === place.colSpan && rowSpan === place.rowSpan)) {
      return { resizeCard: card, affectedCards: [] };
    }
    if (isManual && place.autoSpan) place.autoSpan = false;
    const pushed = moves.resize(this.grid, card, { colSpan, rowSpan });
    return { resizeCard: card, affectedCards: this.condenseCardArray([...pushed, ...this.condenseEmptyRows()]) };
  }

  /** In every variant. A card that comes back stands at the end. */
  updateCardVisibility(changes: { id: string; visibility: boolean }[]): void {
    const current = this._updateCurrentLayoutVariant();
    for (const variant of Object.values(this.oLayoutVars ?? {})) {
      for (const { id, visibility } of changes) {
        const entry = variants.entryOf(variant, id);
        if (entry?.visible === false && visibility) Object.assign(entry, { col: 0, row: 0 });
        if (entry) entry.visible = visibility;
      }
    }
    this._setCardsLayoutFromVariant(current);
    this.condenseEmptyRows();
  }

  undoLastChange(): void {
    for (const [card, former] of this.undoPoint) Object.assign(card.dashboardLayout, { autoSpan: undefined }, former);
    this._updateCurrentLayoutVariant();
  }

  validateGrid(repair?: boolean): boolean {
    const misplaced = grids.findMisplaced(this.grid);
    if (misplaced.length === 0 || !repair) return misplaced.length === 0;
    for (const card of misplaced) grids.displaceToEnd(this.grid, card);
    this.condenseEmptyRows();
    log.info("DashboardLayout: invalid grid repaired");
    return true;
  }

  /** @returns The visible cards, in reading order. */
  condenseEmptyRows(): GridCard[] {
    const shown = grids.condense(this.grid);
    this._updateCurrentLayoutVariant();
    return shown;
  }

  condenseCardArray(cards: GridCard[]): GridCard[] {
    return [...new Set(cards)];
  }

  extractCurrentLayoutVariant(): LayoutVariant {
    return variants.extract(this.grid, this.oCurrLayoutVar?.__ovpDBLVarSource);
  }

  private _setCardsLayoutFromVariant(variant: LayoutVariant): void {
    this.oCurrLayoutVar = variant;
    if (variants.apply(this.grid, variant)) this.condenseEmptyRows();
    this.validateGrid(true);
  }

  private _updateCurrentLayoutVariant(): LayoutVariant {
    const id = this.oCurrLayoutVar?.id;
    this.oCurrLayoutVar = { ...(id && { id }), ...this.extractCurrentLayoutVariant() };
    if (this.oLayoutVars) this.oLayoutVars[variants.idFor(this.iColCount)] = this.oCurrLayoutVar;
    return this.oCurrLayoutVar;
  }

  private _registerChange(): void {
    this.undoPoint = new Map(this.aCards.map((card) => [card, { ...card.dashboardLayout }]));
  }
}

/** The variant of the nearest smaller column count, or else the first. */
function baseIn(set: VariantSet, colCount: number): LayoutVariant | undefined {
  for (let count = colCount; count > 0; count--) if (set[variants.idFor(count)]) return set[variants.idFor(count)];
  return Object.values(set)[0];
}
