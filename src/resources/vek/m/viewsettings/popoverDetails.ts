/*
 * Builds the popover's page of filter values and manages choices that are still open. Entering a
 * field fills the page and then records its present choices in _oPreviousSelectedFilters. OK drops
 * that record and reports the filters, whereas leaving the page with the record still there puts
 * the old choices back. The list, search field and checkbox come from one FieldValues object that
 * is reused for successive fields.
 */
import Device from "vek/ui/Device";
import Bar from "../Bar";
import Button from "../Button";
import type CheckBox from "../CheckBox";
import lendContent from "../helpers/lendContent";
import Label from "../Label";
import Page from "../Page";
import type SearchField from "../SearchField";
import type StandardListItem from "../StandardListItem";
import ToggleButton from "../ToggleButton";
import Toolbar from "../Toolbar";
import ViewSettingsCustomItem from "../ViewSettingsCustomItem";
import type ViewSettingsPopover from "../ViewSettingsPopover";
import choices from "./choices";
import FormerChoices from "./FormerChoices";

/** The members for the view settings popover's page of filter values. Only its OK button keeps what is ticked. */
const popoverDetails = {
  _getDetailsPageId(this: ViewSettingsPopover): string {
    return `${this.getId()}-detailspage`;
  },

  // Made on first use, together with the title and the back button, whose fields are unset until
  // then.
  _getDetailsPage(this: ViewSettingsPopover): Page {
    if (this._detailsPage) return this._detailsPage;
    this._oDetailsTitle = new Label().setText(this._getText("VIEWSETTINGS_TITLE")).addStyleClass("vekMVSDTitle");
    this._oBackButton = new Button(`${this.getId()}-backbutton`, {
      icon: "vek-icon://nav-back",
      tooltip: this._getText("BUTTON_BACK"),
      press: () => this._handleBack(),
    });
    const bar = new Bar({ contentLeft: [this._oBackButton], contentMiddle: [this._oDetailsTitle] });
    this._detailsPage = new Page(this._getDetailsPageId(), {
      customHeader: bar.addStyleClass("vekMVSPCompactHeaderBar"),
    });
    return this._detailsPage;
  },

  _goToDetailsPage(this: ViewSettingsPopover, entry: StandardListItem, atOnce?: boolean): void {
    const field = this._findViewSettingsItemFromListItem(entry);
    const list = this._getFilterDetailList();
    const page = this._getDetailsPage();
    const custom = field instanceof ViewSettingsCustomItem ? field.getCustomControl() : null;
    // The search field is shared by the fields, so a text typed for the last one would otherwise
    // still stand there.
    this._getSearchField().setValue("");
    if (choices.allowsSeveral(field)) {
      const search = this._getSearchField().setWidth("100%");
      // One toolbar is made and reused; position 0 puts it above the values.
      this._oSearchBar ??= new Toolbar({ content: [search, this._getShowSelectedOnlyButton()] });
      page.insertContent(this._oSearchBar, 0);
    }
    // A custom control takes the place of the list, which is hidden rather than destroyed because
    // other fields need it.
    list.setVisible(!custom);
    lendContent(page, custom ? [custom] : []);
    // Must run before the record below is taken, which reads the selected entries of this field
    // from the list.
    this._updateFilterDetailListFor(entry);
    this._navigateToPage("Details", atOnce);
    this._addFooterButtons();
    if (Device.system.phone) this._hideToolbarButtons();
    // Lets _onItemsChange notice that the field on show has been destroyed, and lets changed
    // values be shown again.
    this._lastViewedFilterParent = entry;
    this._oPreviousSelectedFilters = {
      selectedItemIds: list.getSelectedItems().map((selected) => selected.getId()),
      choices: new FormerChoices(choices.valuesOf(field)),
    };
    // The parameter holds the list entry, not the field's item.
    this.fireAfterFilterDetailPageOpened({ parentFilterItem: entry });
  },

  _updateFilterDetailListFor(this: ViewSettingsPopover, entry: StandardListItem): void {
    this._getValues().show(this._findViewSettingsItemFromListItem(entry));
  },

  _getSearchField(this: ViewSettingsPopover): SearchField {
    return this._getValues().searchField;
  },

  _filterItemsBy(this: ViewSettingsPopover, search: string): void {
    this._getValues().narrow(search);
  },

  // Made once, since the same button goes into both the toolbar and the FieldValues object.
  _getShowSelectedOnlyButton(this: ViewSettingsPopover): ToggleButton {
    if (this._oShowSelectedOnlyButton) return this._oShowSelectedOnlyButton;
    const button = new ToggleButton({
      icon: "vek-icon://multiselect-all",
      tooltip: this._getText("SHOW_SELECTED_ONLY"),
    });
    // The class sits on a DOM node, so it is set after each rendering, which may replace the node,
    // and on each press in between. Before the first rendering there is no node.
    const showState = () => button.getDomRef("inner")?.classList.toggle("vekMBtnActive", button.getPressed());
    this._oShowSelectedOnlyButton = button.addEventDelegate({ onAfterRendering: showState });
    return button.attachPress(showState);
  },

  _getSelectAllCheckbox(this: ViewSettingsPopover): CheckBox {
    return this._getValues().selectAll;
  },

  _updateSelectAllCheckBoxState(this: ViewSettingsPopover): void {
    // Unlike _getValues, this does not create the values just to update a checkbox.
    this._oValues?.showWhetherAll();
  },

  _addFooterButtons(this: ViewSettingsPopover): void {
    const popover = this._getPopover();
    // An end button means that the footer is in place, so going on to another field adds no second
    // pair.
    if (popover.getEndButton()) return;
    const press = () => {
      // Dropped before the report, which closes the popover: with the record still there,
      // _restorePreviousState would undo the choices just confirmed.
      this._oPreviousSelectedFilters = undefined;
      this._report("filter", choices.chosenFilters(this.getFilterItems()));
    };
    popover.setBeginButton(new Button({ text: this._getText("MSGBOX_OK"), type: "Emphasized", press }));
    popover.setEndButton(new Button({ text: this._getText("MSGBOX_CANCEL"), press: () => this._cancel() }));
  },

  _removeFooter(this: ViewSettingsPopover): void {
    // With both buttons gone, the next _addFooterButtons makes new ones.
    this._getPopover().destroyBeginButton().destroyEndButton();
  },

  _handleBack(this: ViewSettingsPopover): void {
    this._showContentFor("filter");
  },

  _restorePreviousState(this: ViewSettingsPopover): void {
    // Without a record there is nothing open: it was confirmed, already taken back, or no field
    // was entered.
    if (!this._oPreviousSelectedFilters) return;
    this._oPreviousSelectedFilters.choices.restore();
    // The restored choices can change both the checkbox and whether a filter is left to remove, so
    // both follow.
    this._updateSelectAllCheckBoxState();
    this._toggleRemoveFilterItem();
  },

  /** Takes back the ticks that the user has not confirmed. */
  _leaveDetails(this: ViewSettingsPopover): void {
    this._restorePreviousState();
    // A second call then does nothing, and later item changes are no longer noted in the record.
    this._oPreviousSelectedFilters = undefined;
  },
};

export default popoverDetails;
