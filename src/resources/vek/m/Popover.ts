/*
 * Opens a box beside an opener, keeps it placed there and closes it again. openBy() remembers the
 * opener, and _open() finds its node and passes the anchor to the popup, which calls back for
 * positions, Escape, dismissal and the end of opening and closing. Placing is left to _oLayout,
 * whether the cause is the popup, a moved opener, a changed size or a drag of the resize handle.
 * close() only starts the closing; _onClosed() clears up and then runs an opening that was asked
 * for meanwhile.
 */
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import type ManagedObject from "vek/ui/base/ManagedObject";
import Configuration from "vek/ui/core/Configuration";
import Control from "vek/ui/core/Control";
import ScrollEnablement from "vek/ui/core/delegate/ScrollEnablement";
import type Element from "vek/ui/core/Element";
import ElementRegistry from "vek/ui/core/ElementRegistry";
import Popup from "vek/ui/core/Popup";
import anchors, { type Rect } from "vek/ui/core/popup/anchors";
import animations from "vek/ui/core/popup/animations";
import popupFocus from "vek/ui/core/popup/popupFocus";
import Device from "vek/ui/Device";
import type { ControlEvent } from "vek.util.events";
import KeyCodes from "vek.util.keycodes";
import log from "vek.util.log";
import script from "vek.util.script";
import InstanceManager from "./InstanceManager";
import library from "./library";
import PopoverLayout from "./popover/PopoverLayout";
import standIns from "./popover/standIns";
import popupParts from "./popupParts";

export type Opener = Element | HTMLElement;

interface Popover extends Declared<typeof Popover> {
  oPopup: Popup;
  /**
   * Stays set after the closing, so that afterClose can still name it; the next opening replaces
   * it.
   */
  _oOpenBy?: Opener;
  /** The opener, or what stands in for it. */
  _oAnchor?: Opener;
  /** An opening that waits for the closing to end. */
  _aNextOpening?: [opener: Opener, skipRegistry?: boolean];
  /**
   * The id of the last opener's node, kept so that the next opening can take that area off the
   * popup before it sets its own.
   */
  _sOpenerAreaId?: string;
  _oLayout: PopoverLayout;
  _oScroller?: ScrollEnablement;
  /**
   * Aborting it ends a drag of the resize handle; a new drag and the end of the closing both do
   * so.
   */
  _oResizing?: AbortController;
  /** Shows the begin and end button below the content, as a dialog does. */
  _bButtonsInFooter?: boolean;
  /** A drop-down that ends where its opener ends. */
  _bAlignsAtEnd?: boolean;
  /** Where neither side of its opener has room for all of it, it covers that. */
  _bKeepsSize?: boolean;
  /**
   * True while beforeClose is being fired, so that a handler that calls close() does not fire the
   * event again.
   */
  _bAnnouncing?: boolean;
  /**
   * One function for the whole life of the popover, because the resize handler can only be
   * detached with the function that was attached.
   */
  _fnPlace: () => void;
}

const OPEN_BY = { parameters: { openBy: { type: "object" } } } as const;
/**
 * In pixels, and only for dragging: a smaller contentWidth or contentHeight set by the application
 * is not raised to it.
 */
const LEAST_RESIZED = { width: 400, height: 128 };

/** A box that opens beside a control and points at it. */
const Popover = defineClass("vek.m.Popover").extends(
  Control,
  {
    library: "vek.m",
    interfaces: ["vek.ui.core.PopupInterface"],
    properties: {
      placement: { type: "vek.m.PlacementType", defaultValue: "Right" },
      title: { type: "string" },
      showHeader: { type: "boolean", defaultValue: true },
      showArrow: { type: "boolean", defaultValue: true },
      modal: { type: "boolean", defaultValue: false },
      offsetX: { type: "int", defaultValue: 0 },
      offsetY: { type: "int", defaultValue: 0 },
      /** A percentage refers to the window. */
      contentWidth: { type: "vek.ui.core.CSSSize" },
      contentHeight: { type: "vek.ui.core.CSSSize" },
      horizontalScrolling: { type: "boolean", defaultValue: true },
      verticalScrolling: { type: "boolean", defaultValue: true },
      /** Whether the content may spring back at its ends, on devices that do so. */
      bounce: { type: "boolean", defaultValue: false },
      resizable: { type: "boolean", defaultValue: false },
    },
    defaultAggregation: "content",
    aggregations: {
      content: { type: "vek.ui.core.Control", singularName: "content" },
      customHeader: { type: "vek.ui.core.Control", multiple: false },
      subHeader: { type: "vek.ui.core.Control", multiple: false },
      footer: { type: "vek.ui.core.Control", multiple: false },
      beginButton: { type: "vek.ui.core.Control", multiple: false },
      endButton: { type: "vek.ui.core.Control", multiple: false },
    },
    associations: {
      initialFocus: { type: "vek.ui.core.Control", multiple: false },
      ariaLabelledBy: { type: "vek.ui.core.Control", multiple: true, singularName: "ariaLabelledBy" },
      ariaDescribedBy: { type: "vek.ui.core.Control", multiple: true, singularName: "ariaDescribedBy" },
    },
    events: { beforeOpen: OPEN_BY, afterOpen: OPEN_BY, beforeClose: OPEN_BY, afterClose: OPEN_BY },
  },
  {
    // Wires the popup to the popover. Escape and dismissal are led to close(), so that beforeClose
    // is fired for them too, and _applyPosition is replaced so that the layout does the placing.
    init(): void {
      const popup = new Popup(this, false, true, true).setNavigationMode("SCOPE");
      this.oPopup = popup;
      this._oLayout = new PopoverLayout(this);
      this._fnPlace = () => popup.setPosition();
      // The first animation fades in and the second fades out. Each swaps one class for the other,
      // so the renderer has to write exactly one of the two for them to find.
      popup.setAnimations(
        animations.byStyle((root) => root.classList.replace("vekMPopoverTransparent", "vekMPopoverOpaque")),
        animations.byStyle((root) => root.classList.replace("vekMPopoverOpaque", "vekMPopoverTransparent")),
      );
      popup.attachOpened(() => this.fireAfterOpen({ openBy: this._oOpenBy })).attachClosed(() => this._onClosed());
      popup.onvekescape = (event) => this._closeByKey(event);
      popup._dismiss = () => this.close();
      popup._applyPosition = (position) => {
        // The renderer reads this too: a popover that has a position and is shown is drawn opaque
        // at once.
        popup._oLastPosition = position;
        this._oLayout.apply();
      };
      this.setFollowOf(true);
      this._watchSize(() => popup._isShown() && this._oLayout.apply());
    },

    /** A closed popover is drawn when it opens, and its parent never draws it. */
    invalidate(origin?: ManagedObject): void {
      // While open it is rendered like other controls; otherwise only the mark is taken away that
      // lets the popup reuse what is drawn. The check for oPopup covers calls that come before
      // init() has made it.
      if (this.isOpen()) Control.prototype.invalidate.call(this, origin);
      else if (this.oPopup) this.oPopup._bStaysDrawn = false;
    },

    onBeforeRendering(): void {
      const scrolls = !this._hasSingleScrollableContent();
      const horizontal = scrolls && this.getHorizontalScrolling();
      const vertical = scrolls && this.getVerticalScrolling();
      // Made once, the first time the content does not scroll by itself, and then kept. If the
      // content later scrolls by itself, both directions are switched off below instead of the
      // delegate being destroyed.
      if (scrolls) this._oScroller ??= new ScrollEnablement(this, `${this.getId()}-scroll`, { horizontal, vertical });
      this._oScroller?.setHorizontal(horizontal);
      this._oScroller?.setVertical(vertical);
      this.oPopup.setModal(this.getModal());
    },

    getScrollDelegate(): ScrollEnablement | undefined {
      return this._oScroller;
    },

    _hasSingleScrollableContent(): boolean {
      return popupParts.scrollsByItself(this.getContent());
    },

    /** @param skipRegistry Keeps the popover out of the `InstanceManager`. */
    openBy<This extends Control>(this: This, opener?: Opener | null, skipRegistry?: boolean): This {
      const popover = this as Control as Popover;
      // Asking again with the opener it is already shown for does nothing, so beforeOpen is not
      // fired twice.
      if (!opener || (popover.oPopup._isShown() && opener === popover._oOpenBy)) return this;
      // Either shown for another opener or still closing. Both times the new opening has to wait
      // until _onClosed() runs.
      if (popover.isOpen()) {
        popover.close();
        // Must follow close(), which drops any waiting opening and would drop this one as well. Of
        // several requests made in the meantime, the last one wins.
        popover._aNextOpening = [opener, skipRegistry];
        return this;
      }
      popover._oOpenBy = opener;
      Popup.adopt(popover);
      popover.fireBeforeOpen({ openBy: opener });
      // A beforeOpen handler may have destroyed the popover.
      if (!popover.bIsDestroyed) popover._open(opener);
      // Asked again because _open() can give up, for example when the opener has no node; such a
      // popover must not be registered.
      if (popover.isOpen() && !skipRegistry) InstanceManager.addPopoverInstance(popover);
      return this;
    },

    // Finds the anchor and its node, opens the popup there and then settles the focus. It returns
    // early, with an error in the log, if the placement is unknown or the opener is not rendered.
    _open(opener: Opener): void {
      const { oPopup: popup } = this;
      const control = opener instanceof Node ? ElementRegistry.closest(opener as HTMLElement) : opener;
      this._oAnchor = (control && standIns.get(control)?.()) || opener;
      const node = this._getOpenByDomRef();
      if (!Object.values<string>(library.PlacementType).includes(this.getPlacement())) {
        log.error(`${this.getPlacement()}is not a valid value! It can only be top, right, bottom or left`);
        return;
      }
      if (!node) {
        log.error(`vek.m.Popover id = ${this.getId()}: is opened by a control which isn't rendered yet.`);
        return;
      }
      // The area is remembered by id, so a node without one is given one here.
      node.id ||= script.uid();
      popup.removeChildPopup(this._sOpenerAreaId).setAutoCloseAreas([node]).setModal(this.getModal());
      this._sOpenerAreaId = node.id;
      // Known from the start, or the focus would leave a field in which a word is being composed, and end that.
      popup.setInitialFocusId(this.getInitialFocus());
      popup.open(undefined, undefined, undefined, this._oAnchor);
      if (!popup.isOpen()) return;
      // What stayed drawn has lost its position while it was hidden.
      if (popup._bStaysDrawn) this._oScroller?.refresh();
      const parts = [this.getDomRef("cont"), this.getDomRef()];
      // Set a second time because the first element that can take the focus can only be looked for
      // once the popover is drawn. An initialFocus set by the application still goes first.
      popup.setInitialFocusId(this.getInitialFocus() || popupParts.firstFocusId(this, ...parts));
      // Attached only after a successful opening; _onClosed() detaches it.
      Device.resize.attachHandler(this._fnPlace);
    },

    // Looked up anew at each call, since a control may get another node when it is rendered again.
    _getOpenByDomRef(): HTMLElement | null {
      const opener = this._oAnchor;
      return (opener && "getDomRef" in opener ? opener.getDomRef() : anchors.nodeOf(opener)) as HTMLElement | null;
    },

    /** Takes back what the last placing has set. */
    _clearCSSStyles(): void {
      // Only percentages are converted, against the inner size of the window; a size such as
      // "20rem" passes through unchanged.
      const absolute = (size: string, whole: number) =>
        size.indexOf("%") > 0 ? (library.PopupHelper.calcPercentageSize(size, whole) ?? "") : size;
      const style = (part: string | undefined, values: Partial<CSSStyleDeclaration>) =>
        Object.assign(this.getDomRef(part)?.style ?? {}, values);
      style("cont", {
        width: absolute(this.getContentWidth(), innerWidth),
        height: absolute(this.getContentHeight(), innerHeight),
      });
      style(undefined, { left: "", right: "", top: "", maxWidth: "", maxHeight: "" });
      style("arrow", { left: "", top: "" });
      // Replaces the whole attribute, so classes that a placing has added to the arrow go as well.
      this.$("arrow").attr("class", "vekMPopoverArr");
    },

    isOpen(): boolean {
      return Boolean(this.oPopup?.isOpen());
    },

    /** Whether the popover moves with its opener, and closes when that goes or leaves the window. */
    setFollowOf(follows: boolean): Popover {
      this.oPopup.setFollowOf(follows ? ({ currentOfRect }) => this._follow(currentOfRect) : null);
      return this;
    },

    _follow(opener: Rect): void {
      const view = anchors.viewRect();
      // Wholly outside, not just cut off: with a view from 0 to 1000, an opener at left -60 and 50
      // wide ends at -10 and is outside, while one at -40 ends at 10 and still counts as inside.
      const isOutside = (start: "left" | "top", extent: "width" | "height") =>
        opener[start] + opener[extent] < view[start] || opener[start] > view[start] + view[extent];
      // The keyboard of a touch device may push the opener out while the user types in the popover.
      const isTyping = !Device.system.desktop && document.activeElement?.matches("input, textarea");
      if (!isTyping && (isOutside("left", "width") || isOutside("top", "height"))) this.close();
      else this._oLayout.apply();
    },

    onfocusin(event: ControlEvent): void {
      popupFocus.passOnFromGuard(this.getDomRef(), event.target);
    },

    onkeydown(event: ControlEvent): void {
      if (event.keyCode === KeyCodes.F4 && event.altKey) this._closeByKey(event);
    },

    // Shared by Escape and Alt+F4. A marked event has already been dealt with by something else,
    // such as a control inside, and must not close the popover too. Stopping the event keeps it
    // from closing an outer popup along with this one.
    _closeByKey(event: ControlEvent): void {
      if (event.isMarked()) return;
      event.stopPropagation();
      event.preventDefault();
      this.close();
    },

    onmousedown(event: ControlEvent): void {
      const root = this.getDomRef();
      if (!root || !event.target.matches(".vekMPopoverResizeHandle")) return;
      // Measured once at the start, so each move counts from there and does not add to the move
      // before.
      const { offsetWidth, offsetHeight } = this.getDomRef("cont") ?? root;
      const direction = Configuration.current.getRTL() ? -1 : 1;
      const resize = ({ clientX, clientY }: MouseEvent) => {
        // With a width of 500, moving 80 to the right gives 580, or 420 from right to left. Moving
        // 200 to the left gives 300, which is raised to 400.
        const width = Math.max(offsetWidth + (clientX - event.clientX) * direction, LEAST_RESIZED.width);
        // Moving up makes it higher: from 300, a move of 50 upwards gives 350.
        const height = Math.max(offsetHeight + event.clientY - clientY, LEAST_RESIZED.height);
        this.setProperty("contentWidth", `${width}px`, true).setProperty("contentHeight", `${height}px`, true);
        this._oLayout.apply();
      };
      this._oResizing?.abort();
      root.classList.add("vekMPopoverResizing");
      this._oResizing = popupParts.trackMouse(event, resize, () => root.classList.remove("vekMPopoverResizing"));
    },

    close<This extends Control>(this: This): This {
      const popover = this as Control as Popover;
      // A plain close() also cancels an opening that is still waiting.
      popover._aNextOpening = undefined;
      // The announcing flag also serves a beforeClose handler that calls openBy() with another
      // opener: the inner close() ends here, the opening is stored, and it runs once this closing
      // is over.
      if (!popover.oPopup._isShown() || popover._bAnnouncing) return this;
      popover._bAnnouncing = true;
      try {
        popover.fireBeforeClose({ openBy: popover._oOpenBy });
      } finally {
        popover._bAnnouncing = false;
      }
      popover.oPopup.close();
      return this;
    },

    _onClosed(): void {
      const next = this._aNextOpening;
      // Cleared before afterClose is fired, so that an opening stored by a handler of that event
      // is not wiped out.
      this._aNextOpening = undefined;
      this._oResizing?.abort();
      Device.resize.detachHandler(this._fnPlace);
      // An opening with skipRegistry has left it unregistered.
      if (InstanceManager.isPopoverOpen(this)) InstanceManager.removePopoverInstance(this);
      // A popover that is being destroyed neither tells its listeners nor opens again.
      if (!this._bIsBeingDestroyed) this.fireAfterClose({ openBy: this._oOpenBy });
      if (next && !this._bIsBeingDestroyed) this.openBy(...next);
    },

    exit(): void {
      this.oPopup.destroy();
      this._oScroller?.destroy();
    },
  },
);

declare global {
  interface VekTypes {
    "vek.m.Popover": Popover;
  }
}

export default Popover;
