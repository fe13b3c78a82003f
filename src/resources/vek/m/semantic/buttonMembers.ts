import Button from "../Button";
import meaningOf from "./meanings";

type Action = Button & { _bInOverflow?: boolean };

/** Gives a button the look of its meaning. In the footer an icon stands alone, and its text is the tooltip. */
const buttonMembers = {
  renderer: "vek.m.ButtonRenderer",

  init(this: Action): void {
    const { icon, type } = meaningOf(this);
    this.setIcon(icon).setType(type);
  },

  _getText(this: Action): string {
    const { text, icon, isShared } = meaningOf(this);
    return this.getText() || (!icon || isShared || this._bInOverflow ? text : "");
  },

  _getTooltip(this: Action): string | undefined {
    const { text } = meaningOf(this);
    return this.getTooltip_AsString() || (this._getText() !== text && text) || Button.prototype._getTooltip.call(this);
  },
};

export default buttonMembers;
