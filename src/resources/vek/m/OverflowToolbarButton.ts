import defineClass, { type Declared } from "vek/ui/base/defineClass";
import Button from "./Button";

interface OverflowToolbarButton extends Declared<typeof OverflowToolbarButton> {
  _bInOverflow?: boolean;
}

/** A button that shows only its icon in the toolbar, and its text too in the popover. */
const OverflowToolbarButton = defineClass("vek.m.OverflowToolbarButton").extends(
  Button,
  { library: "vek.m" },
  {
    renderer: "vek.m.ButtonRenderer",

    _getText(): string {
      return this._bInOverflow || !this.getIcon() ? this.getText() : "";
    },

    _getTooltip(): string | undefined {
      const hiddenText = this._getText() ? "" : this.getText();
      return this.getTooltip_AsString() || hiddenText || Button.prototype._getTooltip.call(this);
    },
  },
);

declare global {
  interface VekTypes {
    "vek.m.OverflowToolbarButton": OverflowToolbarButton;
  }
}

export default OverflowToolbarButton;
