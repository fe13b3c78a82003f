/*
 * Follows the height of a card's view and passes each change to the dashboard's layout utility.
 * `start` decides whether a card takes part and is the only way to an instance, as the constructor
 * is private. The handler stays registered until `stopFollowing` is called, so whoever holds the
 * instance must do that.
 */
import type View from "vek/ui/core/mvc/View";
import ResizeHandler from "vek/ui/core/ResizeHandler";
import log from "vek.util.log";
import cardKinds from "../cardKinds";
import type { CardData, DashboardMetrics } from "./componentData";

/** Lets a card on a dashboard take as many rows as its content needs. */
export default class AutoSpan {
  private handlerId: string | null | undefined;

  /** Nothing for a card that has its size from the page. */
  static start(view: View, { appComponent, mainComponent, cardId = "" }: CardData): AutoSpan | undefined {
    try {
      if (!appComponent || mainComponent?.getLayout()?.getMetadata().getName() !== "vek.ovp.ui.DashboardLayout") return;
      const metrics = appComponent.getDashboardLayoutUtil();
      const card = cardId ? metrics?.dashboardLayoutModel.getCardById(cardId) : undefined;
      // Switched off before `isCardAutoSpan` is asked, for kinds of card that cannot be resized.
      if (card && !cardKinds.of(card.template).isResizable) card.dashboardLayout.autoSpan = false;
      return card && metrics?.isCardAutoSpan(cardId) ? new AutoSpan(view, metrics, cardId) : undefined;
    } catch (error) {
      // An error here costs the card only its automatic height; the card itself goes on.
      log.error("DashboardLayout autoSpan check failed.", error);
      return undefined;
    }
  }

  private constructor(
    private readonly view: View,
    private readonly metrics: DashboardMetrics,
    private readonly cardId: string,
  ) {
    this.handlerId = ResizeHandler.register(view, (event) => {
      log.info(`DashboardLayout autoSize:${event.target.id} -> ${event.size.height}`);
      metrics.setAutoCardSpanHeight(event);
    });
  }

  stopFollowing(): void {
    ResizeHandler.deregister(this.handlerId);
    // Cleared because the controller may stop twice, once on a resize and again at its end.
    this.handlerId = undefined;
  }
}
