/*
 * Pairs four icons with four badges and four content aggregations, by position in `TABS` and by
 * the icons' ids. A press either folds the open content or fires `select` and then changes the
 * selected tab. Folding works on the drawn elements without a new drawing, because each drawing
 * opens the content again. The arrow is placed by measuring the selected tab, so it is set anew
 * after drawings and theme changes.
 */
import Label from "vek/m/Label";
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import Control from "vek/ui/core/Control";
import type Element from "vek/ui/core/Element";
import Icon from "vek/ui/core/Icon";
import IconPool from "vek/ui/core/IconPool";
import Parameters from "vek/ui/core/theming/Parameters";
import duration from "./duration";
import getText from "./getText";
import "./library";

interface TabContainer extends Declared<typeof TabContainer> {
  /**
   * True until the first drawing, which alone plans a second placing of the arrow.
   */
  _bFirstRendering: boolean;
}

const CLASS = "vekUIMeTabContainer";
/**
 * The order is part of the interface: `selectedTab` is an index into it, and the icons and badges
 * are created and looked up in the same order.
 */
const TABS = ["Info", "Notes", "Attachments", "People"] as const;
const FOLD_DURATION = 400;
/** By then fonts and style sheets have given the tabs their size. */
const SETTLING_TIME = 300;
const COUNT = { type: "int", group: "Data" } as const;
const CONTENT = { type: "vek.ui.core.Control", multiple: false } as const;

/**
 * Makes the setter for one badge. Null or undefined gives an empty text, with which the renderer
 * leaves the badge out; 0 gives the text "0", but the style class for hidden badges is added. The
 * explicit invalidation is needed because a badge may have to appear or go.
 */
const badgeSetter = (name: (typeof TABS)[number]) =>
  function <This>(this: This, count?: number | null): This {
    const container = this as TabContainer;
    container.setProperty(`badge${name}`, count).invalidate();
    const badge = container._getBadges()[TABS.indexOf(name)];
    badge.setText(String(count ?? "")).toggleStyleClass(`${CLASS}HiddenBadges`, count === 0);
    return this;
  };

/**
 * Four fixed tabs above one content area, which folds away when the selected tab is pressed.
 * @deprecated Drawn only below compatibility version 1.16; use `vek.m.IconTabBar`.
 */
const TabContainer = defineClass("vek.me.TabContainer").extends(
  Control,
  {
    library: "vek.me",
    deprecated: true,
    properties: {
      /** Counts Info, Notes, Attachments and People from 0, also where a tab has no content and is not shown. */
      selectedTab: COUNT,
      badgeInfo: COUNT,
      badgeNotes: COUNT,
      badgeAttachments: COUNT,
      badgePeople: COUNT,
      expandable: { type: "boolean", group: "Misc", defaultValue: true },
      expanded: { type: "boolean", group: "Misc", defaultValue: true },
    },
    aggregations: {
      tabs: { type: "vek.ui.core.Icon", singularName: "tab", visibility: "hidden" },
      contentInfo: CONTENT,
      contentAttachments: CONTENT,
      contentNotes: CONTENT,
      contentPeople: CONTENT,
      badges: { type: "vek.ui.core.Control", singularName: "badge", visibility: "hidden" },
    },
    events: { select: { allowPreventDefault: true }, expand: {}, collapse: {} },
  },
  {
    init() {
      this._bFirstRendering = true;
      for (const name of TABS) {
        const badge = new Label(`${this.getId()}-badge${name}`, { textAlign: "Center" });
        // The part after the container's id must equal the name of a content aggregation, since
        // `_getContentForBtn` reads it back.
        const tab = new Icon(`${this.getId()}-content${name}`, {
          tooltip: getText(`TAB_${name.toUpperCase()}`),
          press: (event) => this.onButtonTap(event),
        });
        this.addAggregation("tabs", tab.addStyleClass(`${CLASS}Btn ${CLASS}Btn${name}`));
        this.addAggregation("badges", badge.addStyleClass(`${CLASS}Badge ${CLASS}Badge${name}`));
      }
      this._dressTabs();
    },

    _getTabs(): Icon[] {
      return this.getAggregation("tabs") as Icon[];
    },

    _getBadges(): Label[] {
      return this.getAggregation("badges") as Label[];
    },

    _getSelectedIcon(): Icon | undefined {
      return this._getTabs()[this.getSelectedTab()];
    },

    // Cuts the container's id and the hyphen off the icon's id: in a container "tc",
    // "tc-contentNotes" gives "contentNotes", the aggregation to read.
    _getContentForBtn(tab: Icon): Control | null {
      return this.getAggregation(tab.getId().slice(this.getId().length + 1)) as Control | null;
    },

    // Icons and colours come from theme parameters, so this runs again before each drawing and on
    // a theme change.
    _dressTabs(): void {
      for (const [index, tab] of this._getTabs().entries()) {
        const icon = Parameters.get(`vekMeTabIcon${TABS[index]}`);
        tab
          .setSrc(icon && IconPool.getIconURI(icon))
          .setBackgroundColor(Parameters.get(`vekMeTabColor${TABS[index]}`))
          .setActiveColor(Parameters.get("vekUiIconInverted"));
      }
    },

    setBadgeInfo: badgeSetter("Info"),
    setBadgeNotes: badgeSetter("Notes"),
    setBadgeAttachments: badgeSetter("Attachments"),
    setBadgePeople: badgeSetter("People"),

    onBeforeRendering() {
      this.$("container").stop(true);
      // The renderer draws the content open, so the property has to follow; the last argument
      // keeps this from asking for another drawing.
      this.setProperty("expanded", true, true);
      this._dressTabs();
    },

    // Adds to the state of the four icons and leaves other elements alone. The selected tab alone
    // can be reported as expanded, and a badge serves as description just when it has a text, as
    // it is not drawn otherwise.
    enhanceAccessibilityState(element: Element, state: Record<string, unknown>): void {
      const index = this._getTabs().indexOf(element as Icon);
      if (index < 0) return;
      const badge = this._getBadges()[index];
      state.expanded = index === this.getSelectedTab() && this.getExpanded();
      if (badge.getText()) state.describedby = badge.getId();
    },

    onAfterRendering() {
      this._placeElements();
      if (this._bFirstRendering) this.lifetime.start("arrow", SETTLING_TIME, () => this._placeElements());
      this._bFirstRendering = false;
    },

    onThemeChanged(): void {
      this._dressTabs();
      this._placeElements();
    },

    _placeElements(): void {
      const tab = this._getSelectedIcon()?.getDomRef()?.getBoundingClientRect();
      const [root, arrow] = [this.getDomRef(), this.$("arrow")];
      // Without a drawn, measurable tab the arrow keeps its place.
      if (!root || !tab || tab.width <= 8) return;
      // Centres the arrow below the tab, relative to the root. With the root at 20, the tab at 120
      // and 60 wide, and an arrow 20 wide, left is 120 - 20 + (60 - 20) / 2 = 120px.
      arrow.css(
        "left",
        `${tab.left - root.getBoundingClientRect().left + (tab.width - (arrow.outerWidth() ?? 0)) / 2}px`,
      );
    },

    // With `expandable` off, a press on the selected tab is handled like one on another tab, so
    // `select` fires again.
    onButtonTap(event: { getSource(): unknown }): void {
      const tab = event.getSource() as Icon;
      if (tab === this._getSelectedIcon() && this.getExpandable()) {
        this.toggleExpandCollapse();
        return;
      }
      // Drawn anew, since the content opens also where the app keeps the selection from changing.
      this.setExpanded(true);
      // The selection changes after the event, and not at all if a listener prevents the default.
      // A tab without content fires nothing.
      if (this._getContentForBtn(tab) && this.fireSelect()) this.setSelectedTab(this._getTabs().indexOf(tab));
    },

    toggleExpandCollapse(): void {
      // Ends a running fold at once, including its callback, so that the callback still sees the
      // old value of `expanded`.
      const holder = this.$("container").finish();
      const opens = !this.getExpanded();
      // Set without a new drawing, which would put `expanded` back to true and cut the animation
      // off.
      this.setProperty("expanded", opens, true);
      const tab = this._getSelectedIcon()?.$().attr("aria-expanded", String(opens));
      tab?.parent().toggleClass(`${CLASS}TabSelected`, opens);
      // The arrow goes before the content closes, but comes back only once it is fully open.
      if (!opens) this.$("arrow").hide();
      holder[opens ? "slideDown" : "slideUp"](duration(FOLD_DURATION), () => this.onTransitionEnded());
      if (opens) this.fireExpand();
      else this.fireCollapse();
    },

    // Takes the final state from the property and sets the display itself, so the outcome does not
    // depend on how the animation ended.
    onTransitionEnded(): void {
      const isOpen = this.getExpanded();
      if (isOpen) this.$("arrow").show();
      const holder = this.$("container").css("display", isOpen ? "block" : "none");
      holder.parent().toggleClass(`${CLASS}ContentClosed`, !isOpen);
    },

    exit() {
      // Drops the fold without running its callback, which would otherwise work on a destroyed
      // control.
      this.$("container").stop(true);
    },
  },
);

declare global {
  interface VekTypes {
    "vek.me.TabContainer": TabContainer;
  }
}

export default TabContainer;
