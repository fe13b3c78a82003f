/*
 * Shows the sections of a page as a scrollable strip of buttons and, in parallel, as a select
 * whose items are keyed by the buttons' ids. The content is the source of both: the select is
 * filled from it before each drawing, and subsections are recognised by following their section's
 * button. A press or a choice in the select leads to the page, which is asked to scroll, or first
 * to a menu of subsections. The selected button is kept as an association, and its marks, the
 * keyboard position and the scroll position are brought up to date on the drawn nodes.
 */
import ActionSheet from "vek/m/ActionSheet";
import Button from "vek/m/Button";
import Toolbar from "vek/m/Toolbar";
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import type { VekEvent } from "vek/ui/base/Event";
import Configuration from "vek/ui/core/Configuration";
import type Control from "vek/ui/core/Control";
import ItemNavigation from "vek/ui/core/delegate/ItemNavigation";
import Item from "vek/ui/core/Item";
import setAttribute from "vek/ui/core/util/setAttribute";
import Device from "vek/ui/Device";
import getText from "./getText";
import HierarchicalSelect from "./HierarchicalSelect";
import library from "./library";

interface AnchorBar extends Declared<typeof barClass> {
  /** False where the select alone stands for the bar. */
  _bHasButtonsBar: boolean;
  _sHierarchicalSelectMode: string;
  _oSelect: HierarchicalSelect;
  _oNavigation: ItemNavigation;
  _iScrollLeft: number;
}

const MODES = { Icon: "icon", Text: "text" } as const;
const HIDDEN = { type: "vek.ui.core.Control", multiple: false, visibility: "hidden" } as const;
/** In pixels: what is left to see of the neighbours when an anchor is brought into view. */
const PEEK = 64;

/**
 * Strictly true: a button without this mark counts as a section's anchor and ends the run of
 * subsections before it.
 */
const isSecondLevel = (button: Control) => button.data("secondLevel") === true;

const barClass = defineClass("vek.uxap.AnchorBar").extends(
  Toolbar,
  {
    library: "vek.uxap",
    properties: {
      /** The anchor of a section with several subsections opens a menu of them. */
      showPopover: { type: "boolean", defaultValue: true },
      upperCase: { type: "boolean", defaultValue: false },
    },
    aggregations: { _select: HIDDEN, _menu: HIDDEN, _scrollArrowLeft: HIDDEN, _scrollArrowRight: HIDDEN },
    associations: { selectedButton: { type: "vek.m.Button", multiple: false } },
  },
  {
    init(): void {
      Toolbar.prototype.init.call(this);
      this._iScrollLeft = 0;
      this._oSelect = new HierarchicalSelect(`${this.getId()}-select`, { icon: "vek-icon://list" });
      // A choice in the select navigates directly, even to a section whose button would open a
      // menu.
      this._oSelect.attachChange(() => this._navigate(this._findButton(this._oSelect.getSelectedKey())));
      this.setAggregation("_select", this._oSelect);
      this._oNavigation = new ItemNavigation().setCycling(false);
      this.addDelegate(this._oNavigation);
      // Attached before any content is added, so every button gets its press handler however it
      // comes into the bar.
      this._attachModifyAggregation("content", null, this._onContentChange, this);
      this._chooseMode();
      Device.media.attachHandler(this._onRangeChange, this);
      this._watchSize(() => this._updateArrows());
    },

    _onContentChange(event: VekEvent): void {
      const button: Control = event.getParameter("object");
      // Detached in any case, so a button that is inserted again does not react twice, and a
      // removed one no longer reacts at all.
      button.detachEvent("press", this._onButtonPress, this);
      if (event.getParameter("type") === "insert") button.attachEvent("press", this._onButtonPress, this);
    },

    _resetControl(): void {
      this.destroyContent();
    },

    _getButtons(): Button[] {
      return this.getContent().filter((control): control is Button => control instanceof Button);
    },

    _findButton(id?: string | null): Button | undefined {
      return this._getButtons().find((button) => button.getId() === id);
    },

    /** The anchors of the subsections that follow a section's anchor. */
    _getSubButtons(button: Button): Button[] {
      const following = this._getButtons().slice(this._getButtons().indexOf(button) + 1);
      // For the buttons A, a1, a2, B, with A given, the first non-subsection after it is B at 2,
      // which leaves a1 and a2. For the last section there is none, and all that follow belong to
      // it.
      const end = following.findIndex((other) => !isSecondLevel(other));
      return end < 0 ? following : following.slice(0, end);
    },

    // The mark on the button is not enough: without subsection buttons in the bar the menu would
    // be empty, so the press navigates instead.
    _opensMenu(button: Button): boolean {
      return this.getShowPopover() && button.data("bHasSubMenu") === true && this._getSubButtons(button).length > 0;
    },

    _chooseMode(): void {
      this._bHasButtonsBar = !library.Utilities.isPhoneScenario();
      this._sHierarchicalSelectMode = this._bHasButtonsBar ? MODES.Icon : MODES.Text;
    },

    _onRangeChange(): void {
      // The two are equal just when the mode no longer fits: a strip on a phone, or no strip
      // elsewhere. Other changes of range need no new drawing.
      if (this._bHasButtonsBar === library.Utilities.isPhoneScenario()) this.invalidate();
    },

    onBeforeRendering(): void {
      this._chooseMode();
      // The items are built anew each time, since texts, order and number of the buttons may have
      // changed since the last drawing.
      const select = this._oSelect.destroyItems().setUpperCase(this.getUpperCase());
      select.setType(this._bHasButtonsBar ? "IconOnly" : "Default").setTooltip(getText("ANCHOR_BAR_OVERFLOW"));
      for (const button of this._getButtons()) {
        // A subsection that has lent its title to its section is not listed a second time.
        if (isSecondLevel(button) && button.data("bTitleVisible") === false) continue;
        const item = new Item({ key: button.getId() }).setText(button.getText() || button.getTooltip_AsString());
        select.addItem(item.data("secondLevel", isSecondLevel(button)));
      }
      // Set after the items are there, as the key refers to one of them.
      select.setSelectedKey(this.getSelectedButton() ?? "");
    },

    onAfterRendering(): void {
      const strip = this.getDomRef("scrollContainer");
      const onScroll = () => {
        // Remembered because a new drawing may begin with a strip at its start;
        // `_restoreScrollPosition` uses it.
        this._iScrollLeft = strip?.scrollLeft ?? 0;
        this._updateArrows();
      };
      if (strip) this.lifetime.renew("drawing").listen(strip, "scroll", onScroll);
      for (const button of this._getButtons()) {
        setAttribute(button.getDomRef(), "aria-haspopup", this._opensMenu(button) && "true");
      }
      // The order matters: `_showSelection` looks up the selected node among the navigation's
      // nodes, and measures its distance from the restored scroll position.
      this._updateNavigation();
      this._restoreScrollPosition();
      this._showSelection();
    },

    /** A button that is drawn anew has a new node. */
    onfocusin(): void {
      this._updateNavigation();
    },

    _updateNavigation(): void {
      // The arrow keys go from section to section; subsections are reached through the menu or the
      // select.
      const anchors = this._getButtons().filter((button) => !isSecondLevel(button));
      this._oNavigation
        .setRootDomRef(this.getDomRef("scroll"))
        .setItemDomRefs(anchors.map((button) => button.getDomRef()));
    },

    setSelectedButton<This>(this: This, button?: Button | string | null): This {
      const bar = (this as AnchorBar).setAssociation("selectedButton", button, true);
      const id = bar.getSelectedButton();
      // An open select is left alone, so that scrolling the page does not change the choice under
      // the user's hands. A subsection left out of the list has no item to select.
      if (id && bar._oSelect.getItemByKey(id) && !bar._oSelect.isOpen()) bar._oSelect.setSelectedKey(id);
      bar._showSelection();
      return this;
    },

    // Marks the selected button, clears the marks of all others and scrolls the strip as far as
    // needed. Without a selected button only the marks are cleared.
    _showSelection(): void {
      const selected = this._findButton(this.getSelectedButton());
      for (const button of this._getButtons()) {
        button.toggleStyleClass("vekUxAPAnchorBarButtonSelected", button === selected);
        setAttribute(button.getDomRef(), "aria-current", button === selected && "true");
      }
      const [strip, node] = [this.getDomRef("scrollContainer"), selected?.getDomRef()];
      // Before the first drawing, or while the button is not displayed, there is nothing to
      // measure.
      if (!strip || !node?.offsetParent) return;
      // While the focus is within the strip, the user may be moving through it by keyboard, and
      // the position must not jump to the selection.
      if (!strip.contains(document.activeElement)) {
        this._oNavigation.setFocusedIndex(this._oNavigation.getItemDomRefs().indexOf(node));
      }
      const [outer, inner] = [strip.getBoundingClientRect(), node.getBoundingClientRect()];
      // Negative scrolls left, positive right, 0 not at all. With a strip from 0 to 400, a button
      // from 380 to 450 gives 450 + 64 - 400 = 114, and one starting at 20 gives 20 - 64 = -44. If
      // both sides are too close, the left one wins.
      const distance = Math.min(inner.left - PEEK - outer.left, 0) || Math.max(inner.right + PEEK - outer.right, 0);
      if (distance) this._scrollStripBy(distance);
    },

    _onButtonPress(event: VekEvent): void {
      const button = event.getSource() as Button;
      if (this._opensMenu(button)) this._openMenu(button);
      else this._navigate(button);
    },

    _openMenu(anchor: Button): void {
      const menu = this.getAggregation<ActionSheet | null>("_menu") ?? new ActionSheet(`${this.getId()}-menu`);
      // One menu serves all anchors; its former entries are destroyed before those of this anchor
      // are added.
      this.setAggregation("_menu", menu.destroyButtons(), true);
      for (const button of this._getSubButtons(anchor)) {
        const sectionId = button.data("sectionId");
        // The bar may have been filled anew since the menu opened, such as when a section's title has got its count.
        const press = () =>
          this._getButtons()
            .find((other) => other.data("sectionId") === sectionId)
            ?.firePress();
        const entry = new Button({ enabled: button.getEnabled(), press });
        menu.addButton(entry.setText(button.getText()).setIcon(button.getIcon()));
      }
      menu.openBy(anchor);
    },

    _navigate(button?: Button): void {
      const page = library.Utilities.getClosestOPL(this);
      const id: string | null = button?.data("sectionId");
      // Without a page around the bar, or without a section behind the button, there is nowhere to
      // scroll, and the button is merely selected.
      if (!page || !id) {
        this.setSelectedButton(button);
        return;
      }
      // The page learns its target before it scrolls. Where it then names a target of its own,
      // that one becomes the current section; otherwise the given id does.
      page.setDirectScrollingToSection(id);
      page._setAsCurrentSection(page.getDirectScrollingToSection() ?? id);
      page.scrollToSection(id, null, 0, page.getUseIconTabBar());
    },

    _getScrollArrowLeft(): Button {
      return arrowOf(this, "Left", "ANCHOR_BAR_SCROLL_BACK", -1);
    },

    _getScrollArrowRight(): Button {
      return arrowOf(this, "Right", "ANCHOR_BAR_SCROLL_FORWARD", 1);
    },

    _scrollStripBy(left: number): void {
      const behavior = Configuration.current.getAnimation() ? "smooth" : "instant";
      this.getDomRef("scrollContainer")?.scrollBy({ left, behavior });
    },

    _restoreScrollPosition(): void {
      // Instant, since the user should not see the strip travel back after each drawing.
      this.getDomRef("scrollContainer")?.scrollTo({ left: this._iScrollLeft, behavior: "instant" });
      this._updateArrows();
    },

    _updateArrows(): void {
      const [root, strip] = [this.getDomRef(), this.getDomRef("scrollContainer")];
      if (!root || !strip) return;
      // From right to left, `scrollLeft` runs from 0 into the negative.
      const passed = Math.abs(strip.scrollLeft);
      root.classList.toggle("vekUxAPAnchorBarScrollLeft", passed > 1);
      // What remains hidden at the end: with 900 of content, 400 visible and 200 passed, 300
      // remain, and both classes are set. The margin of one pixel absorbs fractions, which would
      // otherwise leave an arrow at the very end.
      root.classList.toggle("vekUxAPAnchorBarScrollRight", strip.scrollWidth - strip.clientWidth - passed > 1);
    },

    exit(): void {
      // The media handler is registered outside the bar, so it has to be detached with the same
      // function and listener as in `init`.
      Device.media.detachHandler(this._onRangeChange, this);
      this._oNavigation.destroy();
    },
  },
);

/** Leads to the sections of an object page: a strip of buttons with a list of all beside it, on phones only the list. */
const AnchorBar = Object.assign(barClass, { _hierarchicalSelectModes: MODES });

/** The arrows are for the mouse: keys and fingers move the strip by themselves. */
function arrowOf(bar: AnchorBar, side: string, textKey: string, direction: number): Button {
  const name = `_scrollArrow${side}`;
  // Created on first request and then kept, so repeated drawings get the same button.
  if (!bar.getAggregation(name)) {
    const icon = `vek-icon://slim-arrow-${side.toLowerCase()}`;
    const arrow = new Button(`${bar.getId()}-arrowScroll${side}`, { icon, type: "Transparent" });
    arrow._bExcludeFromTabChain = true;
    arrow.setTooltip(getText(textKey)).addStyleClass(`vekUxAPAnchorBarArrow vekUxAPAnchorBarArrow${side}`);
    arrow.attachPress(() => {
      // Less than the visible width, so some anchors stay in view for orientation: 500 pixels give
      // a step of 300. From right to left the sign is turned round, as the strip then scrolls
      // towards negative positions.
      const step = (bar.getDomRef("scrollContainer")?.clientWidth ?? 0) * 0.6;
      bar._scrollStripBy(step * (Configuration.current.getRTL() ? -direction : direction));
    });
    bar.setAggregation(name, arrow, true);
  }
  return bar.getAggregation<Button>(name);
}

declare global {
  interface VekTypes {
    "vek.uxap.AnchorBar": AnchorBar;
  }
}

export default AnchorBar;
