import "./library";
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import defineGetters from "vek/ui/base/defineGetters";
import Control from "vek/ui/core/Control";
import type ItemNavigation from "vek/ui/core/delegate/ItemNavigation";
import Device from "vek/ui/Device";
import dom from "vek.util.dom";
import events from "vek.util.events";
import Button from "./Button";
import type FacetFilterList from "./FacetFilterList";
import FacetNavigation from "./facetfilter/FacetNavigation";
import FacetScrolling from "./facetfilter/FacetScrolling";
import facetDialog from "./facetfilter/facetDialog";
import facetPopover, { type RemoveIcon } from "./facetfilter/facetPopover";
import childChange, { type ChildEvent } from "./helpers/childChange";
import getText from "./helpers/getText";
import type ListItemBase from "./ListItemBase";
import type Popover from "./Popover";
import Text from "./Text";
import Toolbar from "./Toolbar";

import "./FacetFilterList";

interface FacetFilter extends Declared<typeof FacetFilter> {
  /** By the id of their list. */
  _buttons: Record<string, Button | undefined>;
  _removeFacetIcons: Record<string, RemoveIcon | undefined>;
  _oResetButton: Button;
  /** The list that the popover or the dialog shows. */
  _displayedList: FacetFilterList | null;
  /** The row of the dialog that has led to the values. */
  _selectedFacetItem?: ListItemBase;
  /** An opening that waits for the popover before it to close. */
  _oOpenPopoverDeferred?: () => unknown;
  _oNavigation: FacetNavigation;
  readonly oItemNavigation: ItemNavigation;
  _oScrolling: FacetScrolling;
}

const INNER = { multiple: false, visibility: "hidden" } as const;

/** Lets the user narrow data by several facets, each a list of values. Filtering is up to the listeners. */
const FacetFilter = defineClass("vek.m.FacetFilter").extends(
  Control,
  {
    library: "vek.m",
    properties: {
      /** Simple is a row of buttons. Light is a summary that opens a dialog, and the only type on phones. */
      type: { type: "vek.m.FacetFilterType", defaultValue: "Simple" },
      showReset: { type: "boolean", defaultValue: true },
      /** Shows the summary below the buttons too. */
      showSummaryBar: { type: "boolean", defaultValue: false },
      /** The user may add and remove facets. */
      showPersonalization: { type: "boolean", defaultValue: false },
      showPopoverOKButton: { type: "boolean", defaultValue: false },
    },
    defaultAggregation: "lists",
    aggregations: {
      lists: { type: "vek.m.FacetFilterList", singularName: "list", bindable: "bindable" },
      buttons: { type: "vek.m.Button", visibility: "hidden" },
      removeFacetIcons: { type: "vek.ui.core.Icon", visibility: "hidden" },
      addFacetButton: INNER,
      resetButton: INNER,
      summaryBar: INNER,
      popover: INNER,
      dialog: INNER,
    },
    events: {
      /** The user has left the popover or the dialog, or has removed a facet. */
      confirm: {},
      /** The user has cleared all facets. */
      reset: {},
    },
  },
  {
    ...facetPopover,
    ...facetDialog,

    init(): void {
      this._buttons = {};
      this._removeFacetIcons = {};
      this._displayedList = null;
      this._oNavigation = new FacetNavigation(this);
      this._oScrolling = new FacetScrolling(this);
      this.data("vek-ui-fastnavgroup", "true", true);
      this._getAddFacetButton();
      this._getSummaryBar();
      this._oResetButton = this._createResetButton();
      this.setAggregation("resetButton", this._oResetButton, true);
      this._attachModifyAggregation("lists", null, this._onListsChange, this);
      if (Device.system.phone) this.setType("Light");
      else if (events.touchEventMode === "ON") this._enableTouchSupport();
    },

    _enableTouchSupport(): void {
      this.addStyleClass("vekMFFTouch");
    },

    setType<This>(this: This, type?: VekTypes["vek.m.FacetFilterType"] | null): This {
      const filter = (this as FacetFilter).setProperty("type", Device.system.phone ? "Light" : type);
      filter._getSummaryBar().setActive(filter.getType() === "Light");
      filter._placeResetButton();
      return this;
    },

    setShowReset<This>(this: This, show?: boolean | null): This {
      (this as FacetFilter).setProperty("showReset", show)._placeResetButton();
      return this;
    },

    onBeforeRendering(): void {
      this._placeResetButton();
      for (const list of this._getShownLists()) {
        this._getButtonForList(list);
        this._getFacetRemoveIcon(list);
      }
      this._updateSummary();
    },

    getFocusDomRef(): HTMLElement | null {
      return dom.tabbables(this.getDomRef())[0] ?? this.getDomRef();
    },

    // Facets

    _onListsChange(event: ChildEvent): void {
      const { child: list, isNew } = childChange<FacetFilterList>(event);
      if (isNew || this._bIsBeingDestroyed) return;
      if (list === this._displayedList) this.getAggregation<Popover | null>("popover")?.close();
      for (const controls of [this._buttons, this._removeFacetIcons]) {
        controls[list.getId()]?.destroy();
        delete controls[list.getId()];
      }
    },

    /** The lists that have a button in the row. */
    _getShownLists(): FacetFilterList[] {
      if (this.getType() === "Light") return [];
      return this.getLists().filter(
        (list) => list.getVisible() && (list.getActive() || !this.getShowPersonalization()),
      );
    },

    /** The list that a facet button or a remove icon stands for. */
    _getListOf(control?: Control): FacetFilterList | undefined {
      return this.getLists().find((list) => list.getId() === control?.getAssociation("list"));
    },

    _getButtonForList(list: FacetFilterList): Button {
      const id = list.getId();
      if (!this._buttons[id]) {
        const button: Button = new Button({ type: "Transparent", press: () => this._onFacetPress(list, button) });
        this._buttons[id] = button.setAssociation("list", id, true);
        this.addAggregation("buttons", button);
      }
      this._setButtonText(list);
      return this._buttons[id];
    },

    _setButtonText(list: FacetFilterList): void {
      const button = this._buttons[list.getId()];
      if (!button) return;
      const title = list.getTitle();
      const values = Object.values(list.getSelectedKeys());
      // A search leaves fewer items than the facet has values.
      const isAll = values.length > 1 && values.length === list._countValues() && !list._getSearchValue();
      const key = isAll ? "FACETFILTER_ALL_SELECTED" : "FACETFILTER_ITEM_SELECTION";
      const text = values.length > 0 ? getText(key, [title, values.length === 1 ? values[0] : values.length]) : title;
      button
        .setText(text)
        .setTooltip(text)
        .toggleStyleClass("vekMFFBtnFiltering", values.length > 0);
    },

    /** The button under an open popover keeps its width until that has closed. */
    _onSelectedKeysChange(list: FacetFilterList): void {
      if (list !== this._displayedList) this.invalidate();
    },

    _removeFacet(list: FacetFilterList): void {
      list.removeSelectedKeys();
      list.setProperty("active", false, true);
      this._oNavigation.forgetOnLeaving();
      this.invalidate();
    },

    _getAddFacetButton(): Button {
      if (!this.getAggregation("addFacetButton")) {
        const button = new Button(`${this.getId()}-add`, {
          icon: "vek-icon://add-filter",
          type: "Transparent",
          tooltip: getText("FACETFILTER_ADDFACET"),
          press: () => this.openFilterDialog(),
        });
        this.setAggregation("addFacetButton", button, true);
      }
      return this.getAggregation("addFacetButton");
    },

    _fireConfirmEvent(): void {
      this.fireConfirm();
    },

    // Summary and reset

    _hasSummaryBar(): boolean {
      return this.getShowSummaryBar() || this.getType() === "Light";
    },

    _getSummaryBar(): Toolbar {
      if (!this.getAggregation("summaryBar")) {
        const content = [new Text({ wrapping: false }).addStyleClass("vekMFFSummaryText")];
        const bar = new Toolbar({ content, press: () => this.openFilterDialog() });
        this.setAggregation("summaryBar", bar.addStyleClass("vekMFFSummary"), true);
      }
      return this.getAggregation("summaryBar");
    },

    _updateSummary(): void {
      const parts = this.getLists().flatMap((list) => {
        const values = Object.values(list.getSelectedKeys()).join(", ");
        return values ? getText("FACETFILTER_ITEM_SELECTION", [list.getTitle(), values]) : [];
      });
      const bar = this._getSummaryBar().toggleStyleClass("vekMFFSummaryFiltering", parts.length > 0);
      const summary = parts.length > 0 ? getText("FACETFILTER_SUMMARY", [parts.join("; ")]) : "";
      const text = (bar.getContent()[0] as Text).setText(summary || getText("FACETFILTER_SUMMARY_NONE"));
      if (bar.getAriaLabelledBy().length === 0) bar.addAriaLabelledBy(text);
      text.setTooltip(summary);
    },

    _createResetButton(): Button {
      return new Button(`${this.getId()}-reset`, {
        icon: "vek-icon://undo",
        type: "Transparent",
        tooltip: getText("FACETFILTER_RESET"),
        press: () => {
          for (const list of this.getLists()) list.removeSelectedKeys();
          this.fireReset();
        },
      });
    },

    _placeResetButton(): void {
      if (this.getShowReset() && this._hasSummaryBar()) this._addResetToSummary();
      else this._removeResetFromSummary();
    },

    _addResetToSummary(): void {
      const bar = this._getSummaryBar();
      if (this._oResetButton.getParent() === bar) return;
      this.setAggregation("resetButton", null);
      bar.addContent(this._oResetButton);
    },

    _removeResetFromSummary(): void {
      this.setAggregation("resetButton", this._oResetButton);
    },

    exit(): void {
      this._oScrolling.destroy();
      this._oNavigation.destroy();
    },
  },
);

defineGetters<FacetFilter>(FacetFilter.prototype, { oItemNavigation: (filter) => filter._oNavigation.arrows });

declare global {
  interface VekTypes {
    "vek.m.FacetFilter": FacetFilter;
  }
}

export default FacetFilter;
