/*
 * Ties an overlay to one element and keeps overlays below it for the element's aggregations.
 * Setting the element or the design-time metadata rebuilds these, and none exist until both are
 * present. After that an observer reports changes and renderings, and the overlay answers by
 * syncing: it requests missing element overlays by an event, looks them up in OverlayRegistry and
 * hands them to the aggregation overlay. A root overlay also watches the page for the whole tree.
 * The last overlay to go takes the shared observer and container with it.
 */
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import type { VekEvent } from "vek/ui/base/Event";
import Control from "vek/ui/core/Control";
import type Element from "vek/ui/core/Element";
import type { ControlEvent } from "vek.util.events";
import AggregationOverlay from "./AggregationOverlay";
import ControlObserver from "./ControlObserver";
import DOMUtil from "./DOMUtil";
import type ElementDesignTimeMetadata from "./ElementDesignTimeMetadata";
import ElementUtil from "./ElementUtil";
import ManagedObjectObserver from "./ManagedObjectObserver";
import modification from "./modification";
import Overlay from "./Overlay";
import OverlayRegistry from "./OverlayRegistry";

interface ElementOverlay extends Declared<typeof ElementOverlay> {
  /** A getter of the element may change the element. */
  _bSyncing: boolean | undefined;
}

/** Lies over one element, and follows what happens to it. */
const ElementOverlay = defineClass("vek.ui.dt.ElementOverlay").extends(
  Overlay,
  {
    library: "vek.ui.dt",
    properties: {
      selected: { type: "boolean", defaultValue: false },
      /** Also makes the overlay a tab stop. */
      selectable: { type: "boolean", defaultValue: false },
      movable: { type: "boolean", defaultValue: false },
      /** The element's text may be edited in place. */
      editable: { type: "boolean", defaultValue: false },
    },
    aggregations: {
      aggregationOverlays: { type: "vek.ui.dt.AggregationOverlay" },
      designTimeMetadata: { type: "vek.ui.dt.ElementDesignTimeMetadata", multiple: false },
    },
    events: {
      elementModified: modification,
      /** Whoever answers creates the overlays at once. */
      requestElementOverlaysForAggregation: { parameters: { name: { type: "string" } } },
      selectionChange: { parameters: { selected: { type: "boolean" } } },
      movableChange: { parameters: { movable: { type: "boolean" } } },
      editableChange: { parameters: { editable: { type: "boolean" } } },
    },
  },
  {
    setElement<This>(this: This, given?: Element | string | null): This {
      const overlay = this as ElementOverlay;
      // Registration and observer belong to this binding, so they end when another element is set
      // or the overlay exits.
      const binding = overlay.lifetime.renew("element");
      const element = overlay.setAssociation("element", given).getElementInstance();
      if (element) {
        OverlayRegistry.register(element, overlay);
        binding.own(() => OverlayRegistry.deregister(element, overlay));
        binding.own(overlay._observe(element));
      }
      // Comes after the registration, so that whoever answers a request for overlays can already
      // find this one by its element.
      overlay._createAggregationOverlays();
      return this;
    },

    setDesignTimeMetadata<This>(this: This, metadata?: VekTypes["vek.ui.dt.DesignTimeMetadata"] | null): This {
      // The metadata decides which aggregations get an overlay, so a change of it rebuilds them
      // all.
      (this as ElementOverlay).setAggregation("designTimeMetadata", metadata)._createAggregationOverlays();
      return this;
    },

    _observe(target: Element): ManagedObjectObserver {
      // A control also reports its renderings, after which its DOM may be new. Other elements are
      // followed by their changes alone.
      const observer =
        target instanceof Control
          ? new ControlObserver({ target }).attachAfterRendering(() => this._followElement())
          : new ManagedObjectObserver({ target });
      return (observer as ManagedObjectObserver)
        .attachModified(this._onElementModified, this)
        .attachDestroyed(() => this.destroy());
    },

    _onElementModified(event: VekEvent): void {
      const { type, name } = event.getParameters();
      this.fireElementModified(event.getParameters());
      // A change that names an aggregation with an overlay syncs just that one. A report without a
      // type, such as that of a property or binding, syncs them all. One of type "setParent" has
      // no name and syncs none, but the overlay is still invalidated below.
      const changed = this.getAggregationOverlay(name);
      if (changed) this._syncAggregationOverlay(changed);
      // A control that was invisible has no overlays below it yet.
      else if (!type) this.sync();
      this.invalidate();
    },

    _followElement(): void {
      this.sync();
      this.invalidate();
    },

    _createAggregationOverlays(): void {
      const [element, metadata] = [this.getElementInstance(), this.getDesignTimeMetadata()];
      // The old overlays go even if nothing replaces them, so an overlay that loses its element or
      // metadata keeps no children.
      this.destroyAggregationOverlays();
      if (!element || !metadata) return;
      const publicNames = Object.keys(element.getMetadata().getAllAggregations());
      // Public aggregations are hidden only if this overlay itself lies in a hidden part of the
      // tree.
      for (const name of publicNames) this._addOverlayFor(name, metadata, this.isInHiddenTree());
      for (const [name, entry] of Object.entries(metadata.getAggregations())) {
        // An aggregation outside the public ones needs an explicit ignore of false. The entry {
        // ignore: false } gives it an overlay marked as hidden, while {} gives none, since
        // undefined is not false.
        if (entry?.ignore === false && !publicNames.includes(name)) this._addOverlayFor(name, metadata, true);
      }
      this.sync();
    },

    _addOverlayFor(aggregationName: string, metadata: ElementDesignTimeMetadata, inHiddenTree: boolean): void {
      const overlay: AggregationOverlay = new AggregationOverlay({
        aggregationName,
        element: this.getElement(),
        designTimeMetadata: metadata.createAggregationDesignTimeMetadata(aggregationName),
        inHiddenTree,
        // Syncing passes over an invisible overlay, so it has to catch up once its visibility
        // changes.
        visibleChanged: () => this._syncAggregationOverlay(overlay),
      });
      this.addAggregationOverlay(overlay);
    },

    /** Brings the overlays below in step with the element's aggregations. */
    sync(): void {
      for (const overlay of this.getAggregationOverlays()) this._syncAggregationOverlay(overlay);
    },

    _syncAggregationOverlay(overlay: AggregationOverlay): void {
      const element = this.getElementInstance();
      // The flag stops a loop: a getter that changes the element makes the observer report, which
      // leads back here. It covers the whole element, so a change of another aggregation in the
      // meantime is passed over as well.
      if (!overlay.isVisible() || !element || element._bIsBeingDestroyed || this._bSyncing) return;
      const name = overlay.getAggregationName();
      this._bSyncing = true;
      try {
        const children = ElementUtil.getAggregation(element, name);
        const isShown = !(element instanceof Control) || element.getVisible();
        const isLacking = children.some((child) => !OverlayRegistry.getOverlay(child));
        // The event is answered synchronously, so the lookup after it finds the new overlays. With
        // three children and two overlays it fires once. If the third overlay is made, three are
        // set, otherwise two. An invisible control requests nothing but keeps the overlays that
        // exist.
        if (isShown && isLacking) this.fireRequestElementOverlaysForAggregation({ name });
        overlay._setChildren(children.flatMap((child) => OverlayRegistry.getOverlay(child) ?? []));
      } finally {
        // Runs even if a getter or a listener throws. Otherwise the flag would stay set and this
        // overlay would not sync again.
        this._bSyncing = false;
      }
    },

    /** Makes the overlay a root, which watches the page for the whole tree. */
    placeInOverlayContainer(): void {
      const observer = Overlay.getMutationObserver().attachDomChanged(this._onDomChanged, this);
      // Renewing ends the former watch, so a second call does not double the listeners.
      const watch = this.lifetime.renew("page");
      watch.own(() => observer.detachDomChanged(this._onDomChanged, this));
      // Transitions and animations can move nodes without a change in the DOM tree, so their ends
      // are listened for separately.
      for (const type of ["transitionend", "animationend"]) watch.listen(document, type, () => this._applyStylesSoon());
      this.placeAt(Overlay.getOverlayContainer());
    },

    _onDomChanged(event: VekEvent): void {
      // A control may get children past its own methods, as a component container does.
      for (const id of new Set<string>(event.getParameter("elementIds"))) OverlayRegistry.getOverlay(id)?.sync();
      if (event.getParameter("type") === "mutation") this._applyStylesSoon();
      else this.applyStyles();
    },

    onAfterRendering() {
      Overlay.prototype.onAfterRendering.call(this);
      if (!this.isRoot()) return;
      // The container lies beneath all popups, unless the root itself is one.
      const container = Overlay.getOverlayContainer();
      const level = Number(DOMUtil.getZIndex(this.getAssociatedDomRef()));
      // The container is only ever raised: with a root at 20 and the container at 10 it goes to
      // 21. A z-index of "auto" becomes NaN, the comparison is false and the style stays.
      if (level > Number(getComputedStyle(container).zIndex)) container.style.zIndex = String(level + 1);
    },

    onfocusin(event: ControlEvent): void {
      const node = this.getDomRef();
      // The focusin event bubbles, so without this test an overlay would also react to the focus
      // of the overlays below it.
      if (!node || event.target !== node) return;
      // The first covered node with visible text gives the label. If there is none, null removes a
      // label left from an earlier focus.
      const covered = this._getCoveredNodes();
      // An overlay has no text of its own: screen readers get the first line of what it covers.
      // biome-ignore lint/performance/useDomNodeTextContent: it is about the lines as they are seen.
      node.ariaLabel = covered.map((part) => part.innerText?.trim().split("\n", 1)[0]).find(Boolean) ?? null;
      // The container is fixed, so the browser does not scroll the page to the focus.
      if (!node.matches(":focus-visible")) return;
      // Goes backwards so that the first covered node is scrolled last and is the one most likely
      // to end up in view. Focus without :focus-visible, as a mouse click usually gives, leaves
      // the page where it is.
      for (const part of covered.toReversed()) part.scrollIntoView({ block: "nearest", inline: "nearest" });
    },

    getAssociatedDomRef(): HTMLElement | undefined {
      return ElementUtil.getDomRef(this.getElementInstance());
    },

    getChildren(): AggregationOverlay[] {
      return this.getAggregationOverlays();
    },

    _getChildOverlays(): Overlay[] {
      return this.getAggregationOverlays();
    },

    getAggregationOverlay(name?: string): AggregationOverlay | undefined {
      return this.getAggregationOverlays().find((overlay) => overlay.getAggregationName() === name);
    },

    getParentAggregationOverlay(): AggregationOverlay | undefined {
      return this._getParentOverlay() as AggregationOverlay | undefined;
    },

    getParentElementOverlay(): ElementOverlay | undefined {
      // Takes two steps, because between two element overlays lies an aggregation overlay. A root
      // gives undefined.
      return this._getParentOverlay()?._getParentOverlay() as ElementOverlay | undefined;
    },

    getPublicParentAggregationOverlay(): AggregationOverlay | undefined {
      return this.getFirstHiddenAggregationOverlay();
    },

    getPublicParentElementOverlay(): ElementOverlay | undefined {
      return this.getFirstHiddenAggregationOverlay()?._getParentOverlay() as ElementOverlay | undefined;
    },

    /** An element can move into a hidden part of the tree or out of it, with all that it holds. */
    setInHiddenTree<This>(this: This, value?: boolean | null): This {
      const overlay = this as ElementOverlay;
      // Without a change there is nothing to hand down, so the tree below is left alone.
      if (Boolean(value) === overlay.isInHiddenTree()) return this;
      Overlay.prototype.setInHiddenTree.call(overlay, value);
      for (const aggregation of overlay.getAggregationOverlays()) {
        const isPublic = overlay.getElementInstance()?.getMetadata().hasAggregation(aggregation.getAggregationName());
        // An aggregation that is not public stays hidden even when the element moves into the
        // open: false || !false is true. A public one then gets false.
        aggregation.setInHiddenTree(value || !isPublic)._setChildren(aggregation.getChildren());
      }
      return this;
    },

    setSelected<This>(this: This, selected?: boolean | null, suppressEvent?: boolean): This {
      const overlay = this as ElementOverlay;
      // Suppressing the event does not suppress the state, which is set first in either case.
      if (overlay._setState("selected", selected, "vekUiDtOverlaySelected") && !suppressEvent) {
        // The value is read back, so listeners get a boolean even if the setter was given null.
        overlay.fireSelectionChange({ selected: overlay.isSelected() });
      }
      return this;
    },

    setSelectable<This>(this: This, selectable?: boolean | null): This {
      const overlay = this as ElementOverlay;
      // Being focusable follows only when the state changes, and no event tells of it.
      if (overlay._setState("selectable", selectable, "vekUiDtOverlaySelectable")) overlay.setFocusable(selectable);
      return this;
    },

    setMovable<This>(this: This, movable?: boolean | null): This {
      const overlay = this as ElementOverlay;
      if (overlay._setState("movable", movable, "vekUiDtOverlayMovable")) {
        overlay.fireMovableChange({ movable: overlay.isMovable() });
      }
      return this;
    },

    setEditable<This>(this: This, editable?: boolean | null): This {
      const overlay = this as ElementOverlay;
      if (overlay._setState("editable", editable, "vekUiDtOverlayEditable")) {
        overlay.fireEditableChange({ editable: overlay.isEditable() });
      }
      return this;
    },

    isSelected(): boolean {
      return this.getSelected();
    },

    isSelectable(): boolean {
      return this.getSelectable();
    },

    isMovable(): boolean {
      return this.getMovable();
    },

    isEditable(): boolean {
      return this.getEditable();
    },

    exit() {
      Overlay.prototype.exit.call(this);
      this.lifetime.end();
      // This check must follow the end of the lifetime, which deregisters this overlay. Before
      // that the overlay would count itself, and the shared observer and container would outlive
      // the last one.
      if (OverlayRegistry.hasOverlays()) return;
      Overlay.destroyMutationObserver();
      Overlay.removeOverlayContainer();
    },
  },
);

declare global {
  interface VekTypes {
    "vek.ui.dt.ElementOverlay": ElementOverlay;
  }
}

export default ElementOverlay;
