import "./library";
import Button from "vek/m/Button";
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import internalVisibility from "./header/internalVisibility";

interface ObjectPageHeaderActionButton extends Declared<typeof ObjectPageHeaderActionButton> {}

const HIDE = "vekUxAPObjectPageHeaderActionButtonHide";

/** An action in the header of an object page. The overflow menu shows both its text and its icon. */
const ObjectPageHeaderActionButton = defineClass("vek.uxap.ObjectPageHeaderActionButton").extends(
  Button,
  {
    library: "vek.uxap",
    properties: {
      hideText: { type: "boolean", defaultValue: true },
      hideIcon: { type: "boolean", defaultValue: false },
      /** The least important actions are the first to go into the menu. */
      importance: { type: "vek.uxap.Importance", group: "Behavior", defaultValue: "High" },
    },
  },
  {
    ...internalVisibility,

    init(): void {
      this.addStyleClass(`${HIDE}Text`);
    },

    setHideText<This>(this: This, hide?: boolean | null, suppressInvalidate?: boolean): This {
      const button = (this as ObjectPageHeaderActionButton).setProperty("hideText", hide, suppressInvalidate);
      button.toggleStyleClass(`${HIDE}Text`, button.getHideText());
      return this;
    },

    setHideIcon<This>(this: This, hide?: boolean | null, suppressInvalidate?: boolean): This {
      const button = (this as ObjectPageHeaderActionButton).setProperty("hideIcon", hide, suppressInvalidate);
      button.toggleStyleClass(`${HIDE}Icon`, button.getHideIcon());
      return this;
    },

    /** A clone is given the classes of its original, whatever its own properties say. */
    onBeforeRendering(): void {
      this.setHideText(this.getHideText()).setHideIcon(this.getHideIcon());
    },

    /** Without an icon the text stays, or nothing would be left. */
    _showsText(): boolean {
      return !this.getHideText() || this.getHideIcon() || !this.getIcon();
    },

    _getTooltip(): string | undefined {
      return Button.prototype._getTooltip.call(this) || (this._showsText() ? undefined : this.getText());
    },
  },
);

declare global {
  interface VekTypes {
    "vek.uxap.ObjectPageHeaderActionButton": ObjectPageHeaderActionButton;
  }
}

export default ObjectPageHeaderActionButton;
