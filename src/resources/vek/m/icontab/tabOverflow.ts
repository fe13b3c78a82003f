import Button from "../Button";
import getText from "../helpers/getText";
import IconTabBarSelectList from "../IconTabBarSelectList";
import IconTabFilter from "../IconTabFilter";
import type IconTabHeader from "../IconTabHeader";
import Popover from "../Popover";

const COPIED = ["visible", "enabled", "icon", "text", "count", "iconColor", "iconDensityAware", "textDirection"];

/** A header's button that lists all tabs. */
const tabOverflow = {
  _getOverflowButton(this: IconTabHeader): Button {
    if (!this.getAggregation("_overflowButton")) {
      const button: Button = new Button(`${this.getId()}-overflow`, {
        icon: "vek-icon://slim-arrow-down",
        type: "Transparent",
        press: () => {
          const popover = this._getPopover();
          if (popover.isOpen()) popover.close();
          else popover.setInitialFocus(this._getSelectList().getSelectedItem()?.getId()).openBy(button);
        },
      });
      button._bExcludeFromTabChain = true;
      this.setAggregation("_overflowButton", button.setTooltip(getText("ICONTABBAR_ALL_TABS")), true);
    }
    return this.getAggregation<Button>("_overflowButton");
  },

  _getPopover(this: IconTabHeader): Popover {
    if (!this.getAggregation("_popover")) {
      const list = new IconTabBarSelectList(`${this.getId()}-selectList`).attachSelectionChange((event) => {
        const filter = (event.getParameter("selectedItem") as IconTabFilter)._tabFilter;
        popover.close();
        if (filter !== this.oSelectedItem || !this._getBar()?.getExpanded()) this.setSelectedItem(filter);
        this.focus();
      });
      const popover = new Popover(`${this.getId()}-popover`, {
        showHeader: false,
        placement: "VerticalPreferredBottom",
        horizontalScrolling: false,
        content: list,
      });
      this.setAggregation("_popover", popover, true);
    }
    return this.getAggregation<Popover>("_popover");
  },

  _getSelectList(this: IconTabHeader): IconTabBarSelectList {
    return this._getPopover().getContent()[0] as IconTabBarSelectList;
  },

  _setSelectListItems(this: IconTabHeader): void {
    if (!this.getShowOverflowSelectList()) return;
    const list = this._getSelectList().destroyItems();
    for (const filter of this.getTabFilters()) {
      const entry = new IconTabFilter().setTooltip(filter.getTooltip_AsString());
      for (const name of COPIED) entry.setProperty(name, filter.getProperty(name));
      list.addItem(Object.assign(entry, { _tabFilter: filter, bVisible: filter.getVisible() }));
    }
    this._selectListEntry();
  },

  _selectListEntry(this: IconTabHeader): void {
    if (!this.getShowOverflowSelectList()) return;
    const list = this._getSelectList();
    list.setSelection((list.getItems() as IconTabFilter[]).find((entry) => entry._tabFilter === this.oSelectedItem));
  },
};

export default tabOverflow;
