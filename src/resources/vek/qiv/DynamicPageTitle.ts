/*
 * Shows a heading, actions and two contents that take turns with the state of the page's header.
 * Actions belong to the title by its interface but live in an inner overflow toolbar, so their
 * `getParent` is replaced to report the title while they are there. The page switches the contents
 * through `_setShowSnapContent` and `_setShowExpandContent`, and presses go back to it as the
 * `_titlePress` event.
 */
import "./library";
import OverflowToolbar from "vek/m/OverflowToolbar";
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import type ManagedObject from "vek/ui/base/ManagedObject";
import Control from "vek/ui/core/Control";
import forwardAggregation from "vek/ui/core/util/forwardAggregation";
import type { ControlEvent } from "vek.util.events";

interface DynamicPageTitle extends Declared<typeof DynamicPageTitle> {
  _bShowSnapContent: boolean;
  _bShowExpandContent: boolean;
  /** Set by the page before it draws the title: a press shows or hides the header. */
  _bPressable?: boolean;
}

/** The bar at the top of a dynamic page: its heading and its actions. */
const DynamicPageTitle = defineClass("vek.qiv.DynamicPageTitle").extends(
  Control,
  {
    library: "vek.qiv",
    aggregations: {
      heading: { multiple: false },
      actions: { singularName: "action" },
      /** Shown once the header has scrolled away. */
      snappedContent: { singularName: "snappedContent" },
      /** Shown while the header is there. */
      expandedContent: { singularName: "expandedContent" },
      _overflowToolbar: { multiple: false, visibility: "hidden" },
    },
  },
  {
    init() {
      this._bShowSnapContent = this._bShowExpandContent = false;
    },

    addAction<This>(this: This, action?: Control | null): This {
      // An infinite index appends, and going through `insertAction` gets the parent substituted as
      // well.
      return (this as DynamicPageTitle).insertAction(action, Number.POSITIVE_INFINITY) as This;
    },

    insertAction<This>(this: This, action: Control | null | undefined, index: number): This {
      (this as DynamicPageTitle).insertAggregation("actions", action, index);
      // After the insertion, since the aggregation accepts an empty action but there is then
      // nothing to substitute.
      if (action) substituteParent(action);
      return this;
    },

    removeAction(which: Control | string | number): Control | null {
      const action = this.removeAggregation("actions", which) as Control | null;
      // The action leaves with its own `getParent`, as it may go to quite another parent.
      if (action) restoreParent(action);
      // The renderer leaves out the toolbar when no action remains, so the title itself has to be
      // drawn again.
      this.invalidate();
      return action;
    },

    removeAllActions(): Control[] {
      return this.getActions().map((action) => this.removeAction(action) as Control);
    },

    destroyActions<This>(this: This): This {
      // The actions are removed first, so they have their own `getParent` back when they are
      // destroyed.
      for (const action of (this as DynamicPageTitle).removeAllActions()) action.destroy();
      return this;
    },

    _getOverflowToolbar(): OverflowToolbar {
      if (!this.getAggregation("_overflowToolbar")) {
        const toolbar = new OverflowToolbar(`${this.getId()}-overflowToolbar`);
        this.setAggregation("_overflowToolbar", toolbar.addStyleClass("vekFDynamicPageTitleOverflowToolbar"), true);
      }
      return this.getAggregation<OverflowToolbar>("_overflowToolbar");
    },

    onBeforeRendering() {
      // A clone gets its actions past the accessors.
      for (const action of this._getOverflowToolbar().getContent()) substituteParent(action);
    },

    onAfterRendering() {
      // Fresh markup lacks the classes on the surrounding area, and the expanded wrapper comes
      // without its hiding class. Setting the remembered values again supplies them.
      this._setShowSnapContent(this._bShowSnapContent);
      this._setShowExpandContent(this._bShowExpandContent);
    },

    _getShowSnapContent(): boolean {
      return this._bShowSnapContent;
    },

    _setShowSnapContent(show: boolean): void {
      this._bShowSnapContent = show;
      // Before rendering, or without snapped content, there is no wrapper; the value is still kept
      // for later.
      showWrapper(this.getDomRef("snapped-wrapper"), show, "vekFDynamicPageSnapContentVisible");
    },

    _setShowExpandContent(show: boolean): void {
      this._bShowExpandContent = show;
      showWrapper(this.getDomRef("expand-wrapper"), show, "vekFDynamicPageExpandContentVisible");
    },

    ontap(event: ControlEvent) {
      const { srcControl } = event;
      // A tap on the bare title or the free space of its toolbar counts. A tap on a control
      // inside, such as an action, belongs to that control.
      if (srcControl === this || srcControl === this.getAggregation("_overflowToolbar")) this.fireEvent("_titlePress");
    },

    onvekselect(event: ControlEvent) {
      // Selecting by keyboard counts only when the title's own element is the target, so a button
      // within it keeps its own behaviour.
      if (event.target !== this.getDomRef()) return;
      event.preventDefault();
      this.fireEvent("_titlePress");
    },
  },
);

// Makes the toolbar's `content` the real store of `actions`, which is why asking for actions can
// create the toolbar.
forwardAggregation(DynamicPageTitle.prototype, "actions", (title) => title._getOverflowToolbar(), "content");

function showWrapper(wrapper: HTMLElement | null, show: boolean, areaClass: string): void {
  // Hides the wrapper itself, while its parent gets the class for the content that is visible.
  wrapper?.classList.toggle("vekUiHidden", !show);
  wrapper?.parentElement?.classList.toggle(areaClass, show);
}

/**
 * Each substituted action's former `getParent`. The weak keys let an action be collected even if
 * it was never removed from the title.
 */
const ownGetters = new WeakMap<Control, Control["getParent"]>();

function substituteParent(action: Control): void {
  // A second substitution would store `getActionParent` as the action's own getter, and it would
  // then call itself without end.
  if (ownGetters.has(action)) return;
  ownGetters.set(action, action.getParent);
  action.getParent = getActionParent as Control["getParent"];
}

/** The title instead of its toolbar; an action that another parent has taken over reports that one. */
function getActionParent(this: Control): ManagedObject | null | undefined {
  const parent = ownGetters.get(this)?.call(this);
  // Inside the toolbar, the toolbar's parent is the title. Otherwise the action's own answer is
  // passed on, including none.
  return parent?.sParentAggregationName === "_overflowToolbar" ? parent.getParent() : parent;
}

function restoreParent(action: Control): void {
  // An action that was never substituted keeps the getter it has.
  action.getParent = ownGetters.get(action) ?? action.getParent;
  ownGetters.delete(action);
}

declare global {
  interface VekTypes {
    "vek.qiv.DynamicPageTitle": DynamicPageTitle;
  }
}

export default DynamicPageTitle;
