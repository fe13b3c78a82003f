/*
 * Turns an overflow toolbar into a page header by adding style classes and a header tag, while
 * drawing stays with the toolbar's renderer. The overflow popover gets matching classes when it is
 * created, and its controls manager is given a button handler from here.
 */
import "./library";
import type Button from "vek/m/Button";
import OverflowToolbar from "vek/m/OverflowToolbar";
import type AssociativePopover from "vek/m/OverflowToolbarAssociativePopover";
import Controls from "vek/m/OverflowToolbarAssociativePopoverControls";
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import Device from "vek/ui/Device";

interface ToolHeader extends Declared<typeof ToolHeader> {}

/** The dark bar across the top of a tool page. */
const ToolHeader = defineClass("vek.tnt.ToolHeader").extends(
  OverflowToolbar,
  { library: "vek.tnt" },
  {
    renderer: "vek.m.OverflowToolbarRenderer",

    init() {
      OverflowToolbar.prototype.init.call(this);
      this.addStyleClass("vekTntToolHeader vekContrast vekContrastPlus").setHTMLTag("Header");
    },

    _getPopover(): AssociativePopover {
      // A popover that exists is returned as it is, so the steps below run only on creation.
      const known = this._findPopover();
      if (known) return known;
      const popover = OverflowToolbar.prototype._getPopover.call(this);
      // Set on the manager instance, it shadows the inherited method for this popover alone.
      popover.oControlsManager._preProcessVekMButton = this._preProcessPopoverControlsVekMButton;
      popover.setShowArrow(!Device.system.phone).addStyleClass("vekTntToolHeaderPopover vekContrast vekContrastPlus");
      return popover;
    },

    /** Runs on the popover's controls manager. A button keeps its type in there. */
    _preProcessPopoverControlsVekMButton(this: Controls, button: Button): void {
      // Called on the prototype, because this._preProcessVekMButton is this very function and
      // would recurse without end.
      Controls.prototype._preProcessVekMButton.call(this, button);
    },
  },
);

declare global {
  interface VekTypes {
    "vek.tnt.ToolHeader": ToolHeader;
  }
}

export default ToolHeader;
