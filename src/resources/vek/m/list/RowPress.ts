import pressSeries from "vek/ui/core/input/pressSeries";
import Timers from "vek/ui/util/Timers";
import type { ControlEvent } from "vek.util.events";
import type ListItemBase from "../ListItemBase";

/** Milliseconds. A finger that only begins to scroll must not light the row up. */
const DELAYS = { activate: 100, release: 100, flash: 180 };
const SLOP = 10;

/** The pressed look of a row and the events of a press, with their timers. */
export default class RowPress {
  /** Whether a control inside the row has taken the present touch. */
  isTaken = false;
  private x = 0;
  private y = 0;
  readonly timers = new Timers();

  constructor(private readonly item: ListItemBase) {}

  begin(event: ControlEvent, isTaken: boolean): void {
    const touch = event.targetTouches?.[0] ?? event;
    this.isTaken = isTaken;
    this.x = touch.clientX;
    this.y = touch.clientY;
    if (!isTaken && !(event.touches?.length > 1) && this.item.hasActiveType()) this.changeLook(true, DELAYS.activate);
  }

  move(event: ControlEvent): void {
    const { clientX, clientY } = event.targetTouches?.[0] ?? event;
    if (Math.abs(clientX - this.x) <= SLOP && Math.abs(clientY - this.y) <= SLOP) return;
    this.timers.cancel("look");
    this.item.setActive(false);
  }

  end(event: ControlEvent): void {
    const isLit = this.item._active || this.item.hasActiveType();
    if (!event.targetTouches?.length && isLit) this.changeLook(false, DELAYS.release);
  }

  /** The events come after the pressed look has been set. */
  press(): void {
    const { item } = this;
    // The second press of a double click isn't meant for where the first has led.
    if (item.getType() === "Navigation") pressSeries.end();
    item.setActive(true);
    this.changeLook(false, DELAYS.flash);
    this.timers.start("press", 0, () => {
      item.fireTap();
      if (!item.bIsDestroyed) item.firePress();
    });
  }

  private changeLook(active: boolean, delay: number): void {
    this.timers.start("look", delay, () => this.item.setActive(active));
  }
}
