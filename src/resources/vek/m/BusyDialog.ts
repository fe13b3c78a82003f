/*
 * Wraps a dialog with a busy indicator, and an optional cancel button, as one control that draws
 * nothing itself. _update copies the control's own properties to the inner parts, at each open and
 * on changes while open. Closing goes through the dialog, whose afterClose fires the close event
 * and tells by _bCancelled whether the user gave up.
 */
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import Control from "vek/ui/core/Control";
import Popup from "vek/ui/core/Popup";
import BusyIndicator from "./BusyIndicator";
import Button from "./Button";
import Dialog from "./Dialog";
import getText from "./helpers/getText";

interface BusyDialog extends Declared<typeof BusyDialog> {
  _oDialog: Dialog;
  _oIndicator: BusyIndicator;
  _bCancelled?: boolean;
}

/** Blocks the page while the app works, and may let the user give up. */
const BusyDialog = defineClass("vek.m.BusyDialog").extends(
  Control,
  {
    library: "vek.m",
    properties: {
      text: { type: "string" },
      title: { type: "string" },
      showCancelButton: { type: "boolean", defaultValue: false },
      /** Shows the button, too. */
      cancelButtonText: { type: "string" },
    },
    aggregations: { _dialog: { type: "vek.m.Dialog", multiple: false, visibility: "hidden" } },
    events: { close: { parameters: { cancelPressed: { type: "boolean" } } } },
  },
  {
    /** Only the dialog inside is ever drawn. */
    renderer(): void {},

    init(): void {
      const id = this.getId();
      this._oIndicator = new BusyIndicator(`${id}-busyInd`, { size: "0.875rem" });
      const dialog = new Dialog(`${id}-Dialog`, { content: [this._oIndicator], initialFocus: `${id}-Dialog` });
      this._oDialog = dialog.addStyleClass("vekMBusyDialog");
      dialog.attachAfterClose(() => {
        // Read and reset before the event goes out, so a handler that opens the dialog again
        // starts with a clear flag.
        const cancelPressed = Boolean(this._bCancelled);
        this._bCancelled = false;
        this.fireClose({ cancelPressed });
      });
      dialog.oPopup.onvekescape = (event) => {
        event.stopPropagation();
        // Escape cancels only while there is a cancel button; otherwise the key is stopped and has
        // no effect here.
        if (dialog.getEndButton()) this._cancel();
      };
      this.setAggregation("_dialog", dialog, true);
    },

    invalidate(): void {
      // May run before init has made the dialog, hence the optional access. While closed nothing
      // is copied, as open does it.
      if (this._oDialog?.isOpen()) this._update();
    },

    _update(): void {
      const dialog = this._oDialog;
      this._oIndicator.setText(this.getText());
      dialog.setTitle(this.getTitle() || getText("BUSY_LABEL")).setShowHeader(Boolean(this.getTitle()));
      dialog.setTooltip(this.getTooltip_AsString());
      // Either property is enough. With cancelButtonText "Stop" alone the button appears and reads
      // Stop; with showCancelButton alone it gets the default text.
      const isCancellable = this.getShowCancelButton() || this.getCancelButtonText();
      if (!isCancellable && dialog.getEndButton()) dialog.destroyEndButton();
      if (isCancellable && !dialog.getEndButton()) {
        dialog.setEndButton(new Button(`${this.getId()}-busyCancelBtn`, { press: () => this._cancel() }));
      }
      dialog.getEndButton()?.setText(this.getCancelButtonText() || getText("BUSYDIALOG_CANCELBUTTON_TEXT"));
    },

    addStyleClass<This extends Control>(this: This, names?: string | null): This {
      // The dialog is what gets drawn, so the class must reach it; the control takes it as well.
      (this as Control as BusyDialog)._oDialog.addStyleClass(names);
      return Control.prototype.addStyleClass.call(this, names) as This;
    },

    removeStyleClass<This extends Control>(this: This, names?: string | null): This {
      (this as Control as BusyDialog)._oDialog.removeStyleClass(names);
      return Control.prototype.removeStyleClass.call(this, names) as This;
    },

    getDomRef(suffix?: string): HTMLElement | null {
      return this._oDialog.getDomRef(suffix);
    },

    open(): BusyDialog {
      Popup.adopt(this);
      // Has to precede the opening, since changes made while closed have not reached the dialog.
      this._update();
      this._oDialog.open();
      return this;
    },

    isOpen(): boolean {
      return this._oDialog.isOpen();
    },

    _cancel(): void {
      // Set before closing, as the afterClose handler reads it.
      this._bCancelled = true;
      this.close();
    },

    close(): BusyDialog {
      this._oDialog.close();
      return this;
    },
  },
);

declare global {
  interface VekTypes {
    "vek.m.BusyDialog": BusyDialog;
  }
}

export default BusyDialog;
