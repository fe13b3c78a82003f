import type { ControlEvent, TouchPoint } from "vek.util.events";

/** In pixels. A hand that only trembles means a tap. */
const LEAST_MOVE = { finger: 8, mouse: 3 };

/**
 * From a press on a control whose value can be dragged sideways to the release. A finger may only have come to scroll the
 * page; its value comes from a tap, or from a move that is clearly sideways. The style sheets let the page scroll up and
 * down meanwhile (`touch-action: pan-y`).
 */
export default class ValueTouch {
  readonly isFinger: boolean;
  readonly #start: Pick<TouchPoint, "clientX" | "clientY">;
  #meaning?: "drag" | "scroll";

  constructor(start: ControlEvent) {
    this.isFinger = start.originalEvent?.type === "touchstart";
    this.#start = start.targetTouches?.[0] ?? start;
  }

  get isDrag(): boolean {
    return this.#meaning === "drag";
  }

  /** @returns Whether the value follows the move. */
  follow(move: ControlEvent): boolean {
    const { clientX, clientY } = move.changedTouches?.[0] ?? move;
    const [across, along] = [Math.abs(clientX - this.#start.clientX), Math.abs(clientY - this.#start.clientY)];
    const isFar = Math.max(across, this.isFinger ? along : 0) >= LEAST_MOVE[this.isFinger ? "finger" : "mouse"];
    if (isFar) this.#meaning ??= this.isFinger && along >= across ? "scroll" : "drag";
    if (this.isDrag) move.preventDefault();
    return this.isDrag;
  }

  /** Whether the user has chosen a value. The browser cancels a touch that scrolls. */
  isChoice(end: ControlEvent): boolean {
    return this.#meaning !== "scroll" && end.type !== "touchcancel";
  }
}
