/*
 * Keeps the ids that count as a popup's inside although they may lie outside its root, and answers
 * from them whether a node belongs to it. A popup that docks in another does not touch that one's
 * set: it publishes its root id on the core event bus, under an event id made with the parent's
 * `_popupUID`, and the parent's own handlers change the set. A parent therefore hears such
 * requests only between its `_subscribe` and `_unsubscribe`.
 */
import dom from "vek.util.dom";
import script from "vek.util.script";
import coreEventBus from "../coreEventBus";
import type Popup from "../Popup";
import anchors from "./anchors";
import layers from "./layers";

type Area = string | { id: string } | { getId(): string } | null | undefined;
type Request = "addFocusableContent" | "removeFocusableContent" | "closePopup";

const CHANNEL = "vek.ui";
const eventId = (request: string, popup: Popup) => `vek.ui.core.Popup.${request}-${popup._popupUID}`;
const send = (request: Request, popup: Popup, id?: string) =>
  coreEventBus.publish(CHANNEL, eventId(request, popup), { id });

/** The members of a popup that tell what else counts as its inside: its opener, and the popups that dock in it. */
const childPopups = {
  getChildPopups(this: Popup): string[] {
    // A copy, so that callers cannot change the set through it.
    return [...this._oChildIds];
  },

  addChildPopup(this: Popup, area: Area): Popup {
    const id = idOf(area);
    if (id) this._oChildIds.add(id);
    return this;
  },

  removeChildPopup(this: Popup, area: Area): Popup {
    this._oChildIds.delete(idOf(area) ?? "");
    return this;
  },

  /** Presses in these areas, and the focus going there, leave the popup open. */
  setAutoCloseAreas(this: Popup, areas: readonly Area[]): Popup {
    // Adds to the areas known so far; earlier ones stay.
    for (const area of areas) this.addChildPopup(area);
    return this;
  },

  /** Closes the popup above this one whose content has the id. */
  closePopup(this: Popup, id: string): void {
    const child = childWithId(this, id);
    if (child) send("closePopup", child, id);
  },

  _contains(this: Popup, node: EventTarget | null): boolean {
    // An id may name a plain area or the root of a higher popup. That popup is asked in turn, so a
    // node in a grandchild counts too. The recursion ends because each step goes to a strictly
    // higher z-index.
    const isIn = (id: string) => dom.containsOrEquals(dom.domById(id), node) || childWithId(this, id)?._contains(node);
    return dom.containsOrEquals(this._getRoot(), node) || this.getChildPopups().some(isIn);
  },

  _joinParentPopup(this: Popup, root: HTMLElement): void {
    const parent = layers.popupAround(anchors.nodeOf(this._oPosition.of));
    if (!parent || parent === this) return;
    // The parent knows its child by this id alone, and the same one must be taken out again on
    // closing.
    root.id ||= script.uid();
    const { id } = root;
    send("addFocusableContent", parent, id);
    this.attachEventOnce("closed", () => send("removeFocusableContent", parent, id));
  },

  _subscribe(this: Popup): void {
    // A second call would otherwise replace the handlers that `_unsubscribe` needs to remove the
    // first ones.
    if (this._mFocusEvents) return;
    this._mFocusEvents = {
      [eventId("addFocusableContent", this)]: (_channel, _event, { id }) => this.addChildPopup(id),
      [eventId("removeFocusableContent", this)]: (_channel, _event, { id }) => this.removeChildPopup(id),
      [eventId("closePopup", this)]: () => {
        const { close } = this._durations;
        // A named duration such as "slow" becomes 0, while a number such as 300 is passed on.
        this._dismiss(typeof close === "string" ? 0 : close);
      },
    };
    for (const [id, handler] of Object.entries(this._mFocusEvents)) coreEventBus.subscribe(CHANNEL, id, handler, this);
  },

  _unsubscribe(this: Popup): void {
    for (const [id, handler] of Object.entries(this._mFocusEvents ?? {})) {
      coreEventBus.unsubscribe(CHANNEL, id, handler, this);
    }
    this._mFocusEvents = undefined;
  },
};

function idOf(area: Area): string | undefined {
  if (typeof area !== "object") return typeof area === "string" ? area : undefined;
  // Null arrives here as well, since its type is "object", and gives undefined.
  return area && "getId" in area ? area.getId() : area?.id;
}

function childWithId(popup: Popup, id: string): Popup | undefined {
  return [...layers.openPopups].find((other) => other._iZIndex > popup._iZIndex && other._getRoot()?.id === id);
}

export default childPopups;
