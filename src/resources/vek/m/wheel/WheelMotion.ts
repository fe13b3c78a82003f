import Configuration from "vek/ui/core/Configuration";
import type TimePickerSlider from "../TimePickerSlider";
import type WheelColumn from "./WheelColumn";

const SNAP_DURATION = 160;
const SNAP_FRAME = 16;
const INERTIA = { tick: 25, friction: 0.9, leastSpeed: 0.05 };
const NOTCH_PERIOD = 150;

/** How a wheel's column moves by itself: it runs on after a drag, and snaps to an entry, where it always comes to rest. */
export default class WheelMotion {
  state: "resting" | "running" | "snapping" = "resting";
  /** The entry that the last motion was to end on. */
  goal = -1;
  /** Of the mouse wheel. What else it turns within one period is dropped. */
  private notches = 0;

  constructor(
    private readonly wheel: TimePickerSlider,
    private readonly column: WheelColumn,
  ) {}

  /** @param initialSpeed In pixels a millisecond, downwards. */
  run(initialSpeed: number): void {
    let [speed, position] = [initialSpeed, this.column.getPosition()];
    const tick = () => {
      if (!this.wheel.getDomRef()) {
        this.halt();
        return;
      }
      const wanted = position - speed * INERTIA.tick;
      position = this.column.moveTo(wanted);
      speed = this.wheel.getIsCyclic() || position === wanted ? speed * INERTIA.friction : 0;
      if (Math.abs(speed) < INERTIA.leastSpeed) this.snapTo(this.column.getEntryInFrame());
      else this.wheel.lifetime.start("motion", INERTIA.tick, tick);
    };
    this.halt();
    this.dropNotches();
    this.state = "running";
    this.wheel.lifetime.start("motion", INERTIA.tick, tick);
  }

  snapTo(entry: number): void {
    const container = this.column.getContainer();
    const [start, from] = [performance.now(), container.scrollTop];
    const distance = this.column.positionOf(entry) - from;
    const frame = () => {
      const share = Configuration.current.getAnimation() ? (performance.now() - start) / SNAP_DURATION : 1;
      if (share >= 1) this.finish();
      else {
        container.scrollTop = from + distance * share;
        this.wheel.lifetime.start("motion", SNAP_FRAME, frame);
      }
    };
    this.goal = entry;
    this.state = "snapping";
    this.wheel.lifetime.start("motion", 0, frame);
  }

  /** Moves the selection by so many items; a step that is under way is completed first. */
  step(count: number): void {
    this.finish();
    const entry = this.wheel._iSelectedItemIndex + count;
    const exists = this.wheel.getIsCyclic() || (entry >= 0 && entry < this.wheel._getVisibleItems().length);
    if (exists && this.wheel.getDomRef()) this.snapTo(entry);
  }

  /** As `step`, but goes as far as it can. */
  stepWithin(count: number): void {
    this.finish();
    const before = this.wheel._iSelectedItemIndex;
    const after = this.wheel._getVisibleItems().length - 1 - before;
    this.step(this.wheel.getIsCyclic() ? count : Math.min(Math.max(count, -before), after));
  }

  /** Follows the mouse wheel, one step a period. */
  addNotches(notches: number): void {
    if (!this.isFollowingNotches()) {
      this.stop();
      this.awaitNotches();
    }
    this.notches ||= notches;
  }

  isFollowingNotches(): boolean {
    return this.wheel.lifetime.isPending("notches");
  }

  private awaitNotches(): void {
    this.wheel.lifetime.start("notches", NOTCH_PERIOD, () => {
      const { notches } = this;
      if (!notches) return;
      this.notches = 0;
      this.awaitNotches();
      this.stepWithin(Math.sign(notches) * Math.ceil(Math.abs(notches)));
    });
  }

  private dropNotches(): void {
    this.wheel.lifetime.cancel("notches");
    this.notches = 0;
  }

  /** Selects at once what the column was heading for, or passing. */
  finish(): void {
    if (this.state === "running" && this.wheel.getDomRef()) this.goal = this.column.getEntryInFrame();
    else if (this.state !== "snapping") return;
    this.halt();
    this.wheel._scrollerSnapped(this.goal);
  }

  stop(): void {
    this.finish();
    this.dropNotches();
  }

  /** Leaves the column where it is, and the value as it was. */
  halt(): void {
    this.wheel.lifetime.cancel("motion");
    this.state = "resting";
  }
}
