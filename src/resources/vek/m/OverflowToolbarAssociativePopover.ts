import defineClass, { type Declared } from "vek/ui/base/defineClass";
import type Control from "vek/ui/core/Control";
import Controls from "./OverflowToolbarAssociativePopoverControls";
import OverflowToolbarLayoutData from "./OverflowToolbarLayoutData";
import Popover from "./Popover";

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
      return this._aGuests.filter((control) => !control.bIsDestroyed);
    },

    addAssociatedContent(control: Control): void {
      const closingEvent = Controls.getClosingEvent(control);
      if (closingEvent) control.attachEvent(closingEvent, this._onInteraction, this);
      this.oControlsManager.preProcess(control);
      this._aGuests.push(control);
    },

    removeAllAssociatedContent(): void {
      for (const control of this.getContent()) {
        const closingEvent = Controls.getClosingEvent(control);
        if (closingEvent) control.detachEvent(closingEvent, this._onInteraction, this);
        this.oControlsManager.postProcess(control);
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
      const data = (event.getSource() as Control).getLayoutData();
      if (!(data instanceof OverflowToolbarLayoutData) || data.getCloseOverflowOnInteraction()) this.close();
    },

    exit() {
      this.removeAllAssociatedContent();
      Popover.prototype.exit.call(this);
    },
  },
);

declare global {
  interface VekTypes {
    "vek.m.OverflowToolbarAssociativePopover": OverflowToolbarAssociativePopover;
  }
}

export default OverflowToolbarAssociativePopover;
