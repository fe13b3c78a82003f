/*
 * Builds the dialog in which the user picks a facet on one page and its values on a second. A
 * press on an entry lends the facet's list to the values page and navigates there; going back
 * returns the list, updates the entry's counter and refocuses the entry. `_selectedFacetItem`
 * holds the entry whose values are shown and blocks further presses until then. Closing the dialog
 * on either page gives back a list that is still lent, reports the end of the choice and destroys
 * the dialog.
 */
import type Control from "vek/ui/core/Control";
import Device from "vek/ui/Device";
import Filter from "vek/ui/model/Filter";
import JSONModel from "vek/ui/model/json/JSONModel";
import type ListBinding from "vek/ui/model/ListBinding";
import Bar from "../Bar";
import Button from "../Button";
import Dialog from "../Dialog";
import type FacetFilter from "../FacetFilter";
import type FacetFilterList from "../FacetFilterList";
import getText from "../helpers/getText";
import List from "../List";
import type ListItemBase from "../ListItemBase";
import NavContainer from "../NavContainer";
import Page from "../Page";
import SearchField from "../SearchField";
import StandardListItem from "../StandardListItem";

const countOf = (list: FacetFilterList) => Object.keys(list.getSelectedKeys()).length;

/** The members that make the facet filter's dialog: a page of facets, which leads to a page of values. */
const facetDialog = {
  openFilterDialog(this: FacetFilter): void {
    this.getAggregation<Dialog | null>("dialog")?.oPopup._finishClosing();
    if (this.bIsDestroyed || this.getAggregation("dialog")) return;
    // A popover that is waiting to open is called off, and one that still holds a list gives it
    // back, because `_displayedList` can name just one list at a time.
    this.lifetime.cancel("open");
    this._handlePopoverAfterClose();
    const pages = this._getFacetDialogNavContainer();
    const dialog: Dialog = new Dialog({
      title: getText("FACETFILTER_TITLE"),
      showHeader: false,
      stretch: Device.system.phone,
      contentHeight: "30rem",
      content: [pages],
      endButton: new Button({ text: getText("MSGBOX_OK"), type: "Emphasized", press: () => dialog.close() }),
      // The user may close the dialog from the values page without going back, so the list has to
      // be returned here too. If it is back already, `_displayedList` is null and no close event
      // is fired for it; the confirm event is fired in both cases.
      afterClose: () => {
        this._restoreListFromDisplayContainer(pages.getPages().at(-1) as Page)?._fireListCloseEvent();
        this._selectedFacetItem = undefined;
        this._fireConfirmEvent();
        dialog.destroy();
      },
    });
    this.setAggregation("dialog", dialog.addStyleClass("vekMFFDialog"), true);
    dialog.open();
  },

  _getFacetDialogNavContainer(this: FacetFilter): NavContainer {
    const facetPage = this._createFacetPage();
    const pages = new NavContainer({ autoFocus: false, pages: [facetPage] }).setInitialPage(facetPage);
    return pages.attachAfterNavigate((event) => {
      const [from, to] = [event.getParameter("from"), event.getParameter("to")] as Page[];
      // The handler serves both directions. On the way to the values, only the focus is set.
      if (from === facetPage) {
        const list = to.getContent()[1] as FacetFilterList | undefined;
        (list?._getNonGroupItems()[0] ?? list)?.focus();
        return;
      }
      // The list is taken back before the page's content is destroyed, so that the destruction is
      // left with the bars that were made for this visit.
      const list = this._restoreListFromDisplayContainer(from);
      from.destroySubHeader().destroyContent();
      list?._fireListCloseEvent();
      // The counts in the model were taken when the dialog was built, so the entry is given its
      // new number directly.
      if (list) this._selectedFacetItem?.setCounter(countOf(list));
      facetPage.rerender();
      this._selectedFacetItem?.focus();
      // Cleared last, since the counter and the focus above still need the entry. From here on
      // another facet can be pressed.
      this._selectedFacetItem = undefined;
    });
  },

  _createFacetPage(this: FacetFilter): Page {
    const facets = this._createFacetList();
    const field = new SearchField({ width: "100%" }).setTooltip(getText("FACETFILTER_SEARCH"));
    field.attachLiveChange((event) => {
      // The search narrows the facets by title and leaves the model's entries as they are.
      facets.getBinding<ListBinding>("items")?.filter([new Filter("text", "Contains", event.getParameter("newValue"))]);
    });
    const subHeader = new Bar({ contentMiddle: [field] });
    return new Page({ title: getText("FACETFILTER_TITLE"), subHeader, content: [facets] });
  },

  _createFacetList(this: FacetFilter): List {
    const lists = this.getLists();
    // Each entry carries its index in `lists`, because a search shifts the rows. If only the third
    // facet matches, it is shown first, yet its index 2 still leads to the right list.
    const entries = lists.map((list, index) => ({ text: list.getTitle(), count: countOf(list), index }));
    const template = new StandardListItem({ title: "{text}", counter: "{count}", type: "Navigation" });
    const model = new JSONModel({ items: entries });
    // The limit follows the number of facets, so that a long row of them is not cut short.
    model.setSizeLimit(entries.length);
    const facets = new List({ items: { path: "/items", template, templateShareable: false } }).setModel(model);
    return facets.attachItemPress((event) => {
      const entry = event.getParameter("listItem");
      const list = lists[entry.getBindingContext()?.getProperty("index")];
      // A second press while values are shown or on their way is ignored, as is a facet that has
      // been destroyed since the dialog was built.
      if (!this._selectedFacetItem && !list.bIsDestroyed) this._showValuesPage(facets.getParent() as Page, entry, list);
    });
  },

  _showValuesPage(this: FacetFilter, facetPage: Control, entry: ListItemBase, list: FacetFilterList): void {
    const pages = facetPage.getParent() as NavContainer;
    // The values page is made at the first visit and used again for later ones; its bars are made
    // anew each time.
    if (pages.getPages().length < 2)
      pages.addPage(new Page({ showNavButton: true, navButtonPress: () => pages.back() }));
    const page = pages.getPages()[1] as Page;
    this._selectedFacetItem = entry;
    list._preserveOriginalActiveState();
    this._showList(list, page);
    page.setTitle(list.getTitle()).setSubHeader(this._createFilterItemsSearchFieldBar(list));
    page.addContent(this._createSelectAllCheckboxBar(list));
    // A page that was rendered on an earlier visit must show its new list and title before it
    // slides in.
    if (page.getDomRef()) page.rerender();
    pages.to(page);
  },
};

export default facetDialog;
