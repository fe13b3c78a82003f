/*
 * Shows a facet's values in a popover under its button and tidies up when it closes. The facet's
 * list is lent to the popover, with `_displayedList` naming it until it is returned. Two timers
 * order the steps: "open" delays the opening, and "remove" lets the press that follows a touch
 * arrive before the facet is cleared. The popover is destroyed after each closing, and a button
 * pressed meanwhile gets its turn then.
 */
import type Control from "vek/ui/core/Control";
import Icon from "vek/ui/core/Icon";
import Bar from "../Bar";
import Button from "../Button";
import CheckBox from "../CheckBox";
import type FacetFilter from "../FacetFilter";
import type FacetFilterList from "../FacetFilterList";
import getText from "../helpers/getText";
import lendContent from "../helpers/lendContent";
import Popover from "../Popover";
import SearchField from "../SearchField";

/**
 * While `_bTouchStarted` is set, closing the popover is not reported. `_bPressed` tells whether
 * the touch became a press, and so whether the facet is to be removed.
 */
export type RemoveIcon = Icon & { _bTouchStarted?: boolean; _bPressed?: boolean };

/** Time for a popover to close, and for the tap that follows a touch. */
const SETTLING = 100;

/** The members with which the facet filter shows a facet's values under its button. */
const facetPopover = {
  _onFacetPress(this: FacetFilter, list: FacetFilterList, button: Button): void {
    list._preserveOriginalActiveState();
    // The button may have lost its node during the wait, and then nothing opens.
    const open = () => button.getDomRef() && this._openPopover(this._getPopover(), button);
    this.lifetime.start("open", SETTLING, () => {
      if (!this._displayedList) open();
      else if (!this._getPopover().oPopup._isShown()) this._oOpenPopoverDeferred = open;
    });
  },

  _getPopover(this: FacetFilter): Popover {
    if (!this.getAggregation("popover")) {
      const made: Popover = new Popover({
        placement: "Bottom",
        horizontalScrolling: false,
        contentWidth: "30%",
        // Relies on `_displayedList`, which `_showList` sets before the popover is opened.
        beforeOpen: () => {
          const list = this._displayedList as FacetFilterList;
          list._setSearchValue("");
          made.destroyCustomHeader().setCustomHeader(this._createFilterItemsSearchFieldBar(list));
          if (!made.getSubHeader()) made.setSubHeader(this._createSelectAllCheckboxBar(list));
          this._getFacetRemoveIcon(list)._bTouchStarted = false;
        },
        afterClose: () => {
          this._oNavigation.forgetOnLeaving();
          // When a removal is pending, its timer does the closing work itself, after the facet has
          // gone. Doing it here would report the old state.
          if (!this.lifetime.isPending("remove")) this._handlePopoverAfterClose();
        },
      });
      this.setAggregation("popover", made.addStyleClass("vekMFFPop"), true);
    }
    const popover = this.getAggregation<Popover>("popover");
    // The property is read at each call, so a change also reaches a popover that exists already.
    if (this.getShowPopoverOKButton()) this._addOKButtonToPopover(popover);
    else popover.destroyFooter();
    return popover;
  },

  _addOKButtonToPopover(popover: Popover): void {
    if (popover.getFooter()) return;
    const ok = new Button({ text: getText("MSGBOX_OK"), type: "Emphasized", press: () => popover.close() });
    popover.setFooter(new Bar({ contentRight: [ok] }));
  },

  _createFilterItemsSearchFieldBar(list: FacetFilterList): Bar {
    const field = new SearchField({ width: "100%" }).setTooltip(getText("FACETFILTER_SEARCH"));
    const search = () => list._search(field.getValue());
    return new Bar({ contentMiddle: [field.attachLiveChange(search).attachSearch(search)] });
  },

  /** The bar is hidden where only one value can be chosen. */
  _createSelectAllCheckboxBar(list: FacetFilterList): Bar {
    list._oSelectAll = new CheckBox({
      text: getText("SELECT_ALL_VALUES"),
      select: () => {
        list._oSelection.toggleAll();
        // The box is set again from the list, as the selection after the toggle decides its state.
        list._updateSelectAllCheckBox();
      },
    });
    list._updateSelectAllCheckBox();
    return new Bar({ contentLeft: [list._oSelectAll], visible: list.getMultiSelect() }).addStyleClass("vekMFFCheckbar");
  },

  _openPopover(this: FacetFilter, popover: Popover, button: Button): void {
    const list = this._getListOf(button);
    // A button without a list opens nothing, nor does a popover that is already open.
    if (!list || popover.isOpen()) return;
    this._showList(list, popover);
    this._displayRemoveIcon(true, list);
    popover.addAriaLabelledBy(button).openBy(button);
  },

  /** The list stays among the facets; the container only shows it. */
  _showList(this: FacetFilter, list: FacetFilterList, container: Control): void {
    this._displayedList = list;
    list.fireListOpen();
    lendContent(container, [list]);
  },

  _restoreListFromDisplayContainer(this: FacetFilter, container: Control): FacetFilterList | null {
    const list = this._displayedList;
    lendContent(container, []);
    // Once this is null, a second call for the same closing finds no list and returns null.
    this._displayedList = null;
    this.invalidate();
    if (!list || list.bIsDestroyed) return null;
    // The check box belongs to the container's bar, so the list must not keep hold of it.
    list._oSelectAll = undefined;
    list._search("");
    return list;
  },

  _handlePopoverAfterClose(this: FacetFilter): void {
    const popover = this.getAggregation<Popover | null>("popover");
    const shown = this._displayedList;
    // A touch on the remove icon is still under way. Its end starts the "remove" timer, which
    // calls this method again.
    if (!popover || (shown && this._removeFacetIcons[shown.getId()]?._bTouchStarted)) return;
    const list = this._restoreListFromDisplayContainer(popover);
    if (list) this._displayRemoveIcon(false, list);
    list?._fireListCloseEvent();
    this._fireConfirmEvent();
    popover.destroy();
    const pending = this._oOpenPopoverDeferred;
    // The waiting opening is taken out before it is started, so that it runs once. The handlers of
    // the events above may have destroyed the filter, hence the check that follows.
    this._oOpenPopoverDeferred = undefined;
    if (pending && !this.bIsDestroyed) this.lifetime.start("open", 0, pending);
  },

  /** Touching it closes the popover, which must wait to report until the facet has been cleared. */
  _getFacetRemoveIcon(this: FacetFilter, list: FacetFilterList): RemoveIcon {
    const known = this._removeFacetIcons[list.getId()];
    if (known) return known;
    const icon: RemoveIcon = new Icon({ src: "vek-icon://sys-cancel", noTabStop: true, decorative: false });
    const finish = () => {
      icon._bTouchStarted = false;
      // The press can come after the end of the touch, so `_bPressed` is read only when the time
      // is up. A cancelled touch leaves it false: the popover's closing is completed and the facet
      // stays.
      this.lifetime.start("remove", SETTLING, () => {
        if (icon._bPressed) this._removeFacet(list);
        this._handlePopoverAfterClose();
      });
    };
    icon.attachPress(() => {
      icon._bPressed = true;
      finish();
    });
    // Each touch starts afresh, so that an earlier press cannot remove the facet.
    const ontouchstart = () => Object.assign(icon, { _bTouchStarted: true, _bPressed: false });
    icon.addDelegate({ ontouchstart, ontouchend: finish, ontouchcancel: finish }, true);
    icon.setTooltip(getText("FACETFILTER_REMOVE")).addStyleClass("vekMFFLRemoveIcon");
    // The icon has to be registered before `_displayRemoveIcon` is called below. That method asks
    // for the icon again and would otherwise create new ones without end.
    this._removeFacetIcons[list.getId()] = icon.setAssociation("list", list.getId(), true);
    this.addAggregation("removeFacetIcons", icon, true);
    this._displayRemoveIcon(false, list);
    return icon;
  },

  _displayRemoveIcon(this: FacetFilter, show: boolean, list: FacetFilterList): void {
    this._getFacetRemoveIcon(list).toggleStyleClass("vekMFFLHiddenRemoveIcon", !show);
  },
};

export default facetPopover;
