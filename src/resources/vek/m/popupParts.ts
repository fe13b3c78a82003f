import type ManagedObject from "vek/ui/base/ManagedObject";
import type Control from "vek/ui/core/Control";
import tabStops from "vek/ui/core/input/tabStops";
import type RenderManager from "vek/ui/core/RenderManager";
import Device from "vek/ui/Device";
import type { ControlEvent } from "vek.util.events";
import log from "vek.util.log";
import objects from "vek.util.objects";
import script from "vek.util.script";

const SELF_SCROLLING = ["vek.m.NavContainer", "vek.m.Page", "vek.m.ScrollContainer", "vek.m.SplitContainer"];

/** By name, so that classes which the app does not use need not be loaded. */
function isA(object: ManagedObject, name: string): boolean {
  return object.getMetadata().isKindOf(name);
}

/** What dialogs and popovers have in common. */
const popupParts = {
  isA,

  /** The only control of the content, if it is of one of the classes. A view stands for what it holds. */
  singleContent(content: Control[], ...classNames: string[]): Control | null {
    if (content.length !== 1) return null;
    const [only] = content;
    if (isA(only, "vek.ui.core.mvc.View"))
      return popupParts.singleContent(only.getAggregation("content") ?? [], ...classNames);
    return classNames.some((name) => isA(only, name)) ? only : null;
  },

  scrollsByItself: (content: Control[]): boolean => popupParts.singleContent(content, ...SELF_SCROLLING) !== null,

  /** Whether it was destroyed. An app may keep one that ended when it closed, and nothing shows when it is opened again. */
  isGone(popup: Control): boolean {
    if (popup.bIsDestroyed) log.warning(`${popup} was destroyed, and so doesn't open`);
    return Boolean(popup.bIsDestroyed);
  },

  /** Whether the app has asked for compact popups everywhere. */
  isLibraryCompact: (): boolean => Boolean(objects.getObject("vek.m._bSizeCompact")),

  /** The first tab stop of the parts, or else the popup. On touch devices no field, which would bring up the keyboard. */
  firstFocusId(popup: Control, ...parts: (Element | null | undefined)[]): string {
    const stops = parts.flatMap(tabStops.within);
    // The steps of a wizard lead elsewhere. Who begins to type means the first field.
    const stop = stops.find((one) => !one.closest(".vekMWizardProgressNav")) ?? stops[0];
    if (!stop || (!Device.system.desktop && stop.matches("input, textarea"))) return popup.getId();
    stop.id ||= script.uid();
    return stop.id;
  },

  renderGuard(output: RenderManager, popup: Control, suffix: "firstfe" | "lastfe"): void {
    output.element("span", { id: `${popup.getId()}-${suffix}`, class: "vekMPopupGuard", tabindex: 0 });
  },

  /** Tells a bar its place, and draws it. */
  renderBar(output: RenderManager, bar: Control | null, place: "header" | "subheader" | "footer", name: string): void {
    if (!bar) return;
    (bar as { applyTagAndContextClassFor?(place: string): unknown }).applyTagAndContextClassFor?.(place);
    // Only a page's footer is dark; a popup's stands on the popup's own surface.
    if (place === "footer") bar.removeStyleClass("vekContrast vekContrastPlus");
    output.renderControl(bar.addStyleClass(name));
  },

  /** Follows the mouse until its button is released. @returns What ends it earlier. */
  trackMouse(event: ControlEvent, onMove: (move: MouseEvent) => void, onEnd: () => void): AbortController {
    event.preventDefault();
    event.stopPropagation();
    const tracking = new AbortController();
    const options = { signal: tracking.signal, capture: true };
    tracking.signal.addEventListener("abort", onEnd);
    document.addEventListener("mousemove", onMove, options);
    document.addEventListener("mouseup", () => tracking.abort(), options);
    return tracking;
  },
};

export default popupParts;
