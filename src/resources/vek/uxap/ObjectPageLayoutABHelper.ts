/*
 * Creates a page's anchor bar on demand and fills it with buttons for the shown sections and
 * subsections. Each button carries the id of its section as data, and the outline's entry for that
 * section gets the button's id, so the two can be found from each other. Buttons made here also
 * move the focus into the section after keyboard use, once the scrolling has had its time.
 */
import Button from "vek/m/Button";
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import BaseObject from "vek/ui/base/Object";
import ElementRegistry from "vek/ui/core/ElementRegistry";
import IconPool from "vek/ui/core/IconPool";
import rememberFocus from "vek/ui/core/util/rememberFocus";
import type { ControlEvent } from "vek.util.events";
import AnchorBar from "./AnchorBar";
import getText from "./getText";
import type ObjectPageLayout from "./ObjectPageLayout";
import type ObjectPageSection from "./ObjectPageSection";
import type ObjectPageSectionBase from "./ObjectPageSectionBase";

interface AB extends Declared<typeof AB> {
  _oObjectPageLayout: ObjectPageLayout;
  _iScrollDuration: number;
}

/** Fills a page's anchor bar from its sections. */
const AB = defineClass("vek.uxap._helpers.AB").extends(
  BaseObject,
  {},
  {
    constructor: function (this: AB, page: ObjectPageLayout) {
      BaseObject.call(this);
      this._oObjectPageLayout = page;
      this._iScrollDuration = page._iScrollToSectionDuration;
    },

    getObjectPageLayout(): ObjectPageLayout {
      return this._oObjectPageLayout;
    },

    // The bar is created once and then owned by the page's hidden aggregation, so later calls
    // return the same one.
    _getAnchorBar(): AnchorBar {
      const page = this.getObjectPageLayout();
      if (!page.getAggregation("_anchorBar")) {
        const bar = new AnchorBar(`${page.getId()}-anchBar`, { showPopover: page.getShowAnchorBarPopover() });
        page.setAggregation("_anchorBar", bar, true);
      }
      return page.getAggregation<AnchorBar>("_anchorBar");
    },

    // Starts from an emptied bar and adds a section's button directly before those of its
    // subsections: one section with two titled, shown subsections gives three buttons in a row.
    // With showAnchorBar off, the bar is left as it is.
    _buildAnchorBar(): void {
      const page = this.getObjectPageLayout();
      if (!page.getShowAnchorBar()) return;
      const bar = this._getAnchorBar().setShowPopover(page.getShowAnchorBarPopover());
      bar._resetControl();
      for (const section of page.getSections().filter((other) => other._isShown())) {
        for (const base of [section, ...section.getSubSections()]) {
          const button = this._buildAnchorBarButton(base, base === section);
          if (button) bar.addContent(button);
        }
      }
    },

    /** A subsection without a title has no anchor: its section's stands for it. */
    _buildAnchorBarButton(base: ObjectPageSectionBase, isFirstLevel: boolean): Button | null {
      const page = this.getObjectPageLayout();
      const custom = base.getCustomAnchorBarButton();
      // Trimming is only a test: a title of blanks counts as none, while a real title keeps its
      // own spacing.
      const title = base._getShownTitle().trim() && base._getShownTitle();
      if (!base._isShown() || !(isFirstLevel || custom || title)) return null;
      // The copy takes the values: in the bar, its bindings would lack the section's context.
      const button =
        custom?.clone(undefined, undefined, { cloneChildren: true }) ??
        this._createButton(base).setText(title || nameOfUntitled(page, base));
      // The outline must already have an entry for this section, so its rules have to run before
      // the bar is built.
      page._oOutline.info[base.getId()].buttonId = button.getId();
      button.data("sectionId", base.getId()).data("bTitleVisible", base._getInternalTitleVisible());
      if (!isFirstLevel) return button.data("secondLevel", true);

      // One shown subsection needs no menu, two do. The mark is set even if the popover is off,
      // when only the arrow is left out.
      if ((base as ObjectPageSection).getSubSections().filter((subSection) => subSection._isShown()).length > 1) {
        button.data("bHasSubMenu", true);
        if (page.getShowAnchorBarPopover()) button.setIcon(IconPool.getIconURI("slim-arrow-down")).setIconFirst(false);
      }
      return button;
    },

    _createButton(base: ObjectPageSectionBase): Button {
      const onKey = (event: ControlEvent) => this._focusOnSectionWhenUsingKeyboard(event);
      const button = new Button(`${this._getAnchorBar().getId()}-${base.getId()}-anchor`);
      return button.addEventDelegate({ onvekenter: onKey, onvekspace: onKey });
    },

    _focusOnSectionWhenUsingKeyboard({ srcControl: button }: ControlEvent): void {
      const page = this.getObjectPageLayout();
      const section = ElementRegistry.byId(button.data("sectionId"));
      // The focus stays on the button if the section is gone, if the button has a submenu, or if
      // the anchors act as tabs.
      if (!section || button.data("bHasSubMenu") || page.getUseIconTabBar()) return;
      const hasStayed = rememberFocus();
      // Waits as long as the scroll lasts, and gives up if the user has moved the focus meanwhile.
      // preventScroll keeps the focus call from shifting the page again.
      page.lifetime.start("focus", this._iScrollDuration, () => {
        if (hasStayed()) section.getDomRef()?.focus({ preventScroll: true });
      });
    },
  },
);

function nameOfUntitled(page: ObjectPageLayout, section: ObjectPageSectionBase): string {
  // Counts shown sections only, from 1: if the second of three is hidden, the third is named with
  // number 2. Subsections do not get here, as without a title they have either a custom button or
  // none.
  const shown: ObjectPageSectionBase[] = page.getSections().filter((other) => other._isShown());
  return getText("ANCHOR_BAR_UNTITLED", [shown.indexOf(section) + 1]);
}

declare global {
  interface VekTypes {
    "vek.uxap._helpers.AB": AB;
  }
}

export default AB;
