/*
 * Groups subsections and folds away content that is not important enough for the width of the
 * screen. A change of the media range and the start of a rendering both lead to _updateImportance,
 * which applies the level to the subsections, then to the section, and then refreshes the two
 * buttons. A press on a button goes another way: it folds or unfolds at once and leaves the level
 * as it is. The base class holds the importance rules and the folded state, while this class adds
 * the buttons, their labels and the choice of the subsection with the tab stop.
 */
import Button from "vek/m/Button";
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import InvisibleText from "vek/ui/core/InvisibleText";
import StashedControlSupport from "vek/ui/core/StashedControlSupport";
import Device from "vek/ui/Device";
import getText from "./getText";
import ObjectPageSectionBase, { type Importance } from "./ObjectPageSectionBase";
import ObjectPageSubSection from "./ObjectPageSubSection";

interface ObjectPageSection extends Declared<typeof sectionClass> {}

type Range = { name?: string } | null;

/**
 * Attaching, detaching and asking for the current range must use the same set, as the names Phone
 * and Tablet are compared with its ranges.
 */
const MEDIA_RANGE = Device.media.RANGESETS.VEK_STANDARD;
const HIDDEN_BUTTON = { type: "vek.m.Button", multiple: false, visibility: "hidden" } as const;

const sectionClass = defineClass("vek.uxap.ObjectPageSection").extends(
  ObjectPageSectionBase,
  {
    library: "vek.uxap",
    designTime: true,
    properties: {
      showTitle: { type: "boolean", group: "Appearance", defaultValue: true },
      titleUppercase: { type: "boolean", group: "Appearance", defaultValue: true },
    },
    defaultAggregation: "subSections",
    aggregations: {
      subSections: { type: "vek.uxap.ObjectPageSubSection", singularName: "subSection" },
      ariaLabelledBy: { type: "vek.ui.core.InvisibleText", multiple: false, visibility: "hidden" },
      _showHideAllButton: HIDDEN_BUTTON,
      _showHideButton: HIDDEN_BUTTON,
    },
    associations: {
      /** Has the tab stop. */
      selectedSubSection: { type: "vek.uxap.ObjectPageSubSection", multiple: false },
    },
  },
  {
    init(): void {
      ObjectPageSectionBase.prototype.init.call(this);
      this._sContainerSelector = ".vekUxAPObjectPageSectionContainer";
      Device.media.attachHandler(this._updateImportance, this, MEDIA_RANGE);
    },

    // The renderer reads the id of the label, so the label has to exist before drawing. Its text
    // is set anew each time because an internal title may have replaced the section's own.
    onBeforeRendering(): void {
      if (!this.getAggregation("ariaLabelledBy")) {
        this.setAggregation("ariaLabelledBy", new InvisibleText().toStatic(), true);
      }
      this.getAggregation<InvisibleText>("ariaLabelledBy").setText(this._getShownTitle());
      this._updateImportance();
    },

    connectToModels(): void {
      for (const subSection of this.getSubSections()) subSection.connectToModels();
    },

    _allowPropagationToLoadedViews(allow: boolean): void {
      for (const subSection of this.getSubSections()) subSection._allowPropagationToLoadedViews(allow);
    },

    // The subsections come first: applying the rules to the section may update the visibility of
    // the button for all, which asks them whether they fall below the new level.
    _updateImportance(range?: Range): void {
      const level = this._getImportanceLevelToHide(range);
      for (const subSection of this.getSubSections()) subSection._applyImportanceRules(level);
      this._applyImportanceRules(level);
      // _applyImportanceRules stops early when its result is unchanged, so the buttons are
      // refreshed here in either case.
      this._updateShowHideButton(this._getIsHidden());
      this._updateShowHideAllButton(this._thereAreHiddenSubSections() || !this._getShouldDisplayShowHideAllButton());
      if (this.getDomRef()) this._getObjectPageLayout()?._requestAdjustLayout();
    },

    _getImportanceLevelToHide(range?: Range): Importance {
      const name = (range ?? Device.media.getCurrentRange(MEDIA_RANGE))?.name;
      const onlyHigh = this._getObjectPageLayout()?.getShowOnlyHighImportance();
      return this._determineTheLowestLevelOfImportanceToShow(name, onlyHigh);
    },

    // With onlyHigh a desktop is treated like a phone. A missing or unknown range name gives Low,
    // the same as a wide screen.
    _determineTheLowestLevelOfImportanceToShow(rangeName?: string, onlyHigh?: boolean): Importance {
      if (onlyHigh || rangeName === "Phone") return "High";
      return rangeName === "Tablet" ? "Medium" : "Low";
    },

    // Also reached from a subsection that expands through the base class. By then that subsection
    // no longer counts as hidden, so the label comes out right.
    _expandSection<This>(this: This): This {
      const section = this as ObjectPageSection;
      ObjectPageSectionBase.prototype._expandSection.call(section);
      section._updateShowHideAllButton(section._thereAreHiddenSubSections());
      return this;
    },

    _updateShowHideState<This>(this: This, hide: boolean): This {
      const section = this as ObjectPageSection;
      section._updateShowHideButton(hide);
      section._getShowHideAllButton().setVisible(section._getShouldDisplayShowHideAllButton());
      ObjectPageSectionBase.prototype._updateShowHideState.call(section, hide);
      return this;
    },

    // Shows everything if at least one shown subsection is folded, and folds otherwise. With
    // subsections of High and Low importance on a phone, one press unfolds Low and the next folds
    // Low alone, since High is not below the level.
    _showHideContentAllContent(): void {
      const shows = this._thereAreHiddenSubSections();
      // Unfolded subsections would stay out of sight inside a folded section.
      if (shows && this._getIsHidden()) this._updateShowHideState(false);
      this._updateShowHideSubSections(!shows);
      this._updateShowHideAllButton(!shows);
    },

    _updateShowHideSubSections(hide: boolean): void {
      for (const subSection of this.getSubSections()) {
        subSection._updateShowHideState(hide && subSection._shouldBeHidden());
      }
    },

    // Asks about the present state, which the user may have changed.
    // _getShouldDisplayShowHideAllButton asks about the rules instead, so the button stays
    // available after everything has been unfolded.
    _thereAreHiddenSubSections(): boolean {
      return this.getSubSections().some((subSection) => subSection._isShown() && subSection._getIsHidden());
    },

    _getShouldDisplayShowHideAllButton(): boolean {
      return this.getSubSections().some((subSection) => subSection._isShown() && subSection._shouldBeHidden());
    },

    _updateShowHideAllButton(hide: boolean): void {
      const button = this._getShowHideAllButton().setVisible(this._getShouldDisplayShowHideAllButton());
      button.setText(this._getShowHideAllButtonText(hide));
    },

    _updateShowHideButton(hide: boolean): void {
      this._getShowHideButton().setVisible(this._shouldBeHidden()).setText(this._getShowHideButtonText(hide));
    },

    _getShowHideAllButton(): Button {
      return buttonOf(this, "_showHideAllButton", () => this._showHideContentAllContent());
    },

    _getShowHideButton(): Button {
      return buttonOf(this, "_showHideButton", () => this._showHideContent());
    },

    _getShowHideAllButtonText: (hide: boolean): string => getText(hide ? "SHOW_ALL" : "HIDE_ALL"),

    _getShowHideButtonText: (hide: boolean): string => getText(hide ? "SHOW" : "HIDE"),

    // Falls back to the first subsection if the association names none of them. A lone subsection
    // gets no tab stop, and without subsections nothing happens.
    _setSubSectionsFocusValues(): ObjectPageSection {
      const all = this.getSubSections();
      const stop = all.find((subSection) => subSection.getId() === this.getSelectedSubSection()) ?? all[0];
      for (const subSection of all) subSection._setToFocusable(all.length > 1 && subSection === stop);
      return this;
    },

    _disableSubSectionsFocus(): ObjectPageSection {
      for (const subSection of this.getSubSections()) subSection._setToFocusable(false);
      return this;
    },

    exit(): void {
      Device.media.detachHandler(this._updateImportance, this, MEDIA_RANGE);
    },
  },
);

/** A part of an object page with an entry in the anchor bar. */
const ObjectPageSection = Object.assign(sectionClass, {
  MEDIA_RANGE,

  _getClosestSection: (base: ObjectPageSectionBase): ObjectPageSection =>
    (base instanceof ObjectPageSubSection ? base.getParent() : base) as ObjectPageSection,
});

StashedControlSupport.mixInto(ObjectPageSection);

/**
 * Creates the button at first use and keeps it in its hidden aggregation, so later calls return
 * the same one. It starts invisible until the importance rules call for it.
 */
function buttonOf(section: ObjectPageSection, aggregation: string, press: () => void): Button {
  if (!section.getAggregation(aggregation)) {
    const button = new Button({ type: "Transparent", visible: false, press });
    section.setAggregation(aggregation, button.addStyleClass("vekUxAPSectionShowHideButton"), true);
  }
  return section.getAggregation<Button>(aggregation);
}

declare global {
  interface VekTypes {
    "vek.uxap.ObjectPageSection": ObjectPageSection;
  }
}

export default ObjectPageSection;
