/*
 * Wraps either a dialog, on phones, or a popover behind one set of properties, children and
 * events. The choice is made once, in `init`, and the rest of the code works with whichever popup
 * was made. Properties are stored here and passed on to the popup, while children stay here and
 * the popup fetches them through replaced getters. Events travel the other way and are fired again
 * with the opener added. Nothing is drawn for the wrapper itself, so DOM questions go to the
 * popup.
 */
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import type ManagedObject from "vek/ui/base/ManagedObject";
import Control from "vek/ui/core/Control";
import type ScrollEnablement from "vek/ui/core/delegate/ScrollEnablement";
import type Element from "vek/ui/core/Element";
import Popup from "vek/ui/core/Popup";
import Device from "vek/ui/Device";
import Button from "./Button";
import Dialog from "./Dialog";
import getText from "./helpers/getText";
import Popover, { type Opener } from "./Popover";

interface ResponsivePopover extends Declared<typeof ResponsivePopover> {
  _oControl: Dialog | Popover;
  /**
   * Exists only with the dialog.
   */
  _oCloseButton?: Button;
  /**
   * Stays set after closing, so `afterClose` can still tell the opener.
   */
  _oOpenBy?: Opener | null;
}

const OPEN_BY = { parameters: { openBy: { type: "object" } } } as const;
const EVENTS = ["beforeOpen", "afterOpen", "beforeClose", "afterClose"];
/** The children stay here, with their bindings; the popup reads them from here. */
const SHARED_GETTERS = [
  "getContent",
  "getCustomHeader",
  "getSubHeader",
  "getBeginButton",
  "getEndButton",
  "getInitialFocus",
  "getAriaLabelledBy",
  "getAriaDescribedBy",
  "getTooltip_AsString",
] as const;

/** A popover, and on phones a dialog that fills the screen. */
const ResponsivePopover = defineClass("vek.m.ResponsivePopover").extends(
  Control,
  {
    library: "vek.m",
    interfaces: ["vek.ui.core.PopupInterface"],
    properties: {
      placement: { type: "vek.m.PlacementType", defaultValue: "Right" },
      title: { type: "string" },
      showHeader: { type: "boolean", defaultValue: true },
      /** In the title bar of the phone's dialog. */
      showCloseButton: { type: "boolean", defaultValue: true },
      modal: { type: "boolean", defaultValue: false },
      offsetX: { type: "int", defaultValue: 0 },
      offsetY: { type: "int", defaultValue: 0 },
      contentWidth: { type: "vek.ui.core.CSSSize" },
      contentHeight: { type: "vek.ui.core.CSSSize" },
      horizontalScrolling: { type: "boolean", defaultValue: true },
      verticalScrolling: { type: "boolean", defaultValue: true },
    },
    defaultAggregation: "content",
    aggregations: {
      content: { type: "vek.ui.core.Control", singularName: "content" },
      customHeader: { type: "vek.m.IBar", multiple: false },
      subHeader: { type: "vek.m.IBar", multiple: false },
      beginButton: { type: "vek.m.Button", multiple: false },
      endButton: { type: "vek.m.Button", multiple: false },
      _popup: { type: "vek.ui.core.Control", multiple: false, visibility: "hidden" },
    },
    associations: {
      initialFocus: { type: "vek.ui.core.Control", multiple: false },
      ariaLabelledBy: { type: "vek.ui.core.Control", multiple: true, singularName: "ariaLabelledBy" },
      ariaDescribedBy: { type: "vek.ui.core.Control", multiple: true, singularName: "ariaDescribedBy" },
    },
    events: { beforeOpen: OPEN_BY, afterOpen: OPEN_BY, beforeClose: OPEN_BY, afterClose: OPEN_BY },
  },
  {
    init(): void {
      const id = this.getId();
      const popup = Device.system.phone
        ? new Dialog(`${id}-dialog`, { stretch: true })
        : Object.assign(new Popover(`${id}-popover`), { _bButtonsInFooter: true });
      this._oControl = popup;
      // Ownership goes to this control through the hidden aggregation; `true` asks for no
      // redrawing.
      this.setAggregation("_popup", popup, true);
      // An own function on the instance hides the getter of its class. It looks the children up at
      // each call, so the popup sees later changes without being told.
      for (const name of SHARED_GETTERS) Object.assign(popup, { [name]: () => this[name]() });
      for (const name of EVENTS) {
        // The popup's own parameters are spread last and win over the `openBy` given here.
        (popup as Control).attachEvent(name, (event) => {
          this.fireEvent(name, { openBy: this._oOpenBy, ...event.getParameters() });
        });
      }
      // What follows is for the dialog alone; a popover gets no close button.
      if (!(popup instanceof Dialog)) return;
      const close = new Button(`${id}-closeButton`, { icon: "vek-icon://decline", type: "Transparent" });
      this._oCloseButton = close.setTooltip(getText("POPUP_CLOSE")).attachPress(() => this.close());
      popup._oBars.titleBar.addContentRight(close);
    },

    invalidate(origin?: ManagedObject): void {
      // A change to the children must redraw the popup, which shows them. Dependents are not part
      // of its content. The `?.` covers calls made before `init` has set the popup.
      if (origin?.sParentAggregationName !== "dependents") this._oControl?.invalidate();
    },

    // Stores the value here without redrawing, then hands it to the popup through the setter of
    // the same name. A property that the popup does not have is just stored.
    setProperty<This extends ManagedObject>(this: This, name: string, value: unknown, suppress?: boolean): This {
      Control.prototype.setProperty.call(this, name, value, true);
      const { _oControl: popup, _oCloseButton: close } = this as ManagedObject as ResponsivePopover;
      const setter = popup.getMetadata().getProperty(name)?._sMutator;
      // Read back, so the popup gets the value as this control holds it, not the raw argument.
      const stored = this.getProperty(name);
      // A suppressed change is passed on suppressed as well. "busy" is the exception and goes
      // through the popup's setter even then.
      if (name === "showCloseButton") close?.setVisible(stored);
      else if (suppress && setter && name !== "busy") popup.setProperty(name, stored, true);
      else if (setter) Reflect.get(popup, setter).call(popup, stored);
      return this;
    },

    // The class is kept in both places: the popup shows it, and this control can still answer
    // questions about its own classes.
    addStyleClass<This extends Control>(this: This, names?: string | null): This {
      popupOf(this).addStyleClass(names);
      return Control.prototype.addStyleClass.call(this, names) as This;
    },

    removeStyleClass<This extends Control>(this: This, names?: string | null): This {
      popupOf(this).removeStyleClass(names);
      return Control.prototype.removeStyleClass.call(this, names) as This;
    },

    // Unlike style classes, a delegate goes to the popup alone, whose DOM receives the events.
    addEventDelegate<This extends Element>(this: This, delegate: object, context?: object | null): This {
      popupOf(this).addEventDelegate(delegate, context);
      return this;
    },

    removeEventDelegate<This extends Element>(this: This, delegate?: object | null): This {
      popupOf(this).removeEventDelegate(delegate);
      return this;
    },

    /** The popup shows the indicator. */
    setBusy<This>(this: This, busy?: boolean | null): This {
      // Leads through `setProperty` above to the popup's own `setBusy`.
      (this as Control).setProperty("busy", busy);
      return this;
    },

    getDomRef(suffix?: string): HTMLElement | null {
      return this._oControl.getDomRef(suffix);
    },

    getScrollDelegate(): ScrollEnablement | undefined {
      return this._oControl.getScrollDelegate();
    },

    openBy(opener?: Opener | null): ResponsivePopover {
      const popup = this._oControl;
      // Set before the popup opens, because `beforeOpen` already reports it.
      this._oOpenBy = opener;
      Popup.adopt(this);
      // The dialog is not placed beside anything, so it gets no opener.
      if (popup instanceof Dialog) popup.open();
      else popup.openBy(opener);
      return this;
    },

    isOpen(): boolean {
      return this._oControl.isOpen();
    },

    close(): ResponsivePopover {
      (this._oControl as Popover).close();
      return this;
    },
  },
);

function popupOf(owner: Element): Control {
  return (owner as ResponsivePopover)._oControl;
}

declare global {
  interface VekTypes {
    "vek.m.ResponsivePopover": ResponsivePopover;
  }
}

export default ResponsivePopover;
