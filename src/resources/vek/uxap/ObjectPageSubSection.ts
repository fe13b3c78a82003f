/*
 * Lays out blocks in a grid and lets the user switch between fewer and more of them. When a shown
 * subsection is about to be drawn, onBeforeRendering connects the blocks if it is time, works out
 * their column spans and hands the placed blocks to the grid. The blocks stay in the subsection's
 * own aggregations, and the grid displays them on its behalf. Connecting can also start with a
 * call of connectToModels, which creates stashed content first. The mode ties these steps
 * together: it chooses which blocks are shown, is passed on to them and gives the button its
 * label.
 */
import Button from "vek/m/Button";
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import type { VekEvent } from "vek/ui/base/Event";
import type ManagedObject from "vek/ui/base/ManagedObject";
import type Control from "vek/ui/core/Control";
import StashedControlSupport from "vek/ui/core/StashedControlSupport";
import Device from "vek/ui/Device";
import GridData from "vek/ui/layout/GridData";
import log from "vek.util.log";
import BlockBase from "./BlockBase";
import BlockGrid from "./block/BlockGrid";
import getText from "./getText";
import type ObjectPageLayout from "./ObjectPageLayout";
import ObjectPageLazyLoader from "./ObjectPageLazyLoader";
import ObjectPageSectionBase from "./ObjectPageSectionBase";

type Mode = VekTypes["vek.uxap.ObjectPageSubSectionMode"];

interface ObjectPageSubSection extends Declared<typeof subSectionClass> {
  _oLayoutConfig?: LayoutConfiguration;
  _oSeeMoreButton?: Button;
  _oSpacer?: HTMLElement | null;
  /**
   * Once set it is kept, so blocks added later are connected at the next drawing.
   */
  _bConnected?: boolean;
}

const MEDIA_RANGE = Device.media.RANGESETS.VEK_STANDARD;

const isBlock = (control: Control): control is BlockBase => control instanceof BlockBase;

/** The number of columns for each size of screen; each divides 12. */
export type LayoutConfiguration = Record<"XL" | "L" | "M", number>;

/**
 * These are also the endings of the GridData setters called below. S is missing because small
 * screens give a block the full 12.
 */
const SIZES = ["XL", "L", "M"] as const;

/** The columns that a block asks for; none for "auto", and for other controls. */
const wantedBy = (block: Control) => Number((block as Partial<BlockBase>).getColumnLayout?.()) || 0;

const subSectionClass = defineClass("vek.uxap.ObjectPageSubSection").extends(
  ObjectPageSectionBase,
  {
    library: "vek.uxap",
    properties: {
      mode: { type: "vek.uxap.ObjectPageSubSectionMode", group: "Appearance", defaultValue: "Collapsed" },
      titleUppercase: { type: "boolean", group: "Appearance", defaultValue: false },
    },
    defaultAggregation: "blocks",
    aggregations: {
      blocks: { type: "vek.ui.core.Control", singularName: "block" },
      /** Shown in the expanded mode only. */
      moreBlocks: { type: "vek.ui.core.Control", singularName: "moreBlock" },
      actions: { type: "vek.ui.core.Control", singularName: "action" },
      _grid: { type: "vek.ui.core.Control", multiple: false, visibility: "hidden" },
      _seeMoreButton: { type: "vek.m.Button", multiple: false, visibility: "hidden" },
    },
  },
  {
    init(): void {
      ObjectPageSectionBase.prototype.init.call(this);
      this._sContainerSelector = ".vekUxAPBlockContainer";
    },

    /** Whether the grid shows the aggregation's controls on behalf of the subsection. */
    hasProxy: (name: string): boolean => name === "blocks" || name === "moreBlocks",

    /** A lazy loader hands over its content, and ends. */
    addAggregation<This extends ManagedObject>(
      this: This,
      name: string,
      child?: ManagedObject | null,
      suppress?: boolean,
    ): This {
      if (!(child instanceof ObjectPageLazyLoader)) {
        return ObjectPageSectionBase.prototype.addAggregation.call(this, name, child, suppress) as This;
      }
      // Empties the loader before destroying it, so that the controls survive. The recursive call
      // also unwraps a loader inside a loader, and true leaves the drawing to the invalidate
      // below.
      for (const control of child.removeAllContent()) this.addAggregation(name, control, true);
      child.destroy();
      this.invalidate();
      return this;
    },

    _onChildrenChange(event: VekEvent): void {
      if (this.hasProxy(event.getParameter("name"))) {
        const block: Control = event.getParameter("object");
        // Detaching first keeps a block that is inserted again from being listened to twice; on
        // removal it is all that is needed.
        block.detachEvent("_change", onBlockChange);
        if (event.getParameter("type") === "insert") block.attachEvent("_change", onBlockChange);
      }
      ObjectPageSectionBase.prototype._onChildrenChange.call(this, event);
    },

    _getAllBlocks(): Control[] {
      return [...this.getBlocks(), ...this.getMoreBlocks()];
    },

    _getShownBlocks(): Control[] {
      return this.getMode() === "Expanded" ? this._getAllBlocks() : this.getBlocks();
    },

    /** Content that is still stashed counts, or it would never come near enough to be created. */
    getVisibleBlocksCount(): number {
      const stashed = StashedControlSupport.getStashedControls(this.getId());
      return stashed.length + this._getAllBlocks().filter((block) => block.getVisible()).length;
    },

    connectToModels(): void {
      this._bConnected = true;
      // Stashed content must be created before the blocks are listed, or it would miss being
      // connected.
      this._unStashControls();
      this._forEachBlock(this._getShownBlocks().filter(isBlock), (block) => {
        // A block that already has a mode keeps it here, until _applyLayout sets the subsection's
        // mode on the blocks it places.
        if (!block.getMode()) this._setBlockMode(block, this.getMode());
        block.connectToModels();
      });
    },

    /** Whether its content has changed since it was drawn. */
    _awaitsDrawing(): boolean {
      return [this, ...this._getShownBlocks()].some((control) => control._sPending);
    },

    _unStashControls(): void {
      for (const placeholder of StashedControlSupport.getStashedControls(this.getId())) placeholder.setStashed(false);
    },

    _allowPropagationToLoadedViews(allow: boolean): void {
      for (const block of this._getAllBlocks().filter(isBlock)) block._allowPropagationToLoadedViews(allow);
    },

    onBeforeRendering(): void {
      const page = this._getObjectPageLayout();
      if (!this._isShown()) return;
      // Without a page, blocks are connected here only if connectToModels has been called before.
      if (this._bConnected || (page && !page._connectsOnDemand())) this.connectToModels();
      this._applyLayout(page);
      this._switchSubSectionMode(this.getMode());
      this.refreshSeeMoreVisibility();
    },

    _applyLayout(page?: ObjectPageLayout | null): ObjectPageSubSection {
      const placed: Control[] = [];
      this._oLayoutConfig = this._calculateLayoutConfiguration(page?.getSubSectionLayout() ?? "TitleOnTop", page);
      // Covers moreBlocks too, so that those not shown at present keep no spans from an earlier
      // expanded drawing.
      this._resetLayoutData(this._getAllBlocks());
      this._forEachBlock(this._calcBlockColumnLayout(this._getShownBlocks(), this._oLayoutConfig), (block) => {
        this._setBlockMode(block, this.getMode());
        // Reached only if setting the mode succeeded, so a block that fails there is left out of
        // the grid.
        placed.push(block);
      });
      this._getGrid()._aBlocks = placed;
      return this;
    },

    /** A block whose view is missing or broken is reported, and the others go on. */
    _forEachBlock<Block>(blocks: Block[], run: (block: Block) => void): void {
      for (const block of blocks) {
        try {
          run(block);
        } catch (error) {
          const layout = this._getObjectPageLayout()?.getSubSectionLayout() ?? "TitleOnTop";
          log.error(`ObjectPageSubSection :: error while building layout ${layout}: ${error}`);
        }
      }
    },

    _setBlockMode(block: Control, mode: Mode): void {
      if (isBlock(block)) block.setMode(mode);
    },

    _getGrid(): BlockGrid {
      if (!this.getAggregation("_grid")) {
        const settings = { hSpacing: 1.5, vSpacing: 1.5, defaultSpan: "XL12 L12 M12 S12" };
        this.setAggregation("_grid", new BlockGrid(`${this.getId()}-innerGrid`, settings), true);
      }
      return this.getAggregation<BlockGrid>("_grid");
    },

    onAfterRendering(): void {
      const page = this._getObjectPageLayout();
      // This runs after every drawing, so the old handler goes first, or handlers could pile up.
      // It also ends the listening once the page has left the TitleOnLeft layout.
      Device.media.detachHandler(this._titleOnLeftSynchronizeLayouts, this, MEDIA_RANGE);
      if (this._getUseTitleOnTheLeft())
        Device.media.attachHandler(this._titleOnLeftSynchronizeLayouts, this, MEDIA_RANGE);
      this._oSpacer = page?.getDomRef("spacer");
    },

    _getUseTitleOnTheLeft(): boolean {
      return this._getObjectPageLayout()?.getSubSectionLayout() === "TitleOnLeft";
    },

    // The default applies to a missing argument; null means no range and gives false.
    _onDesktopMediaRange(range: { name?: string } | null = Device.media.getCurrentRange(MEDIA_RANGE)): boolean {
      return range?.name === "Desktop";
    },

    _titleOnLeftSynchronizeLayouts(range?: { name?: string }): void {
      this.getDomRef("header")?.classList.toggle("titleOnLeftLayout", this._onDesktopMediaRange(range));
    },

    _getSeeMoreButton(): Button {
      if (!this._oSeeMoreButton) {
        const press = () => this._seeMoreLessControlPressHandler();
        this._oSeeMoreButton = new Button(`${this.getId()}--seeMore`, { type: "Transparent", press });
        this.setAggregation(
          "_seeMoreButton",
          this._oSeeMoreButton.addStyleClass("vekUxAPSubSectionSeeMoreButton"),
          true,
        );
      }
      return this._oSeeMoreButton;
    },

    // An entry in moreBlocks is enough, visible or not, while one in blocks must be visible and
    // ask for the button. The renderer draws the button either way, so a class marks whether it is
    // offered.
    refreshSeeMoreVisibility(): boolean {
      const asks = (block: Control) => isBlock(block) && block.getVisible() && block.getShowSubSectionMore();
      const isOffered = this.getMoreBlocks().length > 0 || this.getBlocks().some(asks);
      this.toggleStyleClass("vekUxAPObjectPageSubSectionWithSeeMore", isOffered);
      this._getSeeMoreButton().toggleStyleClass("vekUxAPSubSectionSeeMoreButtonVisible", isOffered);
      return isOffered;
    },

    _reveal(child: ManagedObject): void {
      ObjectPageSectionBase.prototype._reveal.call(this, child);
      // The test on the mode matters because the handler toggles: calling it when expanded would
      // collapse the subsection and hide the child.
      if (child.sParentAggregationName === "moreBlocks" && this.getMode() !== "Expanded")
        this._seeMoreLessControlPressHandler();
    },

    _seeMoreLessControlPressHandler(): void {
      this._switchSubSectionMode(this.getMode() === "Expanded" ? "Collapsed" : "Expanded");
      this.connectToModels();
      // Or the browser would pull the page down while the subsection is shorter.
      const spacer = this._oSpacer;
      // With a spacer of 100px and a subsection of 400px, the spacer becomes 500px before the
      // drawing.
      if (spacer) spacer.style.height = `${spacer.offsetHeight + (this.getDomRef()?.offsetHeight ?? 0)}px`;
      this.rerender();
      this._getObjectPageLayout()?._requestAdjustLayout();
    },

    _switchSubSectionMode(mode: Mode): void {
      this.setProperty("mode", mode, true);
      this._getSeeMoreButton().setText(getText(mode === "Collapsed" ? "SEE_MORE" : "SEE_LESS"));
    },

    // Blocks share the columns

    _calculateLayoutConfiguration(layout: string, _page?: Control | null): LayoutConfiguration {
      // With the title on the left, L and XL get one column fewer than with the title on top.
      return layout === "TitleOnLeft" ? { M: 2, L: 2, XL: 3 } : { M: 2, L: 3, XL: 4 };
    },

    _resetLayoutData(blocks: Control[]): void {
      for (const block of blocks) block.destroyLayoutData();
    },

    /** @returns The visible blocks, each with its place in the grid. */
    _calcBlockColumnLayout(blocks: Control[], counts: LayoutConfiguration): Control[] {
      const visible = blocks.filter((block) => block.getVisible());
      const remaining = { ...counts };
      visible.forEach((block, index) => {
        // The new data has an id made from the block's, the same as last time, so the old data
        // must be gone first.
        block.destroyLayoutData();
        const data = new GridData(`${block.getId()}-layoutData`, { spanS: 12 });
        for (const size of SIZES) {
          // Take L with 3 columns and blocks that ask for auto, 1 and 2. The first leaves one
          // column for the second and takes 2, a span of 8. The second takes the last column, a
          // span of 4, and remaining returns to 3. The third therefore starts with a line break,
          // takes 2 and leaves 1.
          const taken = this._calculateBlockSize(block, remaining[size], visible, index, counts[size]);
          data[`setSpan${size}`]((taken * 12) / counts[size]);
          data[`setLinebreak${size}`](index > 0 && remaining[size] === counts[size]);
          remaining[size] = taken < remaining[size] ? remaining[size] - taken : counts[size];
        }
        block.setLayoutData(data);
      });
      return visible;
    },

    /** A block without a wish takes what the following blocks that fit into its row leave. */
    _calculateBlockSize(block: Control, remaining: number, blocks: Control[], index: number, count: number): number {
      // Caps the wish at a full row: 4 columns asked for on M, which has 2, give 2.
      if (wantedBy(block)) return Math.min(wantedBy(block), count);
      let free = remaining;
      for (const next of blocks.slice(index + 1)) {
        const needed = wantedBy(next) || 1;
        // Stops before the block itself is left with nothing. With 4 columns free and two more
        // auto blocks after it, 4 shrinks to 3 and then 2, so this block takes 2 and the others 1
        // each.
        if (needed >= free) break;
        free -= needed;
      }
      return free;
    },

    exit(): void {
      Device.media.detachHandler(this._titleOnLeftSynchronizeLayouts, this, MEDIA_RANGE);
    },
  },
);

/** A titled group of blocks within a section. */
const ObjectPageSubSection = Object.assign(subSectionClass, { MEDIA_RANGE });

/** Belongs to no subsection, since a clone of the block takes its listeners along. */
function onBlockChange(event: VekEvent): void {
  // Looked up at the time of the event, so a cloned or moved block reaches its present subsection.
  const subSection = (event.getSource() as Control).getParent();
  const name = event.getParameter("name");
  if (!(subSection instanceof ObjectPageSubSection)) return;
  if (["visible", "columnLayout", "showSubSectionMore"].includes(name)) subSection.invalidate();
  if (name === "visible") subSection._notifyObjectPageLayout();
}

declare global {
  interface VekTypes {
    "vek.uxap.ObjectPageSubSection": ObjectPageSubSection;
  }
}

export default ObjectPageSubSection;
