/*
 * Keeps the title, visibility and folding that sections and subsections have in common. Two
 * sources decide what is seen: the public properties, and internal values set through the
 * _setInternal methods. Changes of properties or children that affect the page's structure are
 * passed on to the page. Folding works apart from this: _applyImportanceRules compares the
 * importance with a level, and _updateShowHideState records the result and applies it to the DOM.
 * Subclasses supply _sContainerSelector, which names the element to fold.
 */
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import type { VekEvent } from "vek/ui/base/Event";
import type ManagedObject from "vek/ui/base/ManagedObject";
import Control from "vek/ui/core/Control";
import library from "./library";
import type ObjectPageLayout from "./ObjectPageLayout";

export type Importance = VekTypes["vek.uxap.Importance"];

interface ObjectPageSectionBase extends Declared<typeof ObjectPageSectionBase> {
  // What the page's rules have decided.
  _bInternalVisible: boolean;
  _bInternalTitleVisible: boolean;
  _sInternalTitle: string;

  /** The content is folded away because of its importance. */
  _isHidden: boolean;
  _sCurrentLowestImportanceLevelToShow: Importance;
  /** What the importance rules came to last time. */
  _bBelowLevel: boolean;
  _sContainerSelector: string;
  _bFocusable: boolean;
  connectToModels(): void;
}

/**
 * Positions in this list are compared as ranks, so the enum's keys must run from the least to the
 * most important.
 */
const RANKS: string[] = Object.keys(library.Importance);

/** What sections and subsections share: a title, an importance, and the decisions of their page. */
const ObjectPageSectionBase = defineClass("vek.uxap.ObjectPageSectionBase").extends(
  Control,
  {
    abstract: true,
    library: "vek.uxap",
    properties: {
      title: { type: "string", group: "Appearance" },
      /** Phones fold away what is below High, tablets what is Low. */
      importance: { type: "vek.uxap.Importance", group: "Behavior", defaultValue: "High" },
    },
    aggregations: {
      /** The anchor bar shows a clone of it. */
      customAnchorBarButton: { type: "vek.m.Button", multiple: false },
    },
  },
  {
    // The starting values agree with each other: at level Low nothing is below the level, so
    // _bBelowLevel and _isHidden are both false.
    init(): void {
      this._bInternalVisible = this._bInternalTitleVisible = true;
      this._isHidden = this._bBelowLevel = this._bFocusable = false;
      this._sInternalTitle = "";
      this._sCurrentLowestImportanceLevelToShow = "Low";
      this.attachEvent("_change", this._onPropertyChange, this);
      this._attachModifyAggregation(null, null, this._onChildrenChange, this);
    },

    _onPropertyChange(event: VekEvent): void {
      const name = event.getParameter("name");
      if (name === "title" || name === "visible") this._notifyObjectPageLayout();
      // The section applies the importance of its subsections too.
      if (name === "importance") this.getParent()?.invalidate();
    },

    _onChildrenChange(event: VekEvent): void {
      const structural = ["subSections", "blocks", "moreBlocks", "customAnchorBarButton"];
      if (structural.includes(event.getParameter("name"))) this._notifyObjectPageLayout();
    },

    /** The anchor's button is not drawn here. */
    invalidate(origin?: ManagedObject): void {
      if (origin?.sParentAggregationName === "customAnchorBarButton") this._notifyObjectPageLayout();
      else Control.prototype.invalidate.call(this, origin);
    },

    // Stays silent while the control is being destroyed, and also when it has no page.
    _notifyObjectPageLayout(): void {
      if (!this._bIsBeingDestroyed) this._getObjectPageLayout()?._onStructureChange();
    },

    _getObjectPageLayout(): ObjectPageLayout | null {
      return library.Utilities.getClosestOPL(this);
    },

    _isShown(): boolean {
      return this.getVisible() && this._getInternalVisible();
    },

    _getInternalVisible(): boolean {
      return this._bInternalVisible;
    },

    // Compares before it stores, so an unchanged value causes no new drawing. Without invalidate
    // the caller has to see to the drawing.
    _setInternalVisible(visible: boolean, invalidate?: boolean): void {
      if (invalidate && visible !== this._bInternalVisible) this.invalidate();
      this._bInternalVisible = visible;
    },

    _getInternalTitleVisible(): boolean {
      return this._bInternalTitleVisible;
    },

    _setInternalTitleVisible(visible: boolean, invalidate?: boolean): void {
      if (invalidate && visible !== this._bInternalTitleVisible) this.invalidate();
      this._bInternalTitleVisible = visible;
    },

    _getInternalTitle(): string {
      return this._sInternalTitle;
    },

    _setInternalTitle(title: string, invalidate?: boolean): void {
      if (invalidate && title !== this._sInternalTitle) this.invalidate();
      this._sInternalTitle = title;
    },

    _getShownTitle(): string {
      return this._getInternalTitle() || this.getTitle();
    },

    _hasVisibleTitle(): boolean {
      return this._getInternalTitleVisible() && this._getShownTitle().trim() !== "";
    },

    /** What the user has shown or hidden stays so until the rules come to another result. */
    _applyImportanceRules(level: Importance): void {
      this._sCurrentLowestImportanceLevelToShow = level;
      // Something of Low importance is folded when a desktop range gives way to Phone. If the user
      // unfolds it and the range becomes Tablet, it is still below the level, so this returns and
      // it stays open. Back on Desktop the result turns, and it is set to unfolded.
      if (this._shouldBeHidden() === this._bBelowLevel) return;
      this._bBelowLevel = !this._bBelowLevel;
      this._updateShowHideState(this._bBelowLevel);
    },

    // At level Medium, Low is hidden while Medium and High stay, since an equal rank is enough.
    _shouldBeHidden(): boolean {
      return RANKS.indexOf(this.getImportance()) < RANKS.indexOf(this._sCurrentLowestImportanceLevelToShow);
    },

    _getIsHidden(): boolean {
      return this._isHidden;
    },

    // Changes the style in place, so no new drawing is needed. Before the first drawing just the
    // field is set, and the renderer reads it. The selector is limited to direct children, so a
    // container deeper inside is not matched.
    _updateShowHideState<This>(this: This, hide: boolean): This {
      const base = this as ObjectPageSectionBase;
      base._isHidden = hide;
      const container = base.getDomRef()?.querySelector<HTMLElement>(`:scope > ${base._sContainerSelector}`);
      if (container) container.style.display = hide ? "none" : "";
      return this;
    },

    _showHideContent(): void {
      this._updateShowHideState(!this._getIsHidden());
    },

    _reveal(_child: ManagedObject): void {
      if (this._getIsHidden()) this._expandSection();
    },

    // Content in a folded parent would still be unseen, so the parent is expanded too. The climb
    // ends at the first parent that is neither a section nor a subsection.
    _expandSection<This>(this: This): This {
      const base = this as ObjectPageSectionBase;
      const parent = base.getParent();
      base._updateShowHideState(false);
      if (parent instanceof ObjectPageSectionBase) parent._expandSection();
      return this;
    },

    // The field serves the next drawing, the attribute the present one.
    _setToFocusable<This>(this: This, focusable: boolean): This {
      const base = this as ObjectPageSectionBase;
      base._bFocusable = focusable;
      base.getDomRef()?.setAttribute("tabindex", focusable ? "0" : "-1");
      return this;
    },
  },
);

declare global {
  interface VekTypes {
    "vek.uxap.ObjectPageSectionBase": ObjectPageSectionBase;
  }
}

export default ObjectPageSectionBase;
