/*
 * Watches the anchor of an open popup by comparing its present rectangle with the remembered
 * `_oLastOfRect` at each call from a shared trigger. `setFollowOf` stores how to react and
 * `checkDocking` carries it out. Watching starts only in the state "OPEN", so a choice made
 * earlier takes effect once `_startFollowing` is called again after opening.
 */
import log from "vek.util.log";
import IntervalTrigger from "../IntervalTrigger";
import type Popup from "../Popup";
import anchors, { type Rect } from "./anchors";
import type { Position } from "./docking";

export type FollowHandler = (move: { lastPosition: Position; lastOfRect: Rect; currentOfRect: Rect }) => void;
export type FollowOf = FollowHandler | boolean | typeof CLOSE_ON_SCROLL | null;

const CLOSE_ON_SCROLL = "close_Popup_if_of_is_moved";
const DockTrigger = new IntervalTrigger(200);

/** Keeps a popup with its anchor. */
const following = {
  statics: { CLOSE_ON_SCROLL, DockTrigger, checkDocking } as const,

  members: {
    /**
     * When the anchor moves, true moves the popup along, a function is called instead, and `CLOSE_ON_SCROLL` closes it.
     * All of these, and false too, close it when the anchor goes; null stops watching.
     */
    setFollowOf(this: Popup, value?: FollowOf): void {
      // Comes first, so that null or an invalid value leaves no listener behind.
      this._stopFollowing();
      const handler = value === CLOSE_ON_SCROLL ? () => this._dismiss() : value;
      this._followOfHandler = typeof handler === "function" ? handler : undefined;
      this._bFollowOf = typeof handler === "function" || typeof handler === "boolean";
      if (!this._bFollowOf && value !== null) log.error(`Trying to set an invalid type to 'followOf: ${value}`);
      // Without a rectangle to compare with, `checkDocking` would see no move.
      if (this._bFollowOf && value && this._oLastPosition) this._oLastOfRect = anchors.rectOf(this._oLastPosition.of);
      this._startFollowing();
    },

    getFollowOf(this: Popup): FollowHandler | boolean {
      return this._followOfHandler ?? this._bFollowOf;
    },

    _startFollowing(this: Popup): void {
      if (this._bFollowOf && this.eOpenState === "OPEN") DockTrigger.addListener(checkDocking, this);
    },

    _stopFollowing(this: Popup): void {
      DockTrigger.removeListener(checkDocking, this);
    },
  },
};

function checkDocking(this: Popup): void {
  const position = this._oLastPosition;
  if (this.eOpenState !== "OPEN" || !position) return;
  const current = anchors.rectOf(position.of);
  if (!current) {
    this._dismiss();
    return;
  }
  // An element drawn anew is replaced by its successor in the stored position itself, so later
  // calls measure the connected node.
  if (position.of instanceof Element) position.of = anchors.nodeOf(position.of) ?? position.of;
  const last = this._oLastOfRect;
  // Small shifts leave the remembered rectangle as it is, so they add up: from 100, a left of
  // 100.4 is ignored, but 100.8 counts as a move.
  if (!last || anchors.isSameRect(last, current)) return;
  // The handler gets copies, so assigning to their fields leaves the popup's own records alone.
  if (!this._followOfHandler) this._applyPosition(position);
  else this._followOfHandler({ lastPosition: { ...position }, lastOfRect: { ...last }, currentOfRect: current });
}

export default following;
