import "./library";
import type { Holding } from "vek/ui/base/classMetadata";
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import type ManagedObject from "vek/ui/base/ManagedObject";
import Control from "vek/ui/core/Control";
import handOverAggregation from "vek/ui/core/util/handOverAggregation";
import Device from "vek/ui/Device";
import type Context from "vek/ui/model/Context";
import type ListBinding from "vek/ui/model/ListBinding";
import Button from "./Button";
import Dialog from "./Dialog";
import getText from "./helpers/getText";
import Label from "./Label";
import type ListBase from "./ListBase";
import popupParts from "./popupParts";
import SearchField from "./SearchField";
import Toolbar from "./Toolbar";

interface SelectDialogBase extends Declared<typeof SelectDialogBase> {
  _oDialog: Dialog;
  _oList: ListBase;
  _oSearchField: SearchField;
  _oCount: Label;
  _oOkButton: Button;
  _bConfirmed?: boolean;
  /** Brings back what was selected when the dialog opened. */
  _fnRestoreSelection: () => void;
  _createList(): ListBase;
}

const SEARCH = {
  parameters: { value: { type: "string" }, itemsBinding: { type: "object" as Holding<ListBinding> } },
} as const;

/** A dialog in which the user searches for entries and picks them. Filtering is up to the listeners of the search. */
const SelectDialogBase = defineClass("vek.m.SelectDialogBase").extends(
  Control,
  {
    library: "vek.m",
    abstract: true,
    properties: {
      title: { type: "string" },
      noDataText: { type: "string" },
      multiSelect: { type: "boolean", defaultValue: false },
      /** What was confirmed is still selected when the dialog opens again. */
      rememberSelections: { type: "boolean", defaultValue: false },
      growingThreshold: { type: "int", defaultValue: 20 },
      contentWidth: { type: "vek.ui.core.CSSSize" },
      contentHeight: { type: "vek.ui.core.CSSSize" },
    },
    defaultAggregation: "items",
    aggregations: {
      items: { type: "vek.m.ListItemBase", singularName: "item", bindable: "bindable" },
      _dialog: { type: "vek.m.Dialog", multiple: false, visibility: "hidden" },
    },
    events: {
      search: SEARCH,
      liveChange: SEARCH,
      /** This and `cancel` come once the dialog has closed. */
      confirm: {
        parameters: {
          selectedItem: { type: "vek.m.ListItemBase" },
          selectedItems: { type: "vek.m.ListItemBase[]" },
          selectedContexts: { type: "object" as Holding<Context[]> },
        },
      },
      cancel: {},
    },
  },
  {
    init(): void {
      const id = this.getId();
      const onPick = () => (this.getMultiSelect() ? this._updateCount() : this._confirm());
      this._oCount = new Label();
      this._oList = this._createList().setGrowing(true).setGrowingScrollToLoad(true).setIncludeItemInSelection(true);
      this._oList.setInfoToolbar(new Toolbar({ content: [this._oCount], visible: false }));
      this._oList.attachSelectionChange(onPick).attachUpdateFinished(() => this._updateCount());
      // The row that is selected already can be picked again.
      this._oList.attachItemPress((event) => event.getParameter("listItem").getSelected() && onPick());
      this._oSearchField = new SearchField(`${id}-searchField`, {
        width: "100%",
        search: () => this.fireSearch(this._describeSearch()),
        liveChange: () => this.fireLiveChange(this._describeSearch()),
      });
      this._oOkButton = new Button(`${id}-ok`, {
        text: getText("SELECT_DIALOG_CONFIRM"),
        type: "Emphasized",
        press: () => this._confirm(),
      });
      const cancel = new Button(`${id}-cancel`, {
        text: getText("SELECT_DIALOG_CANCEL"),
        press: () => this._oDialog.close(),
      });
      this._oDialog = new Dialog(`${id}-dialog`, {
        stretch: Device.system.phone,
        horizontalScrolling: false,
        subHeader: new Toolbar({ content: [this._oSearchField] }).addStyleClass("vekMSelectDialogSearch"),
        content: [this._oList],
        buttons: [this._oOkButton, cancel],
        // On a touch screen the keyboard would cover the entries.
        initialFocus: Device.system.desktop ? this._oSearchField : this._oList,
        afterClose: () => this._report(),
      });
      this.setAggregation("_dialog", this._oDialog.addStyleClass("vekMSelectDialog"), true);
    },

    /** Nothing is drawn here: the properties go to the dialog and its list. */
    invalidate(origin?: ManagedObject): void {
      if (origin || !this._oDialog || this._bIsBeingDestroyed) return;
      this._oDialog.setTitle(this.getTitle()).setContentWidth(this.getContentWidth() || null);
      this._oDialog.setContentHeight(this.getContentHeight() || "24rem");
      this._oOkButton.setVisible(this.getMultiSelect());
      this._oList.setMode(this.getMultiSelect() ? "MultiSelect" : "SingleSelectMaster");
      this._oList.setNoDataText(this.getNoDataText()).setGrowingThreshold(this.getGrowingThreshold());
    },

    open<This>(this: This, searchValue = ""): This {
      const owner = this as SelectDialogBase;
      // It may still fade, and has yet to tell what was picked.
      owner._oDialog.oPopup._finishClosing();
      if (popupParts.isGone(owner) || owner._oDialog.isOpen()) return this;
      const formerValue = owner._oSearchField.getValue();
      owner.invalidate();
      owner._oSearchField.setValue(searchValue);
      // The entries must not stay filtered by a text that is no longer seen.
      if (formerValue && formerValue !== searchValue) owner.fireSearch(owner._describeSearch());
      owner._bConfirmed = false;
      owner._fnRestoreSelection = owner._oList._oSelection.save();
      owner._updateCount();
      owner._oDialog.addStyleClass(owner.aCustomStyleClasses.join(" ")).open();
      return this;
    },

    _describeSearch(): { value: string; itemsBinding?: ListBinding } {
      return { value: this._oSearchField.getValue(), itemsBinding: this._oList.getBinding<ListBinding>("items") };
    },

    /** Also those that a search hides. Owners who keep the choice by themselves replace this. */
    _countSelected(): number {
      return Math.max(this._oList.getSelectedContexts(true).length, this._oList.getSelectedItems().length);
    },

    _updateCount(): void {
      this._oCount.setText(getText("SELECT_DIALOG_SELECTED", [this._countSelected()]));
      this._oList.getInfoToolbar()?.setVisible(this.getMultiSelect());
    },

    _confirm(): void {
      if (this._bConfirmed) return;
      this._bConfirmed = true;
      // The answer to a search may still come, and must not take the picked rows away.
      this._oList._oUpdates.pause();
      this._oDialog.close();
    },

    _report(): void {
      const list = this._oList;
      const selectedItems = list.getSelectedItems();
      const isConfirmed = this._bConfirmed;
      if (isConfirmed) {
        this.fireConfirm({
          selectedItem: selectedItems[0],
          selectedItems,
          selectedContexts: list.getSelectedContexts(true),
        });
      } else {
        this.fireCancel();
      }
      if (this.bIsDestroyed) return;
      list._oUpdates.resume();
      if (!isConfirmed) this._fnRestoreSelection();
      else if (!this.getRememberSelections()) list.removeSelections(true);
    },
  },
);

handOverAggregation(SelectDialogBase.prototype, "items", (owner) => owner._oList);

declare global {
  interface VekTypes {
    "vek.m.SelectDialogBase": SelectDialogBase;
  }
}

export default SelectDialogBase;
