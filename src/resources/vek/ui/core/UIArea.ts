/*
 * Keeps a node of the page in step with the controls in its content aggregation. Changes are only
 * noted at first: content to be placed goes into one set, controls that need drawing into another,
 * and the RenderLoop is asked for a round. In that round `rerender` empties both sets, takes out
 * what has left, places what is new and then redraws the rest. The set of placed controls carries
 * over between rounds and reveals what has gone. Without a root node the requests stay queued.
 */
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import ManagedObject from "vek/ui/base/ManagedObject";
import log from "vek.util.log";
import Configuration from "./Configuration";
import type Control from "./Control";
import coreEvents from "./coreEvents";
import eventDelivery from "./input/eventDelivery";
import RenderLoop from "./RenderLoop";
import RenderManager from "./RenderManager";
import drawnNodes from "./rendering/drawnNodes";
import redraw from "./rendering/redraw";
import runAll from "./rendering/runAll";

interface UIArea extends Declared<typeof UIArea> {
  oCore: object;
  oRootNode: HTMLElement | undefined;
  /** Controls at any depth that wait to be drawn anew. */
  _oInvalidated: Set<Control>;
  /** Content that waits to be put into the root node. */
  _oUnplaced: Set<Control>;
  /**
   * Controls that this area has put into the root node. Once one has another parent or none, the
   * next `rerender` takes it out.
   */
  _oPlaced: Set<Control>;
  /**
   * Set only while `_invalidateContent` calls this control, so that a call coming back to the area
   * is recognised.
   */
  _oBeingInvalidated?: Control;
}

/** A node of the page that holds controls. What else the node holds is left alone. */
const UIArea = defineClass("vek.ui.core.UIArea").extends(
  ManagedObject,
  {
    library: "vek.ui.core",
    aggregations: { content: { type: "vek.ui.core.Control", singularName: "content" } },
  },
  {
    constructor: function (this: UIArea, core: object, rootNode?: HTMLElement) {
      this.oCore = core;
      this._oInvalidated = new Set();
      this._oUnplaced = new Set();
      this._oPlaced = new Set();
      ManagedObject.call(this);
      if (rootNode) this.setRootNode(rootNode);
    },

    // Follows the root node, so it falls back to `sId` before one is set and after `destroy`.
    getId(): string {
      return this.oRootNode?.id ?? this.sId;
    },

    getRootNode(): HTMLElement | undefined {
      return this.oRootNode;
    },

    // All content is queued again for the new node; `_place` removes the old output when it
    // inserts the new.
    setRootNode(rootNode: HTMLElement): void {
      if (rootNode === this.oRootNode) return;
      this._leaveRootNode();
      this.oRootNode = rootNode;
      eventDelivery.listen(rootNode);
      for (const control of this.getContent()) this.invalidate(control);
    },

    getUIArea(): UIArea {
      return this;
    },

    isActive(): boolean {
      return Boolean(this.oRootNode?.isConnected);
    },

    /** Bubbling events, such as those of failed validations, end at the Core. */
    getEventingParent() {
      return coreEvents;
    },

    /** With a child, asks for that one to be placed; without, for all content to be drawn anew. */
    invalidate(child?: ManagedObject): void {
      if (child) this._oUnplaced.add(child as Control);
      // A control may have overridden `invalidate` to ask its parent, and nobody stands above this one.
      else if (this._oBeingInvalidated) this._oBeingInvalidated._requestDrawing("whole");
      else this._invalidateContent();
      RenderLoop.request();
    },

    _invalidateContent(): void {
      try {
        for (const control of this._oPlaced) {
          this._oBeingInvalidated = control;
          control.invalidate();
        }
      } finally {
        // Reset even after an error, or later calls without a child would reach this one control
        // instead of all content.
        this._oBeingInvalidated = undefined;
      }
    },

    // A removal needs no entry here, because `rerender` finds it by comparing parents.
    invalidateAggregation(_name: string, child?: ManagedObject): void {
      if (child) this._oUnplaced.add(child as Control);
      RenderLoop.request();
    },

    addInvalidatedControl(control: Control): void {
      if (RenderLoop._bRendering && Configuration.current["xx-debugRendering"]) reportRestart(control);
      this._oInvalidated.add(control);
      RenderLoop.request();
    },

    /** Draws what waits for it. @returns Whether the page has changed. */
    rerender(): boolean {
      const root = this.oRootNode;
      if (!root) return false;
      const gone = [...this._oPlaced].filter((control) => control.oParent !== this);
      if (gone.length + this._oUnplaced.size + this._oInvalidated.size === 0) return false;
      const unplaced = new Set(this.getContent().filter((control) => this._oUnplaced.has(control)));
      const invalidated = outermostFirst(this._oInvalidated);
      // Emptied before the drawing starts, so that what is invalidated meanwhile waits for the
      // next round instead of being lost.
      this._oUnplaced.clear();
      this._oInvalidated.clear();

      let hasDrawn = gone.length + unplaced.size > 0;
      const update = (control: Control) => {
        // It may have been drawn with an ancestor by now.
        const pending = control._sPending;
        if (!pending || control.bIsDestroyed) return;
        control._sPending = undefined;
        if (redraw[pending](control)) hasDrawn = true;
        else control._loseOutput();
      };
      runAll(
        [
          ...gone.map((control) => () => this._unplace(control)),
          ...[...unplaced].map((control) => () => this._place(control, root, unplaced)),
          ...invalidated.map((control) => () => update(control)),
        ],
        (step) => step(),
      );
      return hasDrawn;
    },

    _place(control: Control, root: HTMLElement, moving: Set<Control>): void {
      // An earlier step of the same round may have moved it elsewhere.
      if (control.oParent !== this) return;
      this._oPlaced.add(control);
      const output = new RenderManager();
      control._oDrawnParent = this;
      output.renderControl(control)._commit((markup) => {
        drawnNodes.remove(control);
        const content = this.getContent();
        // Followers that are themselves moving are no landmark, as their old nodes may stand in
        // the wrong place. With content A, B, C and only C in place, A goes before C, then B
        // before C, which gives A, B, C. Without a landmark the markup goes to the end of the root
        // node.
        const followers = content
          .slice(content.indexOf(control) + 1)
          .filter((other) => this._oPlaced.has(other) && !moving.has(other));
        const next = followers.map(drawnNodes.first).find((node) => node?.parentNode === root);
        (next ?? root).insertAdjacentHTML(next ? "beforebegin" : "beforeend", markup);
      });
    },

    _unplace(control: Control): void {
      this._oPlaced.delete(control);
      // If another parent has drawn it since, the nodes belong to that one and must stay.
      if (control._oDrawnParent !== this || control.bIsDestroyed) return;
      drawnNodes.remove(control, this.oRootNode);
      control.bOutput = false;
    },

    _leaveRootNode(): void {
      if (this.oRootNode) eventDelivery.stopListening(this.oRootNode);
    },

    destroy(): void {
      // Runs while the root node is still set, so that `getId` gives the same id until the base
      // class has finished.
      ManagedObject.prototype.destroy.call(this);
      RenderLoop.removeUIArea(this);
      this._leaveRootNode();
      this.oRootNode = undefined;
    },
  },
);

/**
 * Sorts by the number of ancestors, so a parent at depth 2 comes before its child at depth 3. If
 * drawing the parent settles the child too, `update` finds nothing pending and skips it.
 */
function outermostFirst(controls: Set<Control>): Control[] {
  const depthOf = (object?: ManagedObject | null): number => (object ? 1 + depthOf(object.oParent) : 0);
  return [...controls]
    .map((control) => ({ control, depth: depthOf(control) }))
    .sort((first, second) => first.depth - second.depth)
    .map(({ control }) => control);
}

/** The stack shows who keeps the render loop going. */
function reportRestart(control: Control): void {
  log
    .getLogger("vek.ui.Rendering", log.Level.WARNING)
    .warning(`${control} was invalidated during rendering`, new Error().stack);
}

declare global {
  interface VekTypes {
    "vek.ui.core.UIArea": UIArea;
  }
}

export default UIArea;
