import Device from "vek/ui/Device";
import type TimePickerSlider from "../TimePickerSlider";
import type WheelColumn from "./WheelColumn";
import type WheelMotion from "./WheelMotion";

type Pointer = MouseEvent | TouchEvent;

/** From a press to its release. */
interface Session {
  pageY: number;
  startTop: number;
  offsetY: number;
  positions: { pageY: number; timeStamp: number }[];
  /** A press that hardly moves is a tap. */
  isDrag: boolean;
}

const DRAG_THRESHOLD = 5;
const MOST_SAMPLES = 20;
/** The speed of a flick is that of its last milliseconds. */
const FLICK_TIME = 100;

const pageYOf = (event: Pointer) => ("changedTouches" in event ? event.changedTouches[0] : event).pageY;

/** How a finger or the mouse takes a wheel's column along. */
export default class WheelDrag {
  session?: Session;

  constructor(
    private readonly wheel: TimePickerSlider,
    private readonly column: WheelColumn,
    private readonly motion: WheelMotion,
  ) {}

  /** Listens to the nodes of the last drawing. */
  attach(): void {
    const container = this.column.getContainer();
    const { combi, phone, tablet } = Device.system;
    const pointer = this.wheel.lifetime.renew("pointer");
    const options = { passive: false };
    if (combi || phone || tablet) {
      pointer.listen(container, "touchstart", (event) => this.onPress(event), options);
      pointer.listen(container, "touchmove", (event) => this.onMove(event), options);
      pointer.listen(document, "touchend", (event) => this.onRelease(event), options);
      pointer.listen(document, "touchcancel", (event) => this.onRelease(event), options);
    }
    // Phones and tablets can have a mouse too.
    pointer.listen(container, "mousedown", (event) => this.onPress(event), options);
    pointer.listen(document, "mousemove", (event) => this.onMove(event), options);
    pointer.listen(document, "mouseup", (event) => this.onRelease(event), options);
  }

  detach(): void {
    this.wheel.lifetime.renew("pointer");
    this.session = undefined;
  }

  private onPress(event: Pointer): void {
    if ("touches" in event ? event.targetTouches.length > 1 : event.button !== 0) return;
    // No mouse events follow a touch, and the focus does not expand the wheel under the pointer.
    event.preventDefault();
    this.motion.stop();
    const startTop = this.column.getPosition();
    this.session = { pageY: pageYOf(event), startTop, offsetY: 0, positions: [], isDrag: false };
  }

  private onMove(event: Pointer): void {
    const { session } = this;
    if (!session) return;
    if (!session.isDrag && Math.abs(pageYOf(event) - session.pageY) > DRAG_THRESHOLD) {
      this.wheel.focus();
      if (!this.wheel.getIsExpanded()) this.wheel.setIsExpanded(true);
      this.wheel._updateDynamicLayout();
      session.startTop = this.column.getPosition();
      session.isDrag = true;
    }
    this.follow(pageYOf(event), event.timeStamp);
  }

  private onRelease(event: Pointer): void {
    if (this.session?.isDrag) this.end(pageYOf(event), event.timeStamp);
    else if (this.session) {
      this.session = undefined;
      if (event.type !== "touchcancel") this.wheel.fireTap(event);
    }
  }

  follow(pageY: number, timeStamp: number): void {
    const { session } = this;
    if (!session) return;
    session.offsetY = pageY - session.pageY;
    if (session.positions.push({ pageY, timeStamp }) > MOST_SAMPLES) session.positions.splice(0, MOST_SAMPLES / 2);
    if (session.isDrag) this.column.moveTo(session.startTop - session.offsetY);
  }

  /** The column runs on. */
  end(pageY: number, timeStamp: number): void {
    if (!this.session) return;
    const { positions } = this.session;
    const sample = positions.findLast((other) => timeStamp - other.timeStamp > FLICK_TIME) ?? positions[0];
    const elapsed = sample ? timeStamp - sample.timeStamp : 0;
    this.session = undefined;
    this.motion.run(elapsed > 0 ? (pageY - sample.pageY) / elapsed : 0);
  }
}
