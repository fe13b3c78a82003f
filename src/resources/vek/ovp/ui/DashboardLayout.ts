import defineClass, { type Declared } from "vek/ui/base/defineClass";
import Component from "vek/ui/core/Component";
import Control from "vek/ui/core/Control";
import ResizeHandler, { type ResizeEvent } from "vek/ui/core/ResizeHandler";
import type DashboardLayoutModel from "./DashboardLayoutModel";
import type DashboardLayoutRearrange from "./DashboardLayoutRearrange";
import type DashboardLayoutUtil from "./DashboardLayoutUtil";
import DashboardKeyboard from "./dashboard/DashboardKeyboard";
import type { VariantSet } from "./dashboard/grid";
import cardGestures from "./gestures/cardGestures";
import "../library";

interface DashboardLayout extends Declared<typeof DashboardLayout> {
  dashboardLayoutUtil: DashboardLayoutUtil;
  resizeHandlerId: string | null;
  layoutDragAndDrop: DashboardLayoutRearrange | undefined;
}

/** Shows cards on a grid, where users move and resize them. The component that owns it has the grid's metrics. */
const DashboardLayout = defineClass("vek.ovp.ui.DashboardLayout").extends(
  Control,
  {
    library: "vek.ovp",
    properties: {
      /** By default the layout itself. */
      dragAndDropRootSelector: { type: "string", group: "Misc" },
      dragAndDropEnabled: { type: "boolean", group: "Misc", defaultValue: true },
      /** The quiet time in milliseconds before a new width is laid out. */
      debounceTime: { type: "int", group: "Misc", defaultValue: 150 },
    },
    defaultAggregation: "content",
    aggregations: {
      /** The id of each ends with "--" and its card's id. */
      content: { type: "vek.ui.core.Control", multiple: true, singularName: "content" },
    },
    events: {
      /** Only with drag and drop. */
      afterRendering: {},
      /** A card has been moved or resized. */
      afterDragEnds: {},
    },
  },
  {
    init(): void {
      const owner = Component.getOwnerComponentFor<{ getDashboardLayoutUtil(): DashboardLayoutUtil }>(this);
      if (!owner) throw new Error("A dashboard layout needs an overview page's component as its owner");
      this.dashboardLayoutUtil = owner.getDashboardLayoutUtil();
      this.dashboardLayoutUtil.setLayout(this);
      this.resizeHandlerId = this.initResizeHandler();
    },

    initResizeHandler(): string | null {
      return ResizeHandler.register(this, (event) =>
        this.lifetime.start("resize", this.getDebounceTime(), () => this.resizeHandler(event)),
      );
    },

    resizeHandler(event: Pick<ResizeEvent, "size">): void {
      this.dashboardLayoutUtil.resizeLayout(event.size.width);
    },

    /** The window's, as long as the layout has none. */
    _getWidth(): number {
      return this.getDomRef()?.offsetWidth || innerWidth;
    },

    onBeforeRendering(): void {
      const util = this.dashboardLayoutUtil;
      for (const card of util.getCards(util.updateLayoutData(this._getWidth()).colCount)) util.setCardCssValues(card);
    },

    onAfterRendering(): void {
      const util = this.dashboardLayoutUtil;
      const root = this.getDomRef() as HTMLElement;
      const drawing = this.lifetime.renew("drawing");
      const rootSelector = cardGestures.rootSelectorOf(this);
      util.resizeLayout(root.offsetWidth);
      drawing.listen(root, "focusin", ({ target }) => {
        if ((target as Element).matches(cardGestures.CARD)) cardGestures.label(target as HTMLElement);
      });
      this.layoutDragAndDrop = undefined;
      if (!this.getDragAndDropEnabled()) return;
      this.layoutDragAndDrop = drawing.own(util.getRearrange({ rootSelector, layout: this }));
      drawing.own(new DashboardKeyboard(root, util));
      this.fireAfterRendering();
    },

    /** The cards may have been measured before their style sheet came. */
    onThemeChanged(): void {
      this.dashboardLayoutUtil.fitAllCards();
    },

    getVisibleLayoutItems(): Control[] {
      return this.getContent().filter((card) => card.getVisible());
    },

    getDashboardLayoutUtil(): DashboardLayoutUtil {
      return this.dashboardLayoutUtil;
    },

    getDashboardLayoutModel(): DashboardLayoutModel {
      return this.dashboardLayoutUtil.getDashboardLayoutModel();
    },

    /** What to store, to get this arrangement back. */
    getLayoutDataJSON(): VariantSet {
      return this.getDashboardLayoutModel().getLayoutVariants4Pers();
    },
  },
);

declare global {
  interface VekTypes {
    "vek.ovp.ui.DashboardLayout": DashboardLayout;
  }
}

export default DashboardLayout;
