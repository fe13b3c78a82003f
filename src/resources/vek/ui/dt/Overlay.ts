import defineClass, { type Declared } from "vek/ui/base/defineClass";
import Control from "vek/ui/core/Control";
import type Element from "vek/ui/core/Element";
import ElementRegistry from "vek/ui/core/ElementRegistry";
import RenderLoop from "vek/ui/core/RenderLoop";
import RenderManager from "vek/ui/core/RenderManager";
import setAttribute from "vek/ui/core/util/setAttribute";
import DOMUtil, { type Geometry } from "./DOMUtil";
import OverlayUtil from "./OverlayUtil";
import Cover from "./overlay/Cover";
import container from "./overlay/container";
import layOut from "./overlay/layOut";

interface Overlay extends Declared<typeof overlayClass> {
  /** There from the first drawing on. */
  _oCover: Cover | undefined;
  /** Null stands for "measured, and there is none". */
  _oGeometry: Geometry | null | undefined;
  _bVisibilitySet: boolean | undefined;
  _bDrawingRequested: boolean | undefined;
}

const overlayClass = defineClass("vek.ui.dt.Overlay").extends(
  Control,
  {
    abstract: true,
    library: "vek.ui.dt",
    properties: {
      /** Not drawn while there is nothing to cover. */
      lazyRendering: { type: "boolean", defaultValue: true },
      /** Reached through an aggregation that is not public. */
      inHiddenTree: { type: "boolean", defaultValue: false },
      focusable: { type: "boolean", defaultValue: false },
    },
    associations: { element: { type: "vek.ui.core.Element" } },
    aggregations: { designTimeMetadata: { type: "vek.ui.dt.DesignTimeMetadata", multiple: false } },
    events: {
      focusableChange: { parameters: { focusable: { type: "boolean" } } },
      visibleChanged: { parameters: { visible: { type: "boolean" } } },
      destroyed: {},
    },
  },
  {
    /** There is one for as long as the overlay lives in a design time. */
    getElementInstance(): Element {
      return ElementRegistry.byId(this.getElement()) as Element;
    },

    getAssociatedDomRef(): HTMLElement | undefined {
      throw new Error("This method is abstract and needs to be implemented");
    },

    getDomRef(suffix?: string): HTMLElement | null {
      return (!suffix && this._oCover?.node) || Control.prototype.getDomRef.call(this, suffix);
    },

    _getChildOverlays(): Overlay[] {
      return [];
    },

    _getParentOverlay(): Overlay | undefined {
      const parent = this.getParent();
      return parent instanceof overlayClass ? parent : undefined;
    },

    _getTopOverlay(): Overlay {
      return this._getParentOverlay()?._getTopOverlay() ?? this;
    },

    /** Whether the overlay stands directly in the container. */
    isRoot(): boolean {
      return Boolean(this.getParent()) && !this._getParentOverlay();
    },

    /** The aggregation through which the hidden part around the overlay is reached; outside of one, its own. */
    getFirstHiddenAggregationOverlay(): VekTypes["vek.ui.dt.AggregationOverlay"] | undefined {
      const parent = this._getParentOverlay();
      const isAggregation = parent?.getMetadata().isKindOf("vek.ui.dt.AggregationOverlay");
      if (!isAggregation || parent?._getParentOverlay()?.isInHiddenTree())
        return parent?.getFirstHiddenAggregationOverlay();
      return parent as VekTypes["vek.ui.dt.AggregationOverlay"];
    },

    /** Unless it was set, it follows from the metadata. */
    getVisible(): boolean {
      if (this._bVisibilitySet) return this.getProperty("visible");
      return !this.getLazyRendering() || this.getDesignTimeMetadata()?.isIgnored() === false;
    },

    isVisible(): boolean {
      return this.getVisible();
    },

    setVisible<This>(this: This, value?: boolean | null): This {
      const overlay = this as Overlay;
      const visible = value ?? true;
      if (visible === overlay.getVisible()) return this;
      overlay._bVisibilitySet = true;
      overlay.setProperty("visible", visible, true).invalidate();
      overlay.fireVisibleChanged({ visible });
      return this;
    },

    setFocusable<This>(this: This, focusable?: boolean | null): This {
      const overlay = this as Overlay;
      if (!overlay._setState("focusable", focusable, "vekUiDtOverlayFocusable")) return this;
      overlay._writeTabStop();
      overlay.fireFocusableChange({ focusable: overlay.isFocusable() });
      return this;
    },

    isFocusable(): boolean {
      return this.getFocusable();
    },

    hasFocus(): boolean {
      return document.activeElement === this.getFocusDomRef();
    },

    setInHiddenTree<This>(this: This, value?: boolean | null): This {
      (this as Overlay)._setState("inHiddenTree", value, "vekUiDtOverlayInHiddenTree");
      return this;
    },

    isInHiddenTree(): boolean {
      return this.getInHiddenTree();
    },

    isScrollable(): boolean {
      const covered = this.getAssociatedDomRef();
      return Boolean(covered && DOMUtil.hasScrollBar(covered));
    },

    /** Sets a flag that shows as a style class. @returns Whether it has changed. */
    _setState(name: string, value: boolean | null | undefined, styleClass: string): boolean {
      if (Boolean(value) === this.getProperty(name)) return false;
      this.setProperty(name, Boolean(value), true).toggleStyleClass(styleClass, Boolean(value));
      return true;
    },

    _writeTabStop(): void {
      setAttribute(this.getDomRef(), "tabindex", this.isFocusable() ? "0" : null);
      setAttribute(this.getDomRef(), "role", this.isFocusable() ? "group" : null);
    },

    /** Where there is no box to cover, the box around the children. */
    getGeometry(force?: boolean): Geometry | undefined {
      if (force || this._oGeometry === undefined) {
        const own = DOMUtil.getGeometry(this.getAssociatedDomRef(), this.isRoot());
        this._oGeometry = (own?.visible ? own : (this._measureChildren(force) ?? own)) ?? null;
      }
      return this._oGeometry ?? undefined;
    },

    _measureChildren(force?: boolean): Geometry | undefined {
      const boxes = this._getChildOverlays().map((child) => (child.isVisible() ? child.getGeometry(force) : undefined));
      const union = OverlayUtil.getGeometry(boxes.filter((box) => box?.visible));
      if (union && this.isRoot())
        union.position = { left: union.position.left - scrollX, top: union.position.top - scrollY };
      return union;
    },

    /** The nodes that make up the overlay's box. */
    _getCoveredNodes(): HTMLElement[] {
      const geometry = this.isVisible() ? this.getGeometry() : undefined;
      if (!geometry?.visible) return [];
      return geometry.domRef
        ? [geometry.domRef]
        : this._getChildOverlays().flatMap((child) => child._getCoveredNodes());
    },

    _forgetGeometries(): void {
      OverlayUtil.iterateOverlayTree(this, (overlay) => {
        overlay._oGeometry = undefined;
      });
    },

    /** Measures anew, and lays the overlay and all below it over what they cover. */
    applyStyles(): void {
      this._forgetGeometries();
      if (layOut(this)) this.invalidate();
    },

    _applyStylesSoon(): void {
      const top = this._getTopOverlay();
      if (top.isRoot() && !top.lifetime.isPending("styles")) top.lifetime.frame("styles", () => top.applyStyles());
    },

    _isToBeDrawn(): boolean {
      return this.isVisible() && (!this.getLazyRendering() || Boolean(this.getGeometry()?.visible));
    },

    /** Overlays measure the app, so they wait for the pass that draws it and are drawn before the next one. */
    invalidate(): void {
      const top = this._getTopOverlay();
      if (!top.isRoot() || top._bDrawingRequested) return;
      top._bDrawingRequested = true;
      RenderLoop.addPrerenderingTask(() =>
        RenderLoop.addPrerenderingTask(() => {
          top._bDrawingRequested = false;
          top.rerender();
        }),
      );
    },

    /** Only new overlays write markup. The others keep their nodes, and with them the focus and a running drag. */
    rerender(): void {
      const top = this._getTopOverlay();
      if (!top.isRoot()) return;
      new RenderManager().renderControl(top).flush(container.getOverlayContainer(), true, true);
      if (!top.isVisible()) top.applyStyles();
    },

    _writePlaceholder(): void {},

    _onChildRerenderedEmpty: (): boolean => true,

    onBeforeRendering() {
      if (this.isRoot()) this._forgetGeometries();
    },

    onAfterRendering() {
      const node = this.getDomRef();
      this.bOutput = Boolean(node);
      if (!node) return;
      this._oCover ??= new Cover(node, this.lifetime, () => this._applyStylesSoon());
      this._writeTabStop();
      this._arrangeChildren(node.querySelector(":scope > .vekUiDtOverlayChildren") as HTMLElement);
      if (!this.isRoot()) return;
      if (node.parentNode !== container.getOverlayContainer()) container.getOverlayContainer().append(node);
      this.applyStyles();
    },

    _arrangeChildren(holder: HTMLElement): void {
      const nodes = new Set<Node>(this._getChildOverlays().flatMap((child) => child._oCover?.node ?? []));
      for (const node of [...holder.childNodes]) if (!nodes.has(node)) node.remove();
      let next: Node | null = holder.firstChild;
      for (const node of nodes) {
        if (node === next) next = node.nextSibling;
        else holder.insertBefore(node, next);
      }
    },

    exit() {
      this.fireDestroyed();
      this._oCover?.node.remove();
      this._oCover = undefined;
    },
  },
);

/** A transparent control that lies exactly over a part of the app. Plugins work on it, and the app stays as it is. */
const Overlay = Object.assign(overlayClass, container);

declare global {
  interface VekTypes {
    "vek.ui.dt.Overlay": Overlay;
  }
}

export default Overlay;
