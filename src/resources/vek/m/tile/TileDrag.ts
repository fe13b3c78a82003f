import AutoScroller from "vek/ui/core/util/AutoScroller";
import type Lifetime from "vek/ui/util/Lifetime";
import type { ControlEvent, TouchPoint } from "vek.util.events";
import scrollerOf from "../helpers/scrollerOf";
import type Tile from "../Tile";

/** In pixels: so far a mouse takes nothing along, and a finger may tremble. */
const SLOP = 10;
/** How long a finger rests on a tile to pick it up, in milliseconds. One that moves sooner scrolls the page. */
const REST = 500;

/** A tile under the mouse or a finger, from the press to the release. */
export default class TileDrag {
  private readonly node: HTMLElement;
  private readonly start: TouchPoint;
  private readonly isFinger: boolean;
  private readonly scroller: AutoScroller;
  /** Where the tile's row was on the screen. */
  private readonly top: number;
  private point: TouchPoint;
  /** The copy that travels. */
  private ghost?: HTMLElement;

  constructor(
    readonly tile: Tile,
    press: ControlEvent,
    private readonly lifetime: Lifetime,
  ) {
    this.node = tile.getDomRef() as HTMLElement;
    this.start = this.point = press.changedTouches[0];
    this.top = this.place();
    this.isFinger = press.originalEvent?.type === "touchstart";
    this.scroller = new AutoScroller(lifetime);
    lifetime.own(() => this.putDown());
    lifetime.listen(window, "scroll", () => this.draw(), { capture: true, passive: true });
    if (!this.isFinger) return;
    lifetime.start("rest", REST, () => this.pickUp());
    // The browser's menu would take the finger away.
    lifetime.listen(window, "contextmenu", (event) => event.preventDefault(), { capture: true });
  }

  get isUnderWay(): boolean {
    return !!this.ghost && !this.lifetime.hasEnded;
  }

  follow(move: ControlEvent): void {
    // The finger has stopped a page that was still on its way, and the browser goes on scrolling by it.
    if (this.isFinger && !move.originalEvent?.cancelable) this.lifetime.end();
    if (this.lifetime.hasEnded) return;
    this.point = move.changedTouches[0];
    const { clientX, clientY } = this.point;
    if (!this.ghost && Math.hypot(clientX - this.start.clientX, clientY - this.start.clientY) > SLOP) {
      if (this.isFinger) this.lifetime.end();
      else this.pickUp();
    }
    if (!this.ghost) return;
    move.preventDefault();
    this.draw();
    const scroller = scrollerOf(this.node);
    if (scroller) this.scroller.pointAt(scroller, clientX, clientY);
  }

  private pickUp(): void {
    const { node } = this;
    const ghost = node.cloneNode(true) as HTMLElement;
    for (const part of [ghost, ...ghost.querySelectorAll("[id]")]) part.removeAttribute("id");
    ghost.inert = true;
    ghost.classList.add("vekMTileDrag");
    Object.assign(ghost.style, { left: `${node.offsetLeft}px`, top: `${node.offsetTop}px` });
    node.after(ghost);
    this.ghost = ghost;
    this.tile._setVisible(false);
  }

  /** The copy stays under the pointer, also while the page scrolls. */
  private draw(): void {
    const scrolled = this.top - this.place();
    const [x, y] = [this.point.clientX - this.start.clientX, this.point.clientY - this.start.clientY + scrolled];
    this.ghost?.style.setProperty("translate", `${x}px ${y}px`);
  }

  private place(): number {
    return this.node.getBoundingClientRect().top;
  }

  private putDown(): void {
    if (!this.ghost) return;
    this.ghost.remove();
    this.tile._setVisible(true);
  }
}
