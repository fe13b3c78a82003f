import defineClass, { type Declared } from "vek/ui/base/defineClass";
import Control from "vek/ui/core/Control";
import ResizeHandler from "vek/ui/core/ResizeHandler";
import Device from "vek/ui/Device";
import columns, { type Resolution } from "./easyScan/columns";
import EasyScanDragAndDrop, { type DragSettings } from "./easyScan/EasyScanDragAndDrop";
import EasyScanKeyboard from "./easyScan/EasyScanKeyboard";
import cardGestures from "./gestures/cardGestures";
import "../library";

interface EasyScanLayout extends Declared<typeof EasyScanLayout> {
  columnResolutionList: Resolution[];
  columnCount: number;
  columnStyle: string;
  resizeHandlerId: string | null;
  layoutDragAndDrop: EasyScanDragAndDrop | undefined;
  keyboardNavigation: EasyScanKeyboard | undefined;
}

/** Flows cards into as many equal columns as its width has room for. Users reorder them by pointer or keyboard. */
const EasyScanLayout = defineClass("vek.ovp.ui.EasyScanLayout").extends(
  Control,
  {
    library: "vek.ovp",
    properties: {
      /** The window's width decides instead of the layout's. Only in Internet Explorer. */
      useMediaQueries: { type: "boolean", defaultValue: false },
      /** By default the layout itself. */
      dragAndDropRootSelector: { type: "string" },
      dragAndDropEnabled: { type: "boolean", defaultValue: true },
    },
    defaultAggregation: "content",
    aggregations: {
      /** Invisible cards keep their places in the order. */
      content: { type: "vek.ui.core.Control", multiple: true, singularName: "content" },
    },
    events: { afterRendering: {}, afterDragEnds: {} },
  },
  {
    init(): void {
      this.data("vek-ui-fastnavgroup", "true", true);
      this.columnResolutionList = columns.RESOLUTIONS;
      this.columnCount = this.columnResolutionList[0].columnCount;
      this.columnStyle = this.columnResolutionList[0].styleClass;
      this.addStyleClass(this.columnStyle);
      this.resizeHandlerId = ResizeHandler.register(this, () => this._followWidth());
    },

    onAfterRendering(): void {
      const drawing = this.lifetime.renew("drawing");
      const rootSelector = cardGestures.rootSelectorOf(this);
      this._followWidth();
      const afterReplaceElements = (wrappers: HTMLElement[]) => this.afterDragAndDropHandler(wrappers);
      this.layoutDragAndDrop = this.getDragAndDropEnabled()
        ? drawing.own(this.buildReplaceItemsInstance({ afterReplaceElements, rootSelector, layout: this }))
        : undefined;
      this.keyboardNavigation = drawing.own(new EasyScanKeyboard(this, this.layoutDragAndDrop?.getSwapItemsFunction()));
      this.fireAfterRendering();
    },

    buildReplaceItemsInstance(
      settings: Partial<DragSettings> & Pick<DragSettings, "layout" | "rootSelector">,
    ): EasyScanDragAndDrop {
      return new EasyScanDragAndDrop({ ...cardGestures.defaults(), switchModeDelay: 800, ...settings });
    },

    getColumnCount(): number {
      return this.columnCount;
    },

    getVisibleLayoutItems(): Control[] {
      return this.getContent().filter((card) => card.getVisible());
    },

    /** Of the visible cards, in the order of `content`. */
    _getWrappers(): HTMLElement[] {
      return wrappersOf(this.getContent());
    },

    _followWidth(): void {
      const byWindow = this.getUseMediaQueries() && Device.browser.msie && Device.browser.version > 9;
      const width = byWindow ? innerWidth : this.getDomRef()?.offsetWidth;
      if (!width) return;
      const { styleClass, columnCount } = columns.resolutionFor(width, this.columnResolutionList);
      this.updateColumnClass(styleClass);
      if (columnCount !== this.columnCount) this.refreshColumnCount(columnCount, this.getContent());
    },

    updateColumnClass(styleClass: string): void {
      this.removeStyleClass(this.columnStyle);
      this.addStyleClass(styleClass);
      this.columnStyle = styleClass;
    },

    /** Deals the drawn cards into new columns, without drawing them again. */
    refreshColumnCount(count: number, cards: Control[]): void {
      this.columnCount = count;
      const root = this.getDomRef();
      if (!root) return;
      const { scrollTop } = root;
      const focused = root.querySelector<HTMLElement>(":focus");
      const dealt = columns.deal(wrappersOf(cards), count);
      for (const [index, wrapper] of dealt.flat().entries()) wrapper.ariaPosInSet = String(index + 1);
      root.firstElementChild?.replaceChildren(...dealt.map(createColumn));
      root.scrollTop = scrollTop;
      focused?.focus({ preventScroll: true });
    },

    /** Writes the order of the visible cards' wrappers into `content`. */
    afterDragAndDropHandler(wrappers: HTMLElement[]): void {
      const former = this.getContent();
      const moved = wrappers.flatMap(
        (wrapper) => former.find((card) => card.getId() === wrapper.firstElementChild?.id) ?? [],
      );
      const waiting = [...moved];
      const order = former.map((card) => (moved.includes(card) ? (waiting.shift() as Control) : card));
      this.removeAllAggregation("content", true);
      for (const card of order) this.addAggregation("content", card, true);
      this.fireAfterDragEnds();
      this.refreshColumnCount(this.columnCount, this.getContent());
    },
  },
);

const wrappersOf = (cards: Control[]): HTMLElement[] =>
  cards.flatMap((card) => (card.getVisible() && card.getDomRef()?.parentElement) || []);

function createColumn(wrappers: HTMLElement[]): HTMLElement {
  const column = Object.assign(document.createElement("div"), { className: "easyScanLayoutColumn", role: "list" });
  column.append(...wrappers);
  return column;
}

declare global {
  interface VekTypes {
    "vek.ovp.ui.EasyScanLayout": EasyScanLayout;
  }
}

export default EasyScanLayout;
