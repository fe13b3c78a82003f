/*
 * Measures the children of a toolbar, works out which of them fit into the row and hands the rest
 * to a popover behind a button. A drawing ends in _doLayout; if children have to move, that asks
 * for a second drawing, which finds the width unchanged and settles. Children are measured again
 * after changes to them, to the fonts, the theme or the width, but never while the popover is
 * open: then _bStale remembers it until the popover closes. Focus is noted before the first of
 * these drawings and restored after the last.
 */
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import type { VekEvent } from "vek/ui/base/Event";
import type ManagedObject from "vek/ui/base/ManagedObject";
import type Control from "vek/ui/core/Control";
import RenderLoop from "vek/ui/core/RenderLoop";
import Device from "vek/ui/Device";
import dom from "vek.util.dom";
import sharedText from "./helpers/sharedText";
import AssociativePopover from "./OverflowToolbarAssociativePopover";
import Controls from "./OverflowToolbarAssociativePopoverControls";
import ToggleButton from "./ToggleButton";
import Toolbar from "./Toolbar";
import overflowRules from "./toolbar/overflowRules";

interface OverflowToolbar extends Declared<typeof OverflowToolbar> {
  /**
   * The width for which the children were last distributed. Null makes the next layout distribute
   * them again, even in a row as wide as before.
   */
  _iPreviousToolbarWidth: number | null;
  _bOverflowButtonNeeded: boolean;
  /**
   * Off during a layout, so that changes made by measuring do not start another one.
   */
  _bListenForControlPropertyChanges: boolean;
  /** The three lists and the content size are valid. */
  _bControlsInfoCached: boolean;
  /** The next pass draws the toolbar, whatever moves. */
  _bSkipOptimization: boolean;
  /** The last measured width of each child, by id. */
  _aControlSizes: Record<string, number>;
  /**
   * The three lists split the content by priority, each child in exactly one. Invisible children
   * are in them too and are filtered out only when the row is distributed.
   */
  _aMovableControls: Control[];
  _aToolbarOnlyControls: Control[];
  _aActionSheetOnlyControls: Control[];
  /**
   * The width of the row if nothing movable left it: all children but those that always overflow,
   * less one gap.
   */
  _iContentSize: number;
  /** Kept through the drawings of one layout. */
  _oFocusedChild?: Control;
  /** That child has left the row. */
  _bControlWasFocused?: boolean;
  _bOverflowButtonWasFocused?: boolean;
  /** The children as they were last counted. */
  _aCounted: Control[];
  /** A child has changed, so that all are measured anew once the popover is closed. */
  _bStale?: boolean;
  /**
   * Gathers several changes into one measuring.
   */
  _bMeasuringDue?: boolean;
}

/** What the user changes all the time, and what leaves a control as wide as it was. */
const SIZELESS = ["value", "selected", "selectedKey", "selectedItemId", "pressed", "enabled", "busy", "valueState"];

const overflowLabel = () => sharedText("Icon.overflow", "vek.ui.core");
/**
 * Focus on an element inside the control counts as well.
 */
const hasFocus = (control?: Control | null) => dom.containsOrEquals(control?.getDomRef(), document.activeElement);

/** A toolbar that moves what does not fit into a popover. */
const OverflowToolbar = defineClass("vek.m.OverflowToolbar").extends(
  Toolbar,
  {
    library: "vek.m",
    aggregations: {
      _overflowButton: { type: "vek.m.ToggleButton", multiple: false, visibility: "hidden" },
      _popover: { type: "vek.m.Popover", multiple: false, visibility: "hidden" },
    },
  },
  {
    init() {
      Toolbar.prototype.init.call(this);
      this._iPreviousToolbarWidth = null;
      this._bOverflowButtonNeeded = this._bListenForControlPropertyChanges = false;
      this._bControlsInfoCached = this._bSkipOptimization = false;
      this._aControlSizes = {};
      this._aCounted = [];
      overflowLabel();
      // A font that arrives late changes the width of the texts while the row may stay as wide as
      // it was, so watching the size would miss it.
      this.lifetime.listen(document.fonts, "loadingdone", () => this._measureRowSoon());
      this._watchSize(() => this._onResize());
    },

    /** A child in the closed overflow is drawn when that opens. */
    invalidate(origin?: ManagedObject): void {
      const popover = this._findPopover();
      // Without an origin this is false, so the toolbar's own calls get through.
      const isWaiting = popover && !popover.isOpen() && popover.getContent().includes(origin as Control);
      if (!isWaiting) Toolbar.prototype.invalidate.call(this, origin);
    },

    onBeforeRendering() {
      // The first finding is kept. By the second drawing of a layout the child may already have
      // left the row and could no longer be found by its focus.
      this._oFocusedChild ??= this._getVisibleContent().find(hasFocus);
      this._bOverflowButtonWasFocused ||= hasFocus(this.getAggregation("_overflowButton"));
      const content = this.getContent();
      // Order matters too: the same children in another order are counted anew.
      const isSame =
        content.length === this._aCounted.length && content.every((child, index) => child === this._aCounted[index]);
      if (!isSame || (this._bStale && !this._findPopover()?.isOpen())) this._startAfresh();
    },

    /** Brings all children back for the coming drawing, after which they are counted anew. */
    _startAfresh(): void {
      this._follow(this.getContent());
      this._resetToolbar();
      this._findPopover()?.close()._dropMarkup();
      this._bStale = this._bControlsInfoCached = false;
      this._iPreviousToolbarWidth = null;
    },

    onAfterRendering() {
      this._doLayout();
      if (!this._sPending) this._restoreFocus();
    },

    _follow(children: Control[]): void {
      // The old handlers go first, so a child that stays does not end up with two. An empty list
      // just lets go of all children.
      for (const child of this._aCounted) child.detachEvent("_change", this._onChildChange, this);
      for (const child of children) child.attachEvent("_change", this._onChildChange, this);
      this._aCounted = [...children];
    },

    _onChildChange(event: VekEvent): void {
      if (!this._bListenForControlPropertyChanges || SIZELESS.includes(event.getParameter("name"))) return;
      // A child in the overflow can be measured only by a drawing, which would break off what a screen keyboard composes.
      const isTyping = hasFocus(this) && document.activeElement?.matches("input, textarea");
      // A child in the row can be measured where it is, while one in the overflow has to be
      // brought back by a drawing. A new "text" on a button in the row is measured soon; a new
      // "value" never gets this far.
      if (this._getVisibleContent().includes(event.getSource() as Control)) this._measureRowSoon();
      else if (isTyping) this._bStale = true;
      else this._measureAnew();
    },

    /** In the pass after the one that draws the changed children. Draws only if one has to move. */
    _measureRowSoon(): void {
      if (this._bMeasuringDue || !this.bOutput) return;
      this._bMeasuringDue = true;
      RenderLoop.addPrerenderingTask(() => RenderLoop.addPrerenderingTask(() => this._measureRow()));
    },

    _measureRow(): void {
      this._bMeasuringDue = false;
      // The toolbar may have been destroyed between asking for the measuring and this call.
      if (this.bIsDestroyed) return;
      if (this._findPopover()?.isOpen()) {
        this._bStale = true;
        return;
      }
      // Both are reset before the check below. If a drawing is due anyway, its own layout then
      // finds nothing cached and does the work.
      this._bControlsInfoCached = false;
      this._iPreviousToolbarWidth = null;
      if (!this._sPending) this._doLayout();
    },

    onLayoutDataChange() {
      this._measureAnew();
    },

    onThemeChanged() {
      this._measureAnew();
    },

    _measureAnew(): void {
      // The mark comes before the drawing, as onBeforeRendering reads it to bring the children
      // back. With the popover open only the mark is left, and closing it asks for the drawing.
      this._bStale = true;
      if (this.bOutput && !this._findPopover()?.isOpen()) this.invalidate();
    },

    _getVisibleContent(): Control[] {
      const moved = this._findPopover()?.getContent() ?? [];
      // What has moved still belongs to the content, so the row is the content without the
      // children in the popover.
      return this.getContent().filter((child) => !moved.includes(child));
    },

    /** The width between the paddings, exact to fractions of a pixel. */
    _getRoom(): number {
      const row = this.getDomRef();
      // A row that is not drawn or not displayed has no width, and the layout leaves everything as
      // it is for 0.
      if (!row?.offsetWidth) return 0;
      const style = getComputedStyle(row);
      const edges = [style.paddingLeft, style.paddingRight, style.borderLeftWidth, style.borderRightWidth];
      // With border-box the computed width includes paddings and borders: 400 pixels with paddings
      // of 8 on both sides leave 384. Otherwise it is the inner width already.
      const beside = style.boxSizing === "border-box" ? edges : [];
      return beside.reduce((width, edge) => width - Number.parseFloat(edge), Number.parseFloat(style.width));
    },

    _onResize(): void {
      // With a drawing pending the layout follows by itself. An equal width means that the change
      // was in height only.
      if (this._sPending || this._getRoom() === this._iPreviousToolbarWidth) return;
      this._bControlsInfoCached = false;
      this._doLayout();
    },

    _doLayout(): void {
      const row = this.getDomRef();
      this._bListenForControlPropertyChanges = false;
      this._checkContents();
      const width = this._getRoom();
      if (row && width > 0) {
        if (!this._bControlsInfoCached) this._cacheControlsInfo();
        if (width !== this._iPreviousToolbarWidth) {
          // Stored before distributing, so that the drawing which may follow finds the same width
          // and does not distribute again.
          this._iPreviousToolbarWidth = width;
          this._setControlsOverflowAndShrinking(width);
        }
      }
      this._bListenForControlPropertyChanges = true;
    },

    _cacheControlsInfo(): void {
      const row = this.getDomRef() as HTMLElement;
      // The old widths are still needed in the loop, where optimalWidth gets the last one known
      // for each child. Starting a new record drops the children that are gone.
      const known = this._aControlSizes;
      this._aControlSizes = {};
      this._aMovableControls = [];
      this._aToolbarOnlyControls = [];
      this._aActionSheetOnlyControls = [];
      // Each width includes a gap, and the last child has none.
      this._iContentSize = -overflowRules.gapOf(row) - (Device.system.phone ? 1 : 0);
      for (const child of this.getContent()) {
        const priority = this._getControlPriority(child);
        const width = overflowRules.optimalWidth(child, row, known[child.getId()]);
        this._aControlSizes[child.getId()] = width;
        if (priority === "AlwaysOverflow") {
          this._aActionSheetOnlyControls.push(child);
        } else {
          // With a gap of 8 and widths of 108, 58 and 88, each including its gap, the size comes
          // to 254 - 8 = 246, or 245 on a phone.
          this._iContentSize += width;
          (priority === "NeverOverflow" ? this._aToolbarOnlyControls : this._aMovableControls).push(child);
        }
      }
      this._bControlsInfoCached = true;
    },

    _getControlPriority(child: Control): VekTypes["vek.m.OverflowToolbarPriority"] {
      // A control that the popover does not support has to stay in the row, whatever priority it
      // asks for.
      return Controls.supportsControl(child) ? overflowRules.priorityOf(child) : "NeverOverflow";
    },

    // Moves unit after unit until the rest fits. Say the size is 232, the width 200, the button
    // 56, and the units come as C (60), B (80), A (100), with nothing yielded. 232 is too much, so
    // C goes; 172 + 56 = 228 is still too much, so B goes; 92 + 56 = 148 fits, and A stays.
    _setControlsOverflowAndShrinking(toolbarWidth: number): void {
      const isShown = (child: Control) => child.getVisible();
      const moving = this._aActionSheetOnlyControls.filter(isShown);
      const buttonSize = this._getOverflowButtonSize();
      // A copy, as the full size is needed again for the next width.
      let size = this._iContentSize;
      for (const unit of overflowRules.moveUnits(this._aMovableControls.filter(isShown))) {
        // What a unit yields counts for this one test and is not taken off the size.
        const yielded = overflowRules.roomForSearch(unit, this._aToolbarOnlyControls, this._aControlSizes);
        // Half a pixel is the browser's rounding.
        if (size - yielded + (moving.length > 0 ? buttonSize : 0) <= toolbarWidth + 0.5) break;
        // Each unit goes in front of those moved before it, and children that always overflow stay
        // last.
        moving.unshift(...unit);
        for (const child of unit) size -= this._aControlSizes[child.getId()];
      }

      const hash = moving.map((child) => child.getId()).join(" ");
      // No popover counts as an empty list, so a toolbar in which everything fits is not drawn
      // again.
      const isSame = !this._bSkipOptimization && hash === (this._findPopover()?._getContentIdsHash() ?? "");
      this._bSkipOptimization = false;
      if (isSame) return;
      // Has to be noted before the popover is emptied and the children move, since a moved child
      // can no longer hold the focus in the row.
      this._bControlWasFocused ||= moving.some((child) => child === this._oFocusedChild || hasFocus(child));
      this._resetToolbar();
      this._findPopover()?.close()._dropMarkup();
      // The popover is created here, with the first child that moves; until then the other methods
      // only look for it.
      for (const child of moving) this._getPopover().addAssociatedContent(child);
      this._bOverflowButtonNeeded = moving.length > 0;
      this.invalidate();
    },

    _resetToolbar(): void {
      this._findPopover()?.removeAllAssociatedContent();
      this._bOverflowButtonNeeded = false;
    },

    /** The button is as wide as controls are high; it need not be drawn to know that. */
    _getOverflowButtonSize(): number {
      const row = this.getDomRef() as HTMLElement;
      // Falls back to 3 when the property is missing or zero. With a root font of 16 pixels and a
      // gap of 8, that makes 3 * 16 + 8 = 56.
      const rems = Number.parseFloat(getComputedStyle(row).getPropertyValue("--vekControlHeight")) || 3;
      return rems * Number.parseFloat(getComputedStyle(document.documentElement).fontSize) + overflowRules.gapOf(row);
    },

    /** A child that stays in the row keeps the focus by itself. */
    _restoreFocus(): void {
      if (this._bControlWasFocused || this._bOverflowButtonWasFocused) {
        // The focus goes to the button, behind which the child now is. If the button itself is
        // gone because everything fits again, the last element in the row that can take the focus
        // gets it.
        dom.focus(this._bOverflowButtonNeeded ? this._getOverflowButton() : dom.tabbables(this.getDomRef()).at(-1));
      }
      this._oFocusedChild = undefined;
      this._bControlWasFocused = this._bOverflowButtonWasFocused = false;
    },

    _getOverflowButton(): ToggleButton {
      if (!this.getAggregation("_overflowButton")) {
        // Created once and then kept, also while it is not needed.
        const button = new ToggleButton(`${this.getId()}-overflowButton`, {
          icon: "vek-icon://overflow",
          type: "Transparent",
          ariaLabelledBy: overflowLabel(),
          press: () => this._overflowButtonPressed(),
        });
        // The attribute is set from outside the button's own renderer, so it has to be put back
        // after each drawing of the button.
        button.addDelegate({ onAfterRendering: () => button.$().attr("aria-haspopup", "true") });
        this.setAggregation("_overflowButton", button.addStyleClass("vekMOTBOverflowButton"), true);
      }
      return this.getAggregation<ToggleButton>("_overflowButton");
    },

    _overflowButtonPressed(): void {
      const button = this._getOverflowButton();
      // The button toggles, and its pressed state tells whether this press opens or closes.
      if (button.getPressed()) this._getPopover().openBy(button);
      else this._getPopover().close();
    },

    // Gives null until a child has moved for the first time. Code that merely asks uses this, so
    // that asking does not create a popover.
    _findPopover(): AssociativePopover | null {
      return this.getAggregation<AssociativePopover | null>("_popover");
    },

    _getPopover(): AssociativePopover {
      if (!this._findPopover()) {
        const { phone } = Device.system;
        const popover = new AssociativePopover(`${this.getId()}-popover`, {
          showHeader: false,
          showArrow: false,
          modal: false,
          horizontalScrolling: !phone,
          contentWidth: phone ? "100%" : "auto",
          ariaLabelledBy: overflowLabel(),
          afterClose: () => this._popOverClosedHandler(),
        });
        // Only on phones, and at both events, so that the classes follow the placement before
        // opening as well as after it.
        if (phone) popover.attachBeforeOpen(this._shiftPopupShadow, this).attachAfterOpen(this._shiftPopupShadow, this);
        this.setAggregation("_popover", popover, true);
      }
      return this._findPopover() as AssociativePopover;
    },

    _shiftPopupShadow(): void {
      const popover = this._getPopover();
      const { placement } = popover._oLayout;
      if (placement !== "Bottom" && placement !== "Top") return;
      // The two classes exclude each other: a popover below the button loses its upper shadow, one
      // above it the lower.
      popover.toggleStyleClass("vekMOTAPopoverNoShadowTop", placement === "Bottom");
      popover.toggleStyleClass("vekMOTAPopoverNoShadowBottom", placement === "Top");
    },

    _popOverClosedHandler(): void {
      // The popover can also close without the button, which would otherwise stay pressed.
      this._getOverflowButton().setPressed(false);
      // Makes up for what was put off while the popover was open. Now that it is closed,
      // onBeforeRendering sees the mark and counts afresh.
      if (this._bStale) this.invalidate();
    },

    exit() {
      // Children may outlive the toolbar, so its handlers are taken off them.
      this._follow([]);
    },
  },
);

declare global {
  interface VekTypes {
    "vek.m.OverflowToolbar": OverflowToolbar;
  }
}

export default OverflowToolbar;
