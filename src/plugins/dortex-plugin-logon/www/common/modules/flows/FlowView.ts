import type { LogonView, ScreenData, ScreenEvents } from "../screens/types";

/**
 * One flow's use of the presenter, which all flows share. Once the flow has ended, late answers of the core no longer
 * reach the window, and late events of the window no longer reach the flow.
 */
export default class FlowView {
  hasEnded = false;
  /** Shows the latest screen again, unless the flow itself has closed the window since. */
  private showAgain?: () => void;

  constructor(
    private readonly view: LogonView,
    private readonly screenOwner?: string,
  ) {}

  showScreen(screenId: string, events: ScreenEvents, data?: ScreenData): void {
    if (this.hasEnded) return;
    this.showAgain = () => this.showScreen(screenId, events, data);
    this.view.showScreen(screenId, this.guard(events), data);
  }

  /** False when there is no screen to show it on. */
  showNotification(...texts: Parameters<LogonView["showNotification"]>): boolean {
    return !this.hasEnded && this.view.showNotification(...texts) !== false;
  }

  /** For a screen that cannot be cancelled: without it the flow and all behind it would wait for ever. */
  restoreScreen(): void {
    if (this.view.isClosed?.()) this.showAgain?.();
  }

  close(onClosed: () => void, skipCancel?: boolean): void {
    if (this.hasEnded) return;
    this.showAgain = undefined;
    this.view.close(onClosed, skipCancel, this.screenOwner);
  }

  /** Closes the window for the last time. Later calls do nothing. */
  end(onClosed: () => void, skipCancel?: boolean): void {
    if (this.hasEnded) return;
    this.hasEnded = true;
    this.view.close(onClosed, skipCancel, this.screenOwner);
  }

  /** Leaves the window to another flow, and ends this one without an outcome. */
  abandon(): void {
    this.hasEnded = true;
  }

  /** The events as the presenter may get them. */
  guard(events: ScreenEvents): ScreenEvents {
    const guarded = Object.entries(events).map(([name, handler]) => [
      name,
      (...values: unknown[]) => this.hasEnded || handler(...values),
    ]);
    return Object.fromEntries(guarded);
  }
}
