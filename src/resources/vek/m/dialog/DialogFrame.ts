/*
 * Works out where a dialog stands and how large it is while the user drags its header or its
 * resize handle. A mouse press stores the dialog's present corner and picks a change function;
 * each tracked movement passes the distance from the press to that function, which updates the
 * stored position or size, and then asks the dialog to place itself again. The getters turn this
 * state into CSS values and fall back on the dialog's properties while nothing is stored. A
 * stretched dialog disregards the stored state.
 */
import Configuration from "vek/ui/core/Configuration";
import type { Position } from "vek/ui/core/popup/docking";
import type { ControlEvent } from "vek.util.events";
import type Dialog from "../Dialog";
import popupParts from "../popupParts";

/** So much of a dragged dialog stays in the window. */
const GRIP = 30;
const NO_HANDLE = "a[href], button, input, select, textarea, [tabindex='0']";

/**
 * Zero is applied last, so it wins when the dialog is larger than the window: clamp(50, 800 -
 * 1000) gives 0, not -200.
 */
const clamp = (value: number, most: number) => Math.max(Math.min(value, most), 0);

/** A dialog's place and size: centred as its properties say, until the user drags or resizes it. */
export default class DialogFrame {
  private readonly dialog: Dialog;
  private position?: { x: number; y: number };
  private size?: { width: number; height: number };
  private tracking?: AbortController;

  constructor(dialog: Dialog) {
    this.dialog = dialog;
  }

  isTouched(): boolean {
    return this.position !== undefined;
  }

  getSize(): { width: string; height: string } {
    const { dialog, size } = this;
    if (dialog._isStretched()) return { width: "", height: "" };
    if (size) return { width: `${size.width}px`, height: `${size.height}px` };
    const unlessAuto = (length: string) => (length === "auto" ? "" : length);
    return { width: unlessAuto(dialog.getContentWidth()), height: unlessAuto(dialog.getContentHeight()) };
  }

  getCorner(): Position["at"] {
    const { dialog, position } = this;
    const root = dialog.getDomRef();
    if (dialog._isStretched()) return {};
    if (!position || !root) return { left: Configuration.current.getRTL() ? "auto" : "50%", top: "50%" };
    // The part that must stay visible is the whole dialog or just the grip. In a window 1000
    // pixels wide, a dialog of 400 can get to 600 at most if it is kept in the window, and to 970
    // if not. Only the result is limited; the stored position keeps what the user asked for.
    const [width, height] = dialog.getKeepInWindow() ? [root.offsetWidth, root.offsetHeight] : [GRIP, GRIP];
    return { left: clamp(position.x, innerWidth - width), top: clamp(position.y, innerHeight - height) };
  }

  onMouseDown(event: ControlEvent): void {
    const { dialog } = this;
    const root = dialog.getDomRef();
    if (!root || event.button || dialog._isStretched()) return;
    const header = event.target.closest(".vekMDialogHeader");
    const resizes = dialog.getResizable() && event.target.matches(".vekMDialogResizeHandler");
    // A press on a link, button or field inside the header belongs to that control and must not
    // start a drag.
    const drags = dialog.getDraggable() && header && !header.contains(event.target.closest(NO_HANDLE));
    if (!resizes && !drags) return;

    const { x, y } = root.getBoundingClientRect();
    // A centred dialog is pinned to its present corner before anything moves. A press without any
    // movement is therefore enough to make isTouched true.
    this.position = { x, y };
    root.classList.add("vekDialogDisableTransition", "vekMDialogTouched");
    root.classList.toggle("vekMDialogResizing", resizes);
    const change = resizes ? this.resizing(root, x, y) : this.dragging(x, y);
    // An earlier tracking must end first, or two change functions would write to the same state.
    this.tracking?.abort();
    this.tracking = popupParts.trackMouse(
      event,
      ({ clientX, clientY }) => {
        // Distances count from the press and not from the last movement, so the change functions
        // add them to the values they captured at the start.
        change(clientX - event.clientX, clientY - event.clientY);
        dialog._place();
      },
      () => dialog.getDomRef()?.classList.remove("vekMDialogResizing"),
    );
    dialog._place();
  }

  private dragging(x: number, y: number) {
    return (right: number, down: number) => {
      this.position = { x: x + right, y: y + down };
    };
  }

  private resizing(root: HTMLElement, x: number, y: number) {
    const style = getComputedStyle(root);
    const [width, height, minWidth] = [style.width, style.height, style.minWidth].map((text) =>
      Number.parseFloat(text),
    );
    const isRTL = Configuration.current.getRTL();
    return (right: number, down: number) => {
      // From right to left the handle pulls the left edge, which must not pass the window's edge.
      // With x 100 and width 400, a pull of 150 to the left counts as 100: the width becomes 500
      // and x becomes 0.
      const wanted = isRTL ? width - Math.max(right, -x) : width + right;
      // A minimum width that is no number, such as "auto", parses to NaN and counts as 0.
      this.size = { width: Math.max(wanted, minWidth || 0), height: Math.max(height + down, 0) };
      if (isRTL) this.position = { x: x + width - this.size.width, y };
    };
  }

  reset(): void {
    // Tracking stops before the state is cleared, since a later movement would fill it again.
    this.tracking?.abort();
    this.position = this.size = this.tracking = undefined;
  }
}
