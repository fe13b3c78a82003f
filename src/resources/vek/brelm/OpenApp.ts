import refusals from "vek/m/input/refusals";
import unfinished from "vek/ui/base/unfinished";
import type UIComponent from "vek/ui/core/UIComponent";

/** The app on show, and what its user would lose with it. */
export default class OpenApp {
  /** The user has agreed to leave it. */
  isReleased = false;

  /** @param shellPart Of the addresses within the app. */
  constructor(
    readonly title: string,
    readonly shellPart: string,
    private readonly component: UIComponent,
  ) {}

  /** Half-typed text counts as entered: whoever is asked about it leaves its field in any case. */
  hasUnsavedWork(): boolean {
    const focused = document.activeElement;
    unfinished.leaveAll();
    if (focused instanceof HTMLElement && focused !== document.activeElement) focused.focus();
    return refusals.exist() || this.component.hasUnsavedWork();
  }
}
