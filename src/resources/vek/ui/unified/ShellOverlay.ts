/*
 * Holds its content in a popup and counts the open overlays in a number on the library that all
 * overlays share. `open` and `close` each return early if there is nothing to do, which keeps that
 * count balanced. The `closed` event comes from the popup, not from `close` itself.
 */
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import Control from "vek/ui/core/Control";
import Popup from "vek/ui/core/Popup";
import type { ControlEvent } from "vek.util.events";
import library from "./library";

interface ShellOverlay extends Declared<typeof ShellOverlay> {
  oPopup: Popup;
}

/** Covers the whole app for a while, such as with a search and its results. */
const ShellOverlay = defineClass("vek.ui.unified.ShellOverlay").extends(
  Control,
  {
    library: "vek.ui.unified",
    properties: { title: { type: "string" } },
    defaultAggregation: "content",
    aggregations: {
      /** Stands beside the title. */
      header: { type: "vek.ui.core.Control", multiple: false },
      content: { type: "vek.ui.core.Control", singularName: "content" },
    },
    events: { closed: {} },
  },
  {
    init(): void {
      this.oPopup = new Popup(this, true, false).attachClosed(() => this.fireClosed());
    },

    open(): void {
      if (this.isOpen()) return;
      this.oPopup.open(undefined, "left top", "left top", window, "0 0", "none");
      // Asked again, since only an overlay that is really shown may be counted.
      if (this.isOpen()) library._iNumberOfOpenedShellOverlays++;
    },

    isOpen(): boolean {
      return this.oPopup._isShown();
    },

    onclick({ target }: ControlEvent): void {
      // The target may be the icon inside the button, hence `contains`.
      if (this.getDomRef("close")?.contains(target)) this.close();
    },

    onvekescape(event: ControlEvent): void {
      // A marked event has already been handled elsewhere, so the overlay stays open.
      if (event.isMarked()) return;
      event.setMarked();
      this.close();
    },

    close(): void {
      if (!this.isOpen()) return;
      library._iNumberOfOpenedShellOverlays--;
      this.oPopup.close();
    },

    exit(): void {
      // Takes an open overlay out of the count while the popup still exists.
      this.close();
      this.oPopup.destroy();
    },
  },
);

declare global {
  interface VekTypes {
    "vek.ui.unified.ShellOverlay": ShellOverlay;
  }
}

export default ShellOverlay;
