import type Control from "vek/ui/core/Control";
import Lifetime from "vek/ui/util/Lifetime";

const POSITION = "vek.ovp.scrollTop";
/** In milliseconds. */
const REST = 100;
const PATIENCE = 10_000;
const USERS_OWN = ["wheel", "touchstart", "pointerdown", "keydown"];

/** Has the browser's Back lead to where the page was left: each entry of the history knows how far it was scrolled. */
export default class ScrollKeeper {
  /** Where the page is to come back to, until it is as long again, and its cards have settled. */
  private aim = Number(Object(history.state)[POSITION] ?? 0);

  private readonly lifetime = new Lifetime();

  constructor(private readonly layout: Control) {
    const { lifetime } = this;
    lifetime.listen(document, "scroll", ({ target }) => target === this.node && this.onScroll(), {
      capture: true,
      passive: true,
    });
    if (!this.aim) return;
    const giveUp = () => {
      this.aim = 0;
    };
    for (const type of USERS_OWN) lifetime.listen(document, type, giveUp, { capture: true, passive: true });
    lifetime.start("settled", PATIENCE, giveUp);
    const growth = new ResizeObserver(() => this.return());
    lifetime.own(() => growth.disconnect());
    layout.addEventDelegate({
      onAfterRendering: () => {
        growth.disconnect();
        for (const part of this.node?.children ?? []) growth.observe(part);
      },
    });
  }

  destroy(): void {
    this.lifetime.end();
  }

  private get node(): HTMLElement | null {
    return this.layout.getDomRef();
  }

  private return(): void {
    if (this.aim && this.node) this.node.scrollTop = this.aim;
  }

  private onScroll(): void {
    // Once the user has gone, the entry is that of another page.
    const { href } = location;
    this.lifetime.start("noteScroll", REST, () => {
      const top = Math.round(this.node?.scrollTop ?? 0);
      if (this.aim || href !== location.href) return;
      history.replaceState({ ...Object(history.state), [POSITION]: top }, "");
    });
  }
}
