/*
 * Lets a toolbar's controls appear in a popover without becoming its children. Controls are kept
 * in a plain array that getContent hands out as content, and the helper class adapts each one on
 * the way in and out. An interaction that ends a control's use closes the popover, unless its
 * layout data says otherwise. What addAssociatedContent sets up, removeAllAssociatedContent takes
 * down, on exit at the latest.
 */
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import type Control from "vek/ui/core/Control";
import type OverflowToolbar from "./OverflowToolbar";
import Controls from "./OverflowToolbarAssociativePopoverControls";
import OverflowToolbarLayoutData from "./OverflowToolbarLayoutData";
import Popover from "./Popover";
import standIns from "./popover/standIns";

interface OverflowToolbarAssociativePopover extends Declared<typeof OverflowToolbarAssociativePopover> {
  oControlsManager: Controls;
  _aGuests: Control[];
}

/** Shows controls that go on belonging to their toolbar. */
const OverflowToolbarAssociativePopover = defineClass("vek.m.OverflowToolbarAssociativePopover").extends(
  Popover,
  {
    library: "vek.m",
    properties: { placement: { type: "vek.m.PlacementType", defaultValue: "VerticalPreferredBottom" } },
  },
  {
    renderer: "vek.m.PopoverRenderer",

    init() {
      Popover.prototype.init.call(this);
      this.oControlsManager = new Controls();
      this._aGuests = [];
      this._bAlignsAtEnd = true;
      this.addStyleClass("vekMOTAPopover");
    },

    getContent(): Control[] {
      // A guest belongs to its toolbar and can be destroyed while it is listed here, so destroyed
      // ones are left out.
      return this._aGuests.filter((control) => !control.bIsDestroyed);
    },

    addAssociatedContent(control: Control): void {
      const closingEvent = Controls.getClosingEvent(control);
      // The closing event can be an empty string or undefined, and then nothing is attached.
      if (closingEvent) control.attachEvent(closingEvent, this._onInteraction, this);
      this.oControlsManager.preProcess(control);
      this._aGuests.push(control);
      if (closingEvent === "press") standIns.set(control, () => this._getStandIn(control));
    },

    /** A button that goes with the closing overflow cannot hold what it opens. */
    _getStandIn(button: Control): Control | undefined {
      if (this.oPopup._isShown() && !closesOverflow(button)) return undefined;
      return (this.getParent() as OverflowToolbar)._getOverflowButton();
    },

    removeAllAssociatedContent(): void {
      for (const control of this.getContent()) {
        const closingEvent = Controls.getClosingEvent(control);
        // Function and context must be the same as in addAssociatedContent, or the listener would
        // stay on the control.
        if (closingEvent) control.detachEvent(closingEvent, this._onInteraction, this);
        this.oControlsManager.postProcess(control);
        standIns.delete(control);
      }
      this._aGuests = [];
    },

    /** Before the toolbar draws controls that have been here: none may be in the page twice. */
    _dropMarkup(): void {
      this.getDomRef("scroll")?.replaceChildren();
    },

    _getContentIdsHash(): string {
      return this._aGuests.map((control) => control.getId()).join(" ");
    },

    _onInteraction(event: { getSource(): unknown }): void {
      if (closesOverflow(event.getSource() as Control)) this.close();
    },

    exit() {
      this.removeAllAssociatedContent();
      Popover.prototype.exit.call(this);
    },
  },
);

function closesOverflow(control: Control): boolean {
  const data = control.getLayoutData();
  // Without layout data of this kind a control closes the popover.
  return !(data instanceof OverflowToolbarLayoutData) || data.getCloseOverflowOnInteraction();
}

declare global {
  interface VekTypes {
    "vek.m.OverflowToolbarAssociativePopover": OverflowToolbarAssociativePopover;
  }
}

export default OverflowToolbarAssociativePopover;
