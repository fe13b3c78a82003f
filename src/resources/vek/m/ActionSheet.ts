/*
 * Offers a list of buttons in a popup that is made at the first opening: a dialog on phones, a
 * popover elsewhere. openBy sets title and placement and opens the popup, whose content is the
 * sheet itself. Before each drawing onBeforeRendering undoes what the last one did to its buttons
 * and prepares the present ones, noting them in _aDrawn, which the renderer then walks. Presses on
 * the buttons and cancelling both lead to close, which asks the popup to close. The popup's open
 * and close events are passed on as the sheet's own.
 */
import choices from "vek/ui/base/choices";
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import type ManagedObject from "vek/ui/base/ManagedObject";
import Configuration from "vek/ui/core/Configuration";
import Control from "vek/ui/core/Control";
import ItemNavigation from "vek/ui/core/delegate/ItemNavigation";
import InvisibleText from "vek/ui/core/InvisibleText";
import Popup from "vek/ui/core/Popup";
import Device from "vek/ui/Device";
import Button from "./Button";
import Dialog from "./Dialog";
import getText from "./helpers/getText";
import Popover, { type Opener } from "./Popover";

interface ActionSheet extends Declared<typeof ActionSheet> {
  _oNavigation: ItemNavigation;
  /** The buttons of the last drawing, each with the text that tells its position. */
  _aDrawn: [button: Button, position: InvisibleText][];
}

/** A choice of actions: in a popover, and on phones at the lower edge of the screen. Each press closes it. */
const ActionSheet = defineClass("vek.m.ActionSheet").extends(
  Control,
  {
    library: "vek.m",
    properties: {
      placement: { type: "vek.m.PlacementType", defaultValue: "Bottom" },
      /** Phones show the title and the cancel button; a popover needs neither. */
      title: { type: "string" },
      showCancelButton: { type: "boolean", defaultValue: true },
      cancelButtonText: { type: "string" },
    },
    defaultAggregation: "buttons",
    aggregations: {
      buttons: { type: "vek.m.Button", singularName: "button" },
      _cancelButton: { type: "vek.m.Button", multiple: false, visibility: "hidden" },
      _invisibleAriaTexts: { type: "vek.ui.core.InvisibleText", visibility: "hidden" },
      _popup: { type: "vek.ui.core.Control", multiple: false, visibility: "hidden" },
    },
    events: { beforeOpen: {}, afterOpen: {}, beforeClose: {}, afterClose: {}, cancelButtonPress: {} },
  },
  {
    aTextSettings: [] as readonly string[],

    init(): void {
      this._aDrawn = [];
      this._oNavigation = new ItemNavigation().setCycling(false);
      this.addDelegate(this._oNavigation);
    },

    // While the sheet is closed, changes ask for no new drawing. Title and placement are read
    // afresh by each openBy.
    invalidate(origin?: ManagedObject): void {
      if (this.isOpen()) Control.prototype.invalidate.call(this, origin);
    },

    _getAllButtons(): Button[] {
      return this.getButtons();
    },

    // Made at the first call on a phone and then reused. The result is null elsewhere or when the
    // button is switched off, so callers must allow for that; a button made earlier stays in its
    // aggregation even then.
    _getCancelButton(): Button | null {
      if (!Device.system.phone || !this.getShowCancelButton()) return null;
      if (!this.getAggregation("_cancelButton")) {
        const button = new Button(`${this.getId()}-cancelBtn`, { press: () => this._cancel() });
        this.setAggregation("_cancelButton", button.addStyleClass("vekMActionSheetCancelButton"), true);
      }
      return this.getAggregation<Button>("_cancelButton");
    },

    onBeforeRendering(): void {
      // Must come first: without it a button drawn twice would carry descriptions of positions
      // that no longer hold.
      this._releaseButtons();
      const buttons = this._getAllButtons();
      const visible = buttons.filter((button) => button.getVisible());
      for (const button of buttons) {
        // Hidden buttons get a text, too, so that _aDrawn covers them and their handler and
        // classes are taken back later. Their text stays empty, which tells the renderer to skip
        // it.
        const text = new InvisibleText();
        this.addAggregation("_invisibleAriaTexts", text, true);
        this._aDrawn.push([button, text]);
        button.attachPress(this.close, this).addStyleClass("vekMActionSheetButton");
        button.toggleStyleClass("vekMActionSheetButtonNoIcon", !(button.getVisible() && button.getIcon()));
        if (!button.getVisible() || !Configuration.current.getAccessibility()) continue;
        // Positions count visible buttons only: of three with the second hidden, the third has
        // index 1 among the visible and is announced with the values 2 and 2.
        text.setText(getText("ACTIONSHEET_BUTTON_INDEX", [visible.indexOf(button) + 1, visible.length]));
        button.addAssociation("ariaDescribedBy", text, true);
      }
      this._getCancelButton()?.setText(this.getCancelButtonText() || getText("ACTIONSHEET_CANCELBUTTON_TEXT"));
    },

    /** A button may have left for another place. */
    _releaseButtons(): void {
      // splice(0) empties the list as it is read, so a second call, as from exit, undoes nothing
      // twice. Detaching names the same function and listener that onBeforeRendering attached.
      for (const [button, text] of this._aDrawn.splice(0)) {
        button.detachPress(this.close, this).removeAssociation("ariaDescribedBy", text, true);
        button.removeStyleClass("vekMActionSheetButton vekMActionSheetButtonNoIcon");
      }
      this.destroyAggregation("_invisibleAriaTexts", true);
    },

    onAfterRendering(): void {
      this._updateNavigation();
    },

    /** A button that is drawn anew has a new node. */
    onfocusin(): void {
      this._updateNavigation();
    },

    _updateNavigation(): void {
      const buttons = [...this._getAllButtons(), this._getCancelButton()];
      this._oNavigation.setRootDomRef(this.getDomRef()).setItemDomRefs(buttons.map((button) => button?.getDomRef()));
    },

    openBy(opener?: Opener | null): ActionSheet {
      const popup = this.getAggregation<Dialog | Popover | null>("_popup") ?? this._createPopup();
      Popup.adopt(this);
      choices.begin(this);
      // The fallback label is set even where no header shows: a dialog gets its header only if the
      // sheet has a title of its own.
      popup.setProperty("title", this.getTitle() || getText("ACTIONSHEET_LABEL"));
      if (popup instanceof Dialog) popup.setShowHeader(Boolean(this.getTitle())).open();
      else popup.setPlacement(this.getPlacement()).openBy(opener);
      return this;
    },

    _createPopup(): Dialog | Popover {
      const id = this.getId();
      const popup = Device.system.phone
        ? new Dialog(`${id}-dialog`).addStyleClass("vekMActionSheetDialog")
        : new Popover(`${id}-popover`, { showHeader: false }).addStyleClass("vekMActionSheetPopover");
      // The sheet stays with its own parent, whose models it needs.
      Object.assign(popup, { getContent: () => [this] });
      for (const name of ["beforeOpen", "afterOpen", "beforeClose", "afterClose"]) {
        (popup as Control).attachEvent(name, () => this.fireEvent(name));
      }
      // A press on the block layer counts as cancelling, so cancelButtonPress is fired even if no
      // cancel button is shown.
      if (popup instanceof Dialog) popup.oPopup._onBlockLayerPress = () => this._cancel();
      this.setAggregation("_popup", popup, true);
      return popup;
    },

    isOpen(): boolean {
      return Boolean(this.getAggregation<Popover | null>("_popup")?.isOpen());
    },

    _cancel(): void {
      this.close().fireCancelButtonPress();
    },

    close(): ActionSheet {
      this.getAggregation<Popover | null>("_popup")?.close();
      return this;
    },

    /** What is pressed would be done to another record. */
    _leave(): void {
      this.close();
    },

    exit(): void {
      this._releaseButtons();
      this._oNavigation.destroy();
    },
  },
);

declare global {
  interface VekTypes {
    "vek.m.ActionSheet": ActionSheet;
  }
}

export default ActionSheet;
