import "./library";
import type { Holding } from "vek/ui/base/classMetadata";
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import Configuration from "vek/ui/core/Configuration";
import Control from "vek/ui/core/Control";
import type { ControlEvent } from "vek.util.events";
import findLayoutData from "./findLayoutData";
import SplitterLayoutData from "./SplitterLayoutData";

interface Splitter extends Declared<typeof Splitter> {
  /** In pixels, as last told by `resize`. */
  _aSizes: number[];
  _oDrag: AbortController | undefined;
}

/** In pixels. */
const KEY_STEP = 20;

const dataOf = (area: Control) => findLayoutData(area, SplitterLayoutData);
const isAuto = (area: Control) => (dataOf(area)?.getSize() || "auto") === "auto";

/** Areas side by side or one above the other, with bars between them that the user can move. */
const Splitter = defineClass("vek.ui.layout.Splitter").extends(
  Control,
  {
    library: "vek.ui.layout",
    properties: {
      orientation: { type: "vek.ui.core.Orientation", defaultValue: "Horizontal" },
      width: { type: "vek.ui.core.CSSSize", defaultValue: "100%" },
      height: { type: "vek.ui.core.CSSSize", defaultValue: "100%" },
    },
    defaultAggregation: "contentAreas",
    aggregations: { contentAreas: { singularName: "contentArea" } },
    events: {
      /** The size of an area has changed. Sizes are in pixels. */
      resize: {
        parameters: {
          id: { type: "string" },
          oldSizes: { type: "int[]" as Holding<number[]> },
          newSizes: { type: "int[]" as Holding<number[]> },
        },
      },
    },
  },
  {
    init() {
      this._aSizes = [];
      this._watchSize(() => this.triggerResize(true));
    },

    onAfterRendering() {
      for (const [index, bar] of this._getParts("Bar").entries()) {
        bar.addEventListener("pointerdown", (event) => this._startDrag(index, event));
      }
      this.triggerResize(true);
    },

    onLayoutDataChange(): void {
      this.triggerResize();
    },

    /** Lays the areas out by their layout data: soon, or at once. */
    triggerResize(atOnce?: boolean): void {
      if (atOnce) this._layOut();
      else this.lifetime.start("resize", 0, () => this._layOut());
    },

    _layOut(): void {
      this.lifetime.cancel("resize");
      if (!this.getDomRef()) return;
      if (this._sPending) {
        this.rerender();
        return;
      }
      const areas = this.getContentAreas();
      for (const [index, node] of this._getParts("Content").entries()) {
        for (const [name, value] of Object.entries(this._getAreaStyle(areas[index])))
          node.style.setProperty(name, value);
      }
      const [oldSizes, newSizes] = [this._aSizes, this._measure().map(Math.round)];
      for (const [index, bar] of this._getParts("Bar").entries()) {
        const share = newSizes[index] / (newSizes[index] + newSizes[index + 1]) || 0;
        bar.setAttribute("aria-valuenow", String(Math.round(share * 100)));
        bar.setAttribute("aria-disabled", String(!this._canMove(index)));
        bar.tabIndex = this._canMove(index) ? 0 : -1;
      }
      this._aSizes = newSizes;
      if (String(oldSizes) !== String(newSizes)) this.fireResize({ id: this.getId(), oldSizes, newSizes });
    },

    _getAreaStyle(area: Control): Record<string, string> {
      return {
        flex: isAuto(area) ? "1 1 0" : `0 1 ${dataOf(area)?.getSize()}`,
        [this._isVertical() ? "min-height" : "min-width"]: `${dataOf(area)?.getMinSize() ?? 0}px`,
      };
    },

    _isVertical(): boolean {
      return this.getOrientation() === "Vertical";
    },

    _getParts(kind: "Bar" | "Content"): HTMLElement[] {
      return [...(this.getDomRef()?.querySelectorAll<HTMLElement>(`:scope > .vekUiLoSplitter${kind}`) ?? [])];
    },

    _measure(): number[] {
      const extent = this._isVertical() ? "height" : "width";
      return this._getParts("Content").map((node) => node.getBoundingClientRect()[extent]);
    },

    _canMove(bar: number): boolean {
      const pair = this.getContentAreas().slice(bar, bar + 2);
      return pair.length === 2 && pair.every((area) => dataOf(area)?.getResizable() !== false);
    },

    _startDrag(bar: number, start: PointerEvent): void {
      if (start.button !== 0 || !this._canMove(bar)) return;
      const sizes = this._measure();
      this._endDrag();
      this._oDrag = new AbortController();
      this.getDomRef()?.classList.add("vekUiLoSplitterDragging");
      const { signal } = this._oDrag;
      // A finger may have come to scroll the page along the bar.
      let isMeant = start.pointerType !== "touch";
      const follow = ({ pointerId, clientX, clientY }: PointerEvent) => {
        if (pointerId !== start.pointerId) return;
        const [x, y] = [clientX - start.clientX, clientY - start.clientY];
        const [across, along] = this._isVertical() ? [y, x] : [x, y];
        isMeant ||= Math.abs(across) > Math.abs(along);
        const isMirrored = !this._isVertical() && Configuration.current.getRTL();
        if (isMeant) this._moveBar(bar, isMirrored ? -across : across, sizes);
      };
      document.addEventListener("pointermove", follow, { signal });
      for (const end of ["pointerup", "pointercancel"])
        document.addEventListener(end, () => this._endDrag(), { signal });
    },

    _endDrag(): void {
      this._oDrag?.abort();
      this.getDomRef()?.classList.remove("vekUiLoSplitterDragging");
    },

    onveknext(event: ControlEvent): void {
      this._moveByKey(event, KEY_STEP);
    },

    onvekprevious(event: ControlEvent): void {
      this._moveByKey(event, -KEY_STEP);
    },

    onvekhome(event: ControlEvent): void {
      this._moveByKey(event, -Infinity);
    },

    onvekend(event: ControlEvent): void {
      this._moveByKey(event, Infinity);
    },

    _moveByKey(event: ControlEvent, pixels: number): void {
      const bar = this._getParts("Bar").indexOf(event.target);
      if (bar < 0) return;
      event.preventDefault();
      event.setMarked();
      this._moveBar(bar, pixels, this._measure());
    },

    /** Only the two areas at the bar change. @param sizes What all areas measured before the move. */
    _moveBar(bar: number, pixels: number, sizes: number[]): void {
      if (!this._canMove(bar)) return;
      const areas = this.getContentAreas();
      const pair = areas.slice(bar, bar + 2);
      const [before, after] = pair.map((area, index) =>
        Math.max(sizes[bar + index] - (dataOf(area)?.getMinSize() ?? 0), 0),
      );
      const distance = Math.min(Math.max(pixels, -before), after);
      // One area stays automatic, so that the splitter still fills its room when that changes.
      const flexible = areas.some((area) => isAuto(area) && !pair.includes(area)) ? undefined : pair.findLast(isAuto);
      pair.forEach((area, index) => {
        if (area === flexible) return;
        const size = `${Math.round(sizes[bar + index] + (index === 0 ? distance : -distance))}px`;
        if (!dataOf(area)?.setSize(size)) area.setLayoutData(new SplitterLayoutData({ size }));
      });
      this._layOut();
    },

    exit() {
      this._endDrag();
    },
  },
);

declare global {
  interface VekTypes {
    "vek.ui.layout.Splitter": Splitter;
  }
}

export default Splitter;
