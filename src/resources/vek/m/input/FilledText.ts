import type Control from "vek/ui/core/Control";

/** A field that browsers fill in. */
interface Filled extends Control {
  /** Commits what stands there. */
  _takeFilledIn(): void;
}

/** A text that the browser fills in, without the focus. It is committed at once, and disturbs no typing elsewhere. */
export default class FilledText {
  /** Until the browser says that it is done. */
  isComing = false;

  constructor(private readonly field: Filled) {}

  /** With each input event. */
  notice(target: Element): void {
    this.isComing = target !== document.activeElement;
    if (this.isComing) this.field.lifetime.start("filledIn", 0, () => this.end());
  }

  end(): void {
    if (this.isComing) this.field._takeFilledIn();
    this.isComing = false;
  }
}
