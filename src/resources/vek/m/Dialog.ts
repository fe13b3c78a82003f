/*
 * Shows content in a modal popup with optional header, sub-header and footer buttons. open fires
 * beforeOpen, opens the popup, sets the focus, and registers the dialog and a resize handler.
 * close fires beforeClose and closes the popup, whose closed event leads to _onClosed, where the
 * registrations are undone and afterClose is fired. DialogFrame supplies size and corner for each
 * placement, DialogBars the title bar and the toolbar. _oCloseTrigger links these steps: a footer
 * press sets it, typing or Escape clears it, and both close events report it as origin.
 */
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import type ManagedObject from "vek/ui/base/ManagedObject";
import Configuration from "vek/ui/core/Configuration";
import Control from "vek/ui/core/Control";
import ScrollEnablement from "vek/ui/core/delegate/ScrollEnablement";
import InvisibleText from "vek/ui/core/InvisibleText";
import Popup from "vek/ui/core/Popup";
import animations from "vek/ui/core/popup/animations";
import popupFocus from "vek/ui/core/popup/popupFocus";
import Device from "vek/ui/Device";
import type { ControlEvent } from "vek.util.events";
import log from "vek.util.log";
import type Button from "./Button";
import DialogBars from "./dialog/DialogBars";
import DialogFrame from "./dialog/DialogFrame";
import getText from "./helpers/getText";
import InstanceManager from "./InstanceManager";
import library from "./library";
import popupParts from "./popupParts";

interface Dialog extends Declared<typeof dialogClass> {
  oPopup: Popup;
  _oBars: DialogBars;
  _oFrame: DialogFrame;
  /**
   * Missing until the first rendering with content that doesn't scroll by itself.
   */
  _oScroller?: ScrollEnablement;
  /** The button that was pressed last. */
  _oCloseTrigger: Button | null;
  /**
   * Buttons whose firePress is already wrapped; held weakly, so a discarded button can be
   * collected.
   */
  _oWatchedButtons: WeakSet<Button>;
  /**
   * True while beforeClose is being fired, so that a close call from a handler does nothing.
   */
  _bAnnouncing?: boolean;
  /**
   * Kept as one function, because detaching the resize handler needs the same reference that was
   * attached.
   */
  _fnPlace: () => void;
}

const ORIGIN = { parameters: { origin: { type: "vek.m.Button" } } } as const;

const dialogClass = defineClass("vek.m.Dialog").extends(
  Control,
  {
    library: "vek.m",
    interfaces: ["vek.ui.core.PopupInterface"],
    properties: {
      title: { type: "string" },
      /** Beside the title; without one, the state brings its own. */
      icon: { type: "vek.ui.core.URI" },
      showHeader: { type: "boolean", defaultValue: true },
      type: { type: "vek.m.DialogType", defaultValue: "Standard" },
      state: { type: "vek.ui.core.ValueState", defaultValue: "None" },
      stretch: { type: "boolean", defaultValue: false },
      stretchOnPhone: { type: "boolean", defaultValue: false },
      contentWidth: { type: "vek.ui.core.CSSSize" },
      contentHeight: { type: "vek.ui.core.CSSSize" },
      horizontalScrolling: { type: "boolean", defaultValue: true },
      verticalScrolling: { type: "boolean", defaultValue: true },
      resizable: { type: "boolean", defaultValue: false },
      draggable: { type: "boolean", defaultValue: false },
      /** Lets no part of it be dragged out of the window. */
      keepInWindow: { type: "boolean", defaultValue: false },
    },
    defaultAggregation: "content",
    aggregations: {
      content: { type: "vek.ui.core.Control", singularName: "content" },
      customHeader: { type: "vek.m.IBar", multiple: false },
      subHeader: { type: "vek.m.IBar", multiple: false },
      beginButton: { type: "vek.m.Button", multiple: false },
      endButton: { type: "vek.m.Button", multiple: false },
      buttons: { type: "vek.m.Button", singularName: "button" },
      _valueState: { type: "vek.ui.core.InvisibleText", multiple: false, visibility: "hidden" },
      _header: { type: "vek.m.Bar", multiple: false, visibility: "hidden" },
      _toolbar: { type: "vek.m.OverflowToolbar", multiple: false, visibility: "hidden" },
    },
    associations: {
      initialFocus: { type: "vek.ui.core.Control", multiple: false },
      ariaLabelledBy: { type: "vek.ui.core.Control", multiple: true, singularName: "ariaLabelledBy" },
      ariaDescribedBy: { type: "vek.ui.core.Control", multiple: true, singularName: "ariaDescribedBy" },
    },
    events: { beforeOpen: {}, afterOpen: {}, beforeClose: ORIGIN, afterClose: ORIGIN },
  },
  {
    init(): void {
      this._oCloseTrigger = null;
      this._oWatchedButtons = new WeakSet();
      this._oBars = new DialogBars(this);
      this._oFrame = new DialogFrame(this);
      this._fnPlace = () => this._place();
      const popup = new Popup(this).setNavigationMode("SCOPE");
      this.oPopup = popup;
      popup.setModal(
        true,
        Device.os.ios && Device.system.phone ? "vekMDialogTransparentBlk" : "vekMDialogBlockLayerInit",
      );
      popup.setAnimations(
        animations.byStyle((root) => root.classList.add("vekMDialogOpen")),
        animations.byStyle((root) => root.classList.remove("vekMDialogOpen")),
      );
      popup.attachOpened(() => this.fireAfterOpen()).attachClosed(() => this._onClosed());
      popup.onvekescape = (event) => this._onEscape(event);
      // The size is written first, so that the base method positions the box with its new size.
      // The frame's corner replaces whatever "at" came in. While there is no element, the size
      // goes into a throwaway object.
      popup._applyPosition = (position) => {
        Object.assign(this.getDomRef()?.style ?? {}, this._oFrame.getSize());
        Popup.prototype._applyPosition.call(popup, { ...position, at: this._oFrame.getCorner() });
      };
      // Read at creation, so changing the flag affects only dialogs made afterwards.
      if (Dialog._bPaddingByDefault) this.addStyleClass("vekUiPopupWithPadding");
    },

    /** A closed dialog is drawn when it opens, and its parent never draws it. */
    invalidate(origin?: ManagedObject): void {
      if (this.isOpen()) Control.prototype.invalidate.call(this, origin);
      else if (this.oPopup) this.oPopup._bStaysDrawn = false;
    },

    onBeforeRendering(): void {
      if (this._scrollsByItself()) {
        this.setProperty("verticalScrolling", false, true).setProperty("horizontalScrolling", false, true);
        log.info(
          `VerticalScrolling and horizontalScrolling in vek.m.Dialog with ID ${this.getId()} has been disabled because there's scrollable content inside`,
        );
      } else {
        // Created once and kept; later changes of the two properties reach it through the setters,
        // not through this call.
        this._oScroller ??= new ScrollEnablement(this, `${this.getId()}-scroll`, {
          horizontal: this.getHorizontalScrolling(),
          vertical: this.getVerticalScrolling(),
        });
      }
      // Runs at each rendering so that buttons added since the last one are watched too; those
      // already known are skipped.
      for (const button of this._getFooterButtons()) this._watchButton(button);
      this._oBars.update();
      this._updateStateLabel();
    },

    _scrollsByItself(): boolean {
      return popupParts.scrollsByItself(this.getContent());
    },

    // A "Message" dialog ignores stretch, yet stretchOnPhone still applies to it on a phone.
    _isStretched(): boolean {
      const fillsWindow = this.getStretch() && this.getType() !== "Message";
      return fillsWindow || (this.getStretchOnPhone() && Device.system.phone);
    },

    // A custom header is used even when showHeader is false; that property governs only the
    // built-in title bar.
    _getAnyHeader(): Control | null {
      return this.getCustomHeader() ?? (this.getShowHeader() ? this._oBars.titleBar : null);
    },

    _getFooterButtons(): Button[] {
      return [this.getBeginButton(), ...this.getButtons(), this.getEndButton()].filter((button) => !!button);
    },

    /** The app's handlers close the dialog, so the button must be known before the first of them runs. */
    _watchButton(button: Button): void {
      if (this._oWatchedButtons.has(button)) return;
      this._oWatchedButtons.add(button);
      const { firePress } = button;
      // The wrapper stays on the button even after it has moved elsewhere, so both conditions are
      // checked again at each press. The original firePress is called with the button as this, and
      // its result is handed back.
      Reflect.set(button, "firePress", (...args: []) => {
        if (this.isOpen() && this._getFooterButtons().includes(button)) this._oCloseTrigger = button;
        return firePress.apply(button, args);
      });
    },

    // The old label and its association go first, so repeated renderings leave one label at most.
    // State "Error" looks up DIALOG_STATE_ERROR; "None", or accessibility switched off, ends with
    // no label.
    _updateStateLabel(): void {
      const id = `${this.getId()}-state`;
      const state = this.getState();
      this.removeAssociation("ariaLabelledBy", id, true);
      this.destroyAggregation("_valueState", true);
      if (state === "None" || !Configuration.current.getAccessibility()) return;
      const label = new InvisibleText(id).setText(getText(`DIALOG_STATE_${state.toUpperCase()}`));
      this.setAggregation("_valueState", label, true).addAssociation("ariaLabelledBy", id, true);
    },

    setVerticalScrolling(scrolls?: boolean | null): Dialog {
      this._setScrolling("verticalScrolling", scrolls);
      this._oScroller?.setVertical(this.getVerticalScrolling());
      return this;
    },

    setHorizontalScrolling(scrolls?: boolean | null): Dialog {
      this._setScrolling("horizontalScrolling", scrolls);
      this._oScroller?.setHorizontal(this.getHorizontalScrolling());
      return this;
    },

    // Content that scrolls by itself forces the property to false whatever was asked for. The
    // class name matches the renderer's, such as vekMDialogVerScrollDisabled for
    // verticalScrolling, and is toggled directly on the element if the dialog has one.
    _setScrolling(name: "verticalScrolling" | "horizontalScrolling", scrolls?: boolean | null): void {
      const isRefused = this._scrollsByItself();
      if (isRefused) log.warning(`vek.m.Dialog: property ${name} automatically reset to false. See documentation.`);
      this.setProperty(name, isRefused ? false : scrolls);
      const styleClass = `vekMDialog${name === "verticalScrolling" ? "Ver" : "Hor"}ScrollDisabled`;
      this.getDomRef()?.classList.toggle(styleClass, !this.getProperty(name));
    },

    getScrollDelegate(): ScrollEnablement | undefined {
      return this._oScroller;
    },

    open<This extends Control>(this: This): This {
      const dialog = this as Control as Dialog;
      dialog.oPopup._finishClosing();
      if (popupParts.isGone(dialog) || dialog.isOpen()) return this;
      Popup.adopt(dialog);
      dialog.fireBeforeOpen();
      // A beforeOpen handler may have destroyed the dialog, and then it must not be opened any
      // more.
      if (dialog.bIsDestroyed) return this;
      dialog.oPopup.open();
      if (!dialog.isOpen()) return this;
      if (dialog.oPopup._bStaysDrawn) dialog._oScroller?.refresh();
      const parts = [dialog.getDomRef("cont"), dialog.getDomRef("footer")];
      // The initialFocus association wins; otherwise the search is given the content before the
      // footer.
      const focusId = dialog.getInitialFocus() || popupParts.firstFocusId(dialog, ...parts);
      dialog.oPopup.setInitialFocusId(focusId);
      popupFocus.enterField(dialog.getDomRef() as HTMLElement, focusId);
      // Reached only when the popup is really open; _onClosed undoes this registration and the
      // resize handler.
      InstanceManager.addDialogInstance(dialog);
      Device.resize.attachHandler(dialog._fnPlace);
      return this;
    },

    isOpen(): boolean {
      return Boolean(this.oPopup?.isOpen());
    },

    _place(): void {
      this.oPopup.setPosition();
    },

    onfocusin(event: ControlEvent): void {
      popupFocus.passOnFromGuard(this.getDomRef(), event.target);
    },

    onmousedown(event: ControlEvent): void {
      this._oFrame.onMouseDown(event);
    },

    /** Who goes on typing after "Save" was refused closes the dialog by what comes next. */
    oninput(): void {
      this._oCloseTrigger = null;
    },

    // A marked event is left alone. Stopping the event keeps it from reaching controls around this
    // one, and the trigger is cleared so that origin is null for a dialog closed by Escape.
    _onEscape(event: ControlEvent): void {
      if (event.isMarked()) return;
      event.stopPropagation();
      this._oCloseTrigger = null;
      this.close();
    },

    close<This extends Control>(this: This): This {
      const dialog = this as Control as Dialog;
      dialog.getDomRef()?.classList.remove("vekDialogDisableTransition");
      if (!dialog.oPopup._isShown() || dialog._bAnnouncing) return this;
      library.closeKeyboard();
      dialog._bAnnouncing = true;
      // Handlers get no veto, since nothing they return is read. The flag is dropped even if
      // firing throws, or the dialog could never be closed again; in that case the popup stays
      // open, because its close call is not reached.
      try {
        dialog.fireBeforeClose({ origin: dialog._oCloseTrigger as Button });
      } finally {
        dialog._bAnnouncing = false;
      }
      dialog.oPopup.close();
      return this;
    },

    _onClosed(): void {
      // Saved before the field is cleared, because afterClose comes last: a handler that opens the
      // dialog again finds the trigger and the frame reset and the registrations gone.
      const origin = this._oCloseTrigger as Button;
      this._oCloseTrigger = null;
      this._oFrame.reset();
      Device.resize.detachHandler(this._fnPlace);
      if (InstanceManager.isDialogOpen(this)) InstanceManager.removeDialogInstance(this);
      // No afterClose is fired while the dialog is being destroyed.
      if (!this._bIsBeingDestroyed) this.fireAfterClose({ origin });
    },

    exit(): void {
      this.oPopup.destroy();
      this._oBars.destroy();
      this._oScroller?.destroy();
    },
  },
);

/** A window over the page that must be answered or closed before the page can be used again. */
const Dialog = Object.assign(dialogClass, {
  _bPaddingByDefault: false as boolean,
  _mStateClasses: { None: "", Success: "vekMDialogSuccess", Warning: "vekMDialogWarning", Error: "vekMDialogError" },
});

declare global {
  interface VekTypes {
    "vek.m.Dialog": Dialog;
  }
}

export default Dialog;
