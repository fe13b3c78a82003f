import type Control from "vek/ui/core/Control";
import Lifetime from "vek/ui/util/Lifetime";

const POSITION = "vek.ovp.scrollTop";
/** In milliseconds. Browsers let a page note only so much in their history. */
const REST = 400;
const PATIENCE = 10_000;
const USERS_OWN = ["wheel", "touchstart", "pointerdown", "keydown"] as const;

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
    for (const type of USERS_OWN) {
      lifetime.listen(document, type, (event) => this.onUser(event), { capture: true, passive: true });
    }
    if (!this.aim) return;
    lifetime.start("settled", PATIENCE, () => this.giveUp());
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

  private giveUp(): void {
    this.aim = 0;
  }

  private onUser({ type, repeat }: Event & { repeat?: boolean }): void {
    this.giveUp();
    // What the user presses may lead away.
    const isPress = type === "pointerdown" || (type === "keydown" && !repeat);
    if (isPress && this.lifetime.isPending("note")) this.note();
  }

  private onScroll(): void {
    // Once the user has gone, the entry is that of another page.
    const { href } = location;
    if (!this.aim) this.lifetime.start("note", REST, () => href === location.href && this.note());
  }

  private note(): void {
    this.lifetime.cancel("note");
    const top = Math.round(this.node?.scrollTop ?? 0);
    history.replaceState({ ...Object(history.state), [POSITION]: top }, "");
  }
}
