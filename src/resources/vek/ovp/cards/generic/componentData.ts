// Types only: what the page hands to a card, as far as cards use it.
import type Control from "vek/ui/core/Control";
import type View from "vek/ui/core/mvc/View";
import type { ResizeEvent } from "vek/ui/core/ResizeHandler";
import type Model from "vek/ui/model/Model";
import type { EntityType } from "vek/ui/model/odata/metadata/schema";
import type ODataModel from "vek/ui/model/odata/v2/ODataModel";
import type { CardSettings, PageConfiguration } from "../../app/configuration";

export interface DashboardMetrics {
  dashboardLayoutModel: {
    getCardById(id: string): { template: string; dashboardLayout: { autoSpan?: boolean } } | undefined;
  };
  getRowHeightPx(): number;
  isCardAutoSpan(id: string): boolean;
  getCardDomId(id: string): string;
  setAutoCardSpanHeight(event: ResizeEvent | null, id?: string, height?: number): void;
}

export interface AppComponent {
  getOvpConfig(): PageConfiguration | undefined;
  getDashboardLayoutUtil(): DashboardMetrics | undefined;
  getModel(name: string): Model | undefined;
}

export interface MainController {
  getView(): View;
  getLayout(): Control | undefined;
  isWaitingForFilter?(): boolean;
  refreshCards?(): void;
  recreateCard(tab: { cardId?: string; selectedKey: number }): void;
  _getOvplibResourceBundle(): Model | undefined;
}

export interface GlobalFilter {
  /** The filter bar's selection, as the JSON text of a selection variant. */
  getFilterDataAsString(): string;
  /** None on a page that an app has made by itself. */
  scope?: FilterScope;
}

export interface FilterScope {
  /** The labels of the fields that filter, and that an entity type does not have. */
  fieldsBeyond(type: EntityType): string[];
  /** Calls the listener after each search. @returns What ends that. */
  follow(listener: () => void): () => void;
}

export interface CardData {
  settings: CardSettings;
  /** A loading card has none. */
  model?: ODataModel;
  i18n?: Model;
  cardId?: string;
  appComponent?: AppComponent;
  mainComponent?: MainController;
  globalFilter?: GlobalFilter;
}
