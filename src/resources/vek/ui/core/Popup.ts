import defineClass, { type Declared } from "vek/ui/base/defineClass";
import ManagedObject from "vek/ui/base/ManagedObject";
import jQuery from "vek/ui/thirdparty/jquery";
import dom from "vek.util.dom";
import type { ControlEvent } from "vek.util.events";
import log from "vek.util.log";
import script from "vek.util.script";
import Control from "./Control";
import Element from "./Element";
import userKeys from "./input/userKeys";
import anchors, { type Anchor, type Rect } from "./popup/anchors";
import animations, { type Animation, type Duration } from "./popup/animations";
import childPopups from "./popup/childPopups";
import docking, { type Position } from "./popup/docking";
import following, { type FollowHandler, type FollowOf } from "./popup/following";
import layers from "./popup/layers";
import PopupWatch from "./popup/PopupWatch";
import popupFocus from "./popup/popupFocus";
import RenderLoop from "./RenderLoop";
import RenderManager from "./RenderManager";

type Content = Element | HTMLElement | JQuery;
type Optional<Value> = Value | null | undefined;
type PositionArguments = [
  my?: Optional<string>,
  at?: Optional<Position["at"]>,
  of?: Optional<Anchor>,
  offset?: Optional<string>,
  collision?: Optional<string>,
];
type OpenArguments = [
  my?: Optional<string>,
  at?: Optional<Position["at"]>,
  of?: Optional<Anchor>,
  offset?: Optional<string>,
  collision?: Optional<string>,
  followOf?: FollowOf,
];

interface Popup extends Declared<typeof popupClass> {
  oContent: Optional<Content>;
  eOpenState: VekTypes["vek.ui.core.OpenState"];
  bOpen: boolean;
  touchEnabled: boolean;
  /** Whether closing gives the focus back to where it was before opening. */
  restoreFocus: boolean;
  _popupUID: string;
  _iZIndex: number;
  _bModal: boolean;
  _bShadow: boolean;
  _bAutoClose: boolean;
  _sModalCSSClass?: string;
  _sNavigationMode?: string;
  _sInitialFocusId?: string | null;
  /** For the next opening. */
  _oPosition: Position;
  _oLastPosition?: Position;
  _oLastOfRect?: Rect | null;
  _bFollowOf: boolean;
  _followOfHandler?: FollowHandler;
  _animations: { open: Animation; close: Animation };
  _durations: { open: Duration; close: Duration };
  /** Stands for the running animation; the end of an earlier one counts for nothing. */
  _oTransition?: object;
  _oChildIds: Set<string>;
  _mFocusEvents?: Record<string, (channel: string, event: string, data: { id: string }) => void>;
  _oWatch: PopupWatch;
  _oContentDelegate: object;
  /** For owners of content that takes long to draw: the next opening shows it as it is in the page. */
  _bStaysDrawn?: boolean;
  /** For owners: a press beside the popup while it is the uppermost modal one. */
  _onBlockLayerPress?: () => unknown;
}

const popupClass = defineClass("vek.ui.core.Popup").extends(
  ManagedObject,
  { library: "vek.ui.core", events: { opened: {}, closed: {} } },
  {
    constructor: function (this: Popup, content?: Optional<Content>, modal = false, shadow = true, autoClose = false) {
      ManagedObject.call(this);
      this.eOpenState = "CLOSED";
      this.bOpen = this._bFollowOf = false;
      this.touchEnabled = navigator.maxTouchPoints > 0;
      this.restoreFocus = true;
      this._popupUID = script.uid();
      this._iZIndex = 0;
      this._oPosition = { my: "center center", at: "center center", of: document, offset: "0 0", collision: "flip" };
      this._animations = { open: animations.fadeIn, close: animations.fadeOut };
      this._durations = { open: "fast", close: "fast" };
      this._oChildIds = new Set();
      this._oWatch = new PopupWatch(this);
      this._oContentDelegate = {
        onAfterRendering: () => this._onContentDrawn(),
        // A library that loads with the popup has its style sheet, and so the content its size, only now.
        onThemeChanged: () => this._dockAgain(),
        onvekescape: (event: ControlEvent) => this.onvekescape(event),
      };
      this.setContent(content).setModal(modal).setShadow(shadow).setAutoClose(autoClose);
    },

    ...childPopups,
    ...following.members,

    setContent(content: Optional<Content>): Popup {
      if (this.oContent instanceof Element) this.oContent.removeDelegate(this._oContentDelegate);
      this.oContent = content;
      if (content instanceof Element) content.addDelegate(this._oContentDelegate);
      return this;
    },

    getContent(): Optional<Content> {
      return this.oContent;
    },

    /** @param styleClass For the block layer. */
    setModal(modal: boolean, styleClass?: string): Popup {
      const hasChanged = this._bModal !== Boolean(modal);
      this._bModal = Boolean(modal);
      this._sModalCSSClass = styleClass;
      if (hasChanged && this._isShown()) this[modal ? "_showBlockLayer" : "_hideBlockLayer"]();
      return this;
    },

    getModal(): boolean {
      return this._bModal;
    },

    setShadow(shadow: boolean): Popup {
      this._bShadow = Boolean(shadow);
      if (this.bOpen) this._getRoot()?.classList.toggle("vekUiShd", this._bShadow);
      return this;
    },

    /** Whether a press or the focus outside closes the popup. */
    setAutoClose(autoClose: boolean): Popup {
      this._bAutoClose = autoClose;
      return this;
    },

    getAutoClose(): boolean {
      return this._bAutoClose;
    },

    /** With "SCOPE" the tab key stays inside, as it does in every modal popup. */
    setNavigationMode(mode?: string): Popup {
      this._sNavigationMode = mode;
      return this;
    },

    setInitialFocusId(id?: string | null): Popup {
      this._sInitialFocusId = id;
      return this;
    },

    setAnimations(open?: Optional<Animation>, close?: Optional<Animation>): Popup {
      if (typeof open === "function") this._animations.open = open;
      if (typeof close === "function") this._animations.close = close;
      return this;
    },

    /** With 0 there is no animation, and the popup is open or closed at once. */
    setDurations(open?: Optional<number>, close?: Optional<number>): Popup {
      if (typeof open === "number" && open >= 0) this._durations.open = open;
      if (typeof close === "number" && close >= 0) this._durations.close = close;
      return this;
    },

    /** What is left out stays as it is. */
    setPosition(...given: PositionArguments): Popup {
      this._storePosition(...given);
      if (this._isShown()) this._applyPosition(this._oPosition);
      return this;
    },

    _storePosition(...[my, at, of, offset, collision]: PositionArguments): void {
      const given = Object.entries({ my, at, of, offset, collision }).filter(([, value]) => value);
      this._oPosition = { ...this._oPosition, ...Object.fromEntries(given) };
    },

    isOpen(): boolean {
      return this.bOpen;
    },

    getOpenState(): VekTypes["vek.ui.core.OpenState"] {
      return this.eOpenState;
    },

    /** Open or opening. */
    _isShown(): boolean {
      return this.eOpenState === "OPEN" || this.eOpenState === "OPENING";
    },

    open(duration?: Optional<Duration>, ...[my, at, of, offset, collision, followOf]: OpenArguments): void {
      this._finishClosing();
      if (this.bOpen || !this.oContent) return;
      this._oWatch.rememberFocus();
      this._storePosition(my, at, of, offset, collision);
      if (this.oContent instanceof Control) Popup.adopt(this.oContent);
      this.bOpen = true;
      this.eOpenState = "OPENING";
      this._oLastPosition = undefined;
      this._iZIndex = layers.getNextZIndex();
      const root = this._drawForOpening();
      if (!root) return;
      this._joinParentPopup(root);
      layers.openPopups.add(this);
      if (this._bModal) this._showBlockLayer();
      this._dress(root);
      this._applyPosition(this._oPosition);
      if (followOf !== undefined) this.setFollowOf(followOf);
      this._addFocusEventListeners();
      // Keys must not reach the blocked page while the popup comes in. But a text that is under way would be cut off.
      if (this._bModal && !this._isFocusInsidePopup() && !userKeys.isAtText()) popupFocus.focusRoot(root);
      this._animate("open", duration, () => this._finishOpening());
    },

    /** Content that writes nothing, or fails to, leaves the popup closed. */
    _drawForOpening(): HTMLElement | undefined {
      let root: HTMLElement | undefined;
      try {
        root = this._$(!this._bStaysDrawn)[0];
      } finally {
        if (!root) Object.assign(this, { bOpen: false, eOpenState: "CLOSED" });
      }
      if (root && !root.isConnected) RenderLoop.getStaticAreaRef().append(root);
      return root;
    },

    _finishOpening(): void {
      this.eOpenState = "OPEN";
      if (this._bModal && userKeys.isAtText()) userKeys.whenWritten().then(() => this._enter());
      else this._enter();
      this.fireOpened();
      this._stopFollowing();
      this._startFollowing();
    },

    _enter(): void {
      const root = this._getRoot();
      const wantsFocus = (this._bModal || this._bAutoClose || this._sInitialFocusId) && !layers.isBlocked(this);
      const hasFocusInside = this._isFocusInsidePopup() && document.activeElement !== root;
      if (root && this._isShown() && wantsFocus && !hasFocusInside) popupFocus.enter(root, this._sInitialFocusId);
    },

    /** Owners may replace this on their popup. */
    onvekescape(event: ControlEvent): void {
      if (!this._bAutoClose || event.isMarked()) return;
      event.setMarked();
      this._dismiss();
    },

    /** The popup closes for a reason of its own. An owner that announces closings replaces this. */
    _dismiss(duration?: Duration): void {
      this.close(duration);
    },

    close(duration?: Optional<Duration>): void {
      if (duration === 0) this._finishClosing();
      if (!this._isShown()) return;
      this.eOpenState = "CLOSING";
      this._stopFollowing();
      this._removeFocusEventListeners();
      this._hideBlockLayer();
      this._oWatch.returnFocus();
      this._oWatch.refuseInput();
      this._animate("close", duration, () => this._finishClosing());
    },

    /** Cuts the closing animation short, if there is one. */
    _finishClosing(): void {
      if (this.eOpenState !== "CLOSING") return;
      this._oTransition = undefined;
      this._oWatch.stop();
      this.eOpenState = "CLOSED";
      this.bOpen = false;
      layers.openPopups.delete(this);
      // The browser takes the focus from hidden nodes only with its next frame; an opening before that would keep it.
      if (this._isFocusInsidePopup()) (document.activeElement as HTMLElement).blur();
      const root = this._getRoot();
      if (root) this._dress(root);
      this._oWatch.forgetFocus();
      this.fireClosed();
    },

    _animate(kind: "open" | "close", given: Optional<Duration>, finish: () => void): void {
      const duration = given ?? this._durations[kind];
      const root = this._getRoot();
      const transition = {};
      const done = () => {
        if (this._oTransition !== transition) return;
        this._oTransition = undefined;
        finish();
      };
      this._oTransition = transition;
      if (duration === 0 || !root) done();
      else this._animations[kind](jQuery(root), duration, done);
    },

    /** Owners may replace this step, and call the original from theirs. */
    _applyPosition(position: Position): void {
      const root = this._getRoot();
      if (root) docking.dock(root, position);
      this._oLastPosition = position;
      this._oLastOfRect = anchors.rectOf(position.of);
    },

    _getRoot(): HTMLElement | null {
      const content = this.oContent;
      return content instanceof Element ? content.getDomRef() : ((content && jQuery(content)[0]) ?? null);
    },

    /** The content's markup. A control that has none is drawn into the static area, unless `getOnly` is set. */
    _$(forceRendering?: boolean, getOnly?: boolean): JQuery {
      const content = this.oContent;
      if (content instanceof Control && (forceRendering || !(content.getDomRef() || getOnly))) {
        log.info(`Rendering of popup content: ${content.getId()}`);
        new RenderManager().render(content, RenderLoop.getStaticAreaRef());
      }
      const root = this._getRoot();
      root?.setAttribute("data-vek-ui-popup", this._popupUID);
      this._subscribe();
      return root ? jQuery(root) : jQuery();
    },

    /** Gives the root what belongs to the popup's state. */
    _dress(root: HTMLElement): void {
      root.setAttribute("data-vek-ui-popup", this._popupUID);
      root.classList.toggle("vekUiShd", this._bShadow);
      root.style.zIndex = String(this._iZIndex);
      root.style.visibility = this.bOpen ? "visible" : "hidden";
      root.style.display = this.bOpen ? "" : "none";
      if (this.bOpen && getComputedStyle(root).display === "none") root.style.display = "block";
    },

    _onContentDrawn(): void {
      const root = this._getRoot();
      // Content may also be shown in the page, between its times in a popup.
      if (!root || (!this.bOpen && root.parentNode !== RenderLoop.getStaticAreaRef())) return;
      this._dress(root);
      this._dockAgain();
    },

    _dockAgain(): void {
      if (this.bOpen && this._oLastPosition) this._applyPosition(this._oLastPosition);
    },

    _isFocusInsidePopup(): boolean {
      return dom.containsOrEquals(this._getRoot(), document.activeElement);
    },

    _addFocusEventListeners(): void {
      this._oWatch.start();
    },

    _removeFocusEventListeners(): void {
      this._oWatch.stop();
      for (const id of this.getChildPopups()) this.closePopup(id);
    },

    _showBlockLayer(): void {
      layers.block(this, this._sModalCSSClass);
    },

    _hideBlockLayer(): void {
      layers.unblock(this);
    },

    destroy(): void {
      this.close(0);
      this.setContent(null).setFollowOf(null);
      this._unsubscribe();
      ManagedObject.prototype.destroy.call(this);
    },
  },
);

const HORIZONTALS = ["Begin", "Left", "Center", "Right", "End"] as const;
const VERTICALS = ["Top", "Center", "Bottom"] as const;

/** Shows a control or a node above the page, docked at an anchor. */
const Popup = Object.assign(popupClass, {
  ...following.statics,

  /** `Dock.BeginTop` is "begin top". Begin and end follow the reading direction. */
  Dock: Object.fromEntries(
    HORIZONTALS.flatMap((across) => VERTICALS.map((down) => [across + down, `${across} ${down}`.toLowerCase()])),
  ) as Record<`${(typeof HORIZONTALS)[number]}${(typeof VERTICALS)[number]}`, string>,

  getNextZIndex: layers.getNextZIndex,
  getCurrentFocusInfo: popupFocus.save,
  applyFocusInfo: popupFocus.restore,

  /** Makes a control that has no parent a child of the static area, where the Core's models reach it. */
  adopt(control: Control): void {
    if (!control.getParent()) RenderLoop.getStaticArea().addAggregation("content", control, true);
  },
});

declare global {
  interface VekTypes {
    "vek.ui.core.Popup": Popup;
  }
}

export default Popup;
