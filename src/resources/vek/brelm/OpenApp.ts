import leftEntries from "vek/ui/base/leftEntries";
import unfinished from "vek/ui/base/unfinished";
import contents from "vek/ui/core/components/contents";
import layers from "vek/ui/core/popup/layers";
import type UIComponent from "vek/ui/core/UIComponent";

/** For the check of an entry, or a last save, in milliseconds. */
const PATIENCE = 3000;

/** The app on show, and what its user would lose with it. */
export default class OpenApp {
  /** In milliseconds. Whoever is still there then has not left after all. */
  static readonly RELEASE = 60_000;
  private releasedAt = Number.NEGATIVE_INFINITY;

  /** @param shellPart Of the addresses within the app. */
  constructor(
    readonly title: string,
    readonly shellPart: string,
    private readonly component: UIComponent,
  ) {}

  /** The user has agreed to leave it. */
  release(): void {
    this.releasedAt = performance.now();
  }

  /** For which the user has yet to be asked. Half-typed text counts as entered: a question takes its field the focus. */
  hasUnsavedWork(): boolean {
    layers.finishClosings();
    if (performance.now() < this.releasedAt + OpenApp.RELEASE) return false;
    const focused = document.activeElement;
    unfinished.leaveAll();
    if (focused instanceof HTMLElement && focused !== document.activeElement) focused.focus({ preventScroll: true });
    return leftEntries.exist() || contents.components(this.component).some((component) => component.hasUnsavedWork());
  }

  /** Whether there still is any once what is being checked, or can be sent at once, has been stored or refused. */
  async keepsUnsavedWork(): Promise<boolean> {
    const late = new Promise((resolve) => setTimeout(resolve, PATIENCE));
    const senders = contents.components(this.component).flatMap(contents.senders);
    const ends = [leftEntries.settle(({ record }) => record !== undefined), ...senders.map((one) => one._sendWork?.())];
    await Promise.race([Promise.all(ends), late]);
    return this.hasUnsavedWork();
  }
}
