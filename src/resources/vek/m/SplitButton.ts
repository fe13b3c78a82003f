import "./library";
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import Control from "vek/ui/core/Control";
import EnabledPropagator from "vek/ui/core/EnabledPropagator";
import InvisibleText from "vek/ui/core/InvisibleText";
import type { ControlEvent } from "vek.util.events";
import Button from "./Button";
import getText from "./helpers/getText";
import sharedText from "./helpers/sharedText";

interface SplitButton extends Declared<typeof SplitButton> {
  _oTooltipText?: InvisibleText;
}

const REFUSED_TYPES: unknown[] = ["Up", "Back", "Unstyled"];

/** A button with a main action and an arrow that offers more. The keyboard sees it as one. */
const SplitButton = defineClass("vek.m.SplitButton").extends(
  Control,
  {
    library: "vek.m",
    properties: {
      text: { type: "string", defaultValue: "" },
      type: { type: "vek.m.ButtonType", defaultValue: "Default" },
      width: { type: "vek.ui.core.CSSSize" },
      enabled: { type: "boolean", defaultValue: true },
      icon: { type: "vek.ui.core.URI" },
      activeIcon: { type: "vek.ui.core.URI" },
      iconDensityAware: { type: "boolean", defaultValue: true },
      textDirection: { type: "vek.ui.core.TextDirection", defaultValue: "Inherit" },
    },
    aggregations: {
      _textButton: { type: "vek.m.Button", multiple: false, visibility: "hidden" },
      _arrowButton: { type: "vek.m.Button", multiple: false, visibility: "hidden" },
    },
    associations: {
      ariaDescribedBy: { multiple: true, singularName: "ariaDescribedBy" },
      ariaLabelledBy: { multiple: true, singularName: "ariaLabelledBy" },
    },
    events: { press: {}, arrowPress: {} },
  },
  {
    init() {
      const id = this.getId();
      const main = new Button(`${id}-textButton`, { press: () => this.firePress() });
      const arrow = new Button(`${id}-arrowButton`, {
        icon: "vek-icon://slim-arrow-down",
        press: () => this.fireArrowPress(),
      });
      main._bExcludeFromTabChain = arrow._bExcludeFromTabChain = true;
      this.setAggregation("_textButton", main.addStyleClass("vekMSBText"), true);
      this.setAggregation("_arrowButton", arrow.addStyleClass("vekMSBArrow"), true);
    },

    _getTextButton(): Button {
      return this.getAggregation<Button>("_textButton");
    },

    _getArrowButton(): Button {
      return this.getAggregation<Button>("_arrowButton");
    },

    setProperty<This>(this: This, name: string, value?: unknown, suppress?: boolean): This {
      if (name === "type" && REFUSED_TYPES.includes(value)) return this;
      const split = this as SplitButton;
      const main = split._getTextButton();
      Control.prototype.setProperty.call(split, name, value, suppress);
      if (name === "text") main.setText(split.getText());
      else if (name === "icon") main.setIcon(split.getIcon());
      else if (name === "type") for (const button of [main, split._getArrowButton()]) button.setType(split.getType());
      else if (["activeIcon", "iconDensityAware", "textDirection"].includes(name))
        main.setProperty(name, value, suppress);
      return this;
    },

    setTooltip<This>(this: This, tooltip?: VekTypes["vek.ui.core.TooltipBase"] | string | null): This {
      const split = (this as SplitButton).setAggregation("tooltip", tooltip);
      split._oTooltipText?.setText(split.getTooltip_AsString());
      return this;
    },

    onBeforeRendering() {
      this._getArrowButton().setTooltip(getText("SPLIT_BUTTON_ARROW"));
    },

    onvekenter: pressMain,
    onvekspace: pressMain,
    onvekup: pressArrow,
    onvekdown: pressArrow,
    onvekupmodifiers: pressArrow,
    onvekdownmodifiers: pressArrow,
    onvekshow: pressArrow,

    getSplitButtonAriaLabel: (): InvisibleText => sharedText("SPLIT_BUTTON_DESCRIPTION"),

    getKeyboardDescriptionAriaLabel: (): InvisibleText => sharedText("SPLIT_BUTTON_KEYBOARD_HINT"),

    getButtonTypeAriaLabel(): InvisibleText | undefined {
      return this._getTextButton()._getTypeText();
    },

    getTooltipInfoLabel(text?: string): InvisibleText {
      this._oTooltipText ??= new InvisibleText().toStatic();
      return this._oTooltipText.setText(text);
    },

    getTitleAttributeValue(): string | undefined {
      return this.getTooltip_AsString() || this._getTextButton()._getTooltip();
    },

    exit() {
      this._oTooltipText?.destroy();
    },
  },
);

EnabledPropagator.call(SplitButton.prototype);

function pressMain(this: Control, event: ControlEvent): void {
  press(this.getAggregation<Button>("_textButton"), event);
}

function pressArrow(this: Control, event: ControlEvent): void {
  press(this.getAggregation<Button>("_arrowButton"), event);
}

/** One key can be several pseudo events, and a part that has the focus takes Enter and Space itself. */
function press(button: Button, event: ControlEvent): void {
  if (event.isMarked()) return;
  event.setMarked();
  event.preventDefault();
  if (!(event.originalEvent as KeyboardEvent | undefined)?.repeat) button._press();
}

declare global {
  interface VekTypes {
    "vek.m.SplitButton": SplitButton;
  }
}

export default SplitButton;
