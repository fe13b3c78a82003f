import "../library";
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import type { VekEvent } from "vek/ui/base/Event";
import Device from "vek/ui/Device";
import type ElementOverlay from "vek/ui/dt/ElementOverlay";
import Plugin from "vek/ui/dt/Plugin";
import type { ControlEvent } from "vek.util.events";
import KeyCodes from "vek.util.keycodes";
import ControlAnalyzerFactory from "../controlAnalyzer/ControlAnalyzerFactory";
import overlayFocus from "../util/overlayFocus";
import changesEditability from "./changesEditability";

interface Selection extends Declared<typeof Selection> {}

const LISTENERS = { click: "_onClick", keydown: "_onKeyDown", mousedown: "_onMouseDown" } as const;
const ARROWS: Record<number, ((overlay: ElementOverlay) => ElementOverlay | undefined) | undefined> = {
  [KeyCodes.ARROW_UP]: (overlay) => overlay.getParentElementOverlay(),
  [KeyCodes.ARROW_DOWN]: overlayFocus.getFirstFocusableChildOverlay,
  [KeyCodes.ARROW_LEFT]: overlayFocus.getPreviousFocusableSiblingOverlay,
  [KeyCodes.ARROW_RIGHT]: overlayFocus.getNextFocusableSiblingOverlay,
};

/** Lets the overlays of editable elements be selected by a click or by Enter, and reached by the arrow keys. */
const Selection = defineClass("vek.ui.rta.plugin.Selection").extends(
  Plugin,
  { library: "vek.ui.rta" },
  {
    registerElementOverlay(overlay: ElementOverlay): void {
      for (const [type, name] of Object.entries(LISTENERS)) overlay.attachBrowserEvent(type, this[name], this);
      overlay.attachElementModified(this._onElementModified, this);
      decide(overlay);
    },

    deregisterElementOverlay(overlay: ElementOverlay): void {
      for (const [type, name] of Object.entries(LISTENERS)) overlay.detachBrowserEvent(type, this[name], this);
      overlay.detachElementModified(this._onElementModified, this);
    },

    _onElementModified(event: VekEvent): void {
      if (changesEditability(event)) decide(event.getSource());
    },

    _onClick(event: ControlEvent): void {
      const overlay = this._overlayOf(event);
      if (!overlay.isSelectable()) return;
      overlay.setSelected(!overlay.isSelected());
      event.preventDefault();
      event.stopPropagation();
    },

    /** Internet Explorer gives the focus to any node that is pressed. */
    _onMouseDown(event: ControlEvent): void {
      if (Device.browser.name !== "ie") return;
      const overlay = this._overlayOf(event);
      event.preventDefault();
      if (overlay.isSelectable()) {
        overlay.focus();
        event.stopPropagation();
      } else overlay.getDomRef()?.blur();
    },

    _onKeyDown(event: ControlEvent): void {
      const focused = overlayFocus.getFocusedOverlay();
      if (!focused) return;
      if (event.keyCode === KeyCodes.ENTER && !focused.isSelected()) focused.setSelected(true);
      else {
        const isPlain = !event.shiftKey && !event.altKey && !event.ctrlKey;
        const next = isPlain ? ARROWS[event.keyCode]?.(focused) : undefined;
        if (!next?.isSelectable()) return;
        next.focus();
        event.preventDefault();
      }
      event.stopPropagation();
    },
  },
);

function decide(overlay: ElementOverlay): void {
  const element = overlay.getElementInstance();
  const isEditable = ControlAnalyzerFactory.getControlAnalyzerFor(element).isEditable(element);
  if (!isEditable) overlay.setSelected(false);
  overlay.setSelectable(isEditable);
}

declare global {
  interface VekTypes {
    "vek.ui.rta.plugin.Selection": Selection;
  }
}

export default Selection;
