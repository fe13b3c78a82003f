import defineClass, { type Declared } from "vek/ui/base/defineClass";
import setAttribute from "vek/ui/core/util/setAttribute";
import dom from "vek.util.dom";
import type DesignTime from "../DesignTime";
import DOMUtil from "../DOMUtil";
import type ElementOverlay from "../ElementOverlay";
import ElementUtil from "../ElementUtil";
import type MutationObserver from "../MutationObserver";
import Overlay from "../Overlay";
import OverlayRegistry from "../OverlayRegistry";
import OverlayUtil from "../OverlayUtil";
import Plugin from "../Plugin";

interface TabHandling extends Declared<typeof TabHandling> {
  _oObserver: MutationObserver | undefined;
}

const FORMER_INDEX = "data-vek-ui-dt-tabindex";

/** Takes the app's controls out of the tab order while the design time runs, so that Tab goes from overlay to overlay. */
const TabHandling = defineClass("vek.ui.dt.plugin.TabHandling").extends(
  Plugin,
  { library: "vek.ui.dt" },
  {
    setDesignTime<This>(this: This, designTime?: DesignTime | null): This {
      const plugin = this as TabHandling;
      plugin._stop();
      Plugin.prototype.setDesignTime.call(plugin, designTime);
      if (designTime) plugin._start();
      return this;
    },

    /** The shared observer ends with the last overlay, so each root asks for it again. */
    registerElementOverlay(overlay: ElementOverlay): void {
      if (!overlay.getParentElementOverlay()) this._start();
    },

    deregisterElementOverlay(overlay: ElementOverlay): void {
      if (!overlay.getParentElementOverlay()) restoreTabOrder();
    },

    _start(): void {
      this._oObserver?.detachDomChanged(this._removeTabStops, this);
      this._oObserver = Overlay.getMutationObserver().attachDomChanged(this._removeTabStops, this);
      this._removeTabStops();
    },

    _stop(): void {
      this._oObserver?.detachDomChanged(this._removeTabStops, this);
      if (this._oObserver && !OverlayRegistry.hasOverlays()) Overlay.destroyMutationObserver();
      this._oObserver = undefined;
      restoreTabOrder();
    },

    _removeTabStops(): void {
      for (const id of this.getDesignTime()?.getRootElements() ?? []) {
        const root = ElementUtil.getDomRef(ElementUtil.getElementInstance(id));
        for (const node of dom.tabbables(root)) {
          if (OverlayUtil.isInOverlayContainer(node)) continue;
          node.setAttribute(FORMER_INDEX, String(node.tabIndex));
          node.tabIndex = -1;
        }
        // Browsers make a tab stop of what scrolls and has none inside.
        for (const node of root?.querySelectorAll<HTMLElement>(":not([tabindex])") ?? []) {
          if (!DOMUtil.hasScrollBar(node)) continue;
          node.setAttribute(FORMER_INDEX, "");
          node.tabIndex = -1;
        }
      }
    },
  },
);

function restoreTabOrder(): void {
  for (const node of document.querySelectorAll<HTMLElement>(`[${FORMER_INDEX}]`)) {
    setAttribute(node, "tabindex", node.getAttribute(FORMER_INDEX) || null);
    node.removeAttribute(FORMER_INDEX);
  }
}

declare global {
  interface VekTypes {
    "vek.ui.dt.plugin.TabHandling": TabHandling;
  }
}

export default TabHandling;
