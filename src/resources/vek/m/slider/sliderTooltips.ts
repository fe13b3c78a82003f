/*
 * Shows a slider's value above its handle and takes typed values back. _prepareTooltips measures
 * the room for the longest number and creates the field once. What is typed there goes through
 * _handleInputChange into the slider, while _updateAdvancedTooltipDom carries the slider's value
 * and position to the tooltip.
 */
import type { VekEvent } from "vek/ui/base/Event";
import type Control from "vek/ui/core/Control";
import InvisibleText from "vek/ui/core/InvisibleText";
import type { ControlEvent } from "vek.util.events";
import decimalsOf from "../helpers/decimalsOf";
import getText from "../helpers/getText";
import Input from "../Input";
import type Slider from "../Slider";

const CHARACTER_WIDTH_PX = 10;

/** The value above a slider's handle, as a text or as a field to type it in. */
const sliderTooltips = {
  _CONSTANTS: Object.freeze({ CHARACTER_WIDTH_PX }),

  _prepareTooltips(this: Slider): void {
    // Comes before the field is created, whose width is built on this measurement.
    if (this.getShowAdvancedTooltip()) this._measureTooltips();
    if (this.getInputsAsTooltips() && !this._oInputTooltip) {
      const label = new InvisibleText().setText(getText("SLIDER_HANDLE")).toStatic();
      this._oInputTooltip = { tooltip: this._createInputField("Tooltip", label), label };
    }
  },

  _measureTooltips(this: Slider): void {
    const largest = Math.max(Math.abs(this.getMin()), Math.abs(this.getMax()));
    // From -1000 to 50 the largest is 1000: four characters and one spare, which holds the minus
    // sign, make 50 pixels. The field adds two more characters and gets 70.
    this._iLongestRangeTextWidth = (String(largest).length + 1) * CHARACTER_WIDTH_PX;
  },

  _createInputField(this: Slider, suffix: string, label: Control): Input {
    const input = new Input(`${this.getId()}-${suffix}`, {
      value: String(this.getMin()),
      width: `${this._iLongestRangeTextWidth + 2 * CHARACTER_WIDTH_PX}px`,
      type: "Number",
      textAlign: "Center",
      showValueStateMessage: false,
      ariaLabelledBy: label,
    });
    // Worked out whenever the field asks, not fixed at creation.
    input._oNumberEntry.mostDecimals = () => decimalsOf(this.toFixed(0));
    input.attachChange((event: VekEvent) => this._handleInputChange(input, event));
    // Leaving always passes the text on; a new text does so by itself.
    const onvekfocusleave = () => input._showsLastValue() && input.fireChangeEvent(input.getValue());
    return input.addDelegate({ onvekfocusleave }, true).setParent(this, null, true);
  },

  _handleInputChange(this: Slider, input: Input, event: VekEvent): void {
    const value = Number.parseFloat(event.getParameter("value"));
    // An empty text parses to NaN, which fails both comparisons, so it shows the error state and
    // the slider keeps its value.
    const isValid = value >= this.getMin() && value <= this.getMax();
    input.setValueState(isValid ? "None" : "Error");
    if (!isValid) return;
    this.setValue(value);
    // Writes back what the slider made of the number, in its own notation.
    input.setValue(this.toFixed(this.getValue()));
    this._fireChangeAndLiveChange({ value: this.getValue() });
  },

  _updateAdvancedTooltipDom(this: Slider, value: number): void {
    this.getDomRef("TooltipsContainer")?.style.setProperty("--vekMSliderPosition", this._sProgressValue);
    // A new value from the slider also clears an error left by earlier typing.
    if (this.getInputsAsTooltips()) this._oInputTooltip?.tooltip.setValue(this.toFixed(value)).setValueState("None");
    else this.$("Tooltip").text(this.toFixed(value));
  },

  // Key and press handlers ask this first, so that typing or clicking in the field does not move
  // the handle.
  _isInTooltipField: ({ target }: ControlEvent): boolean => Boolean(target.closest(".vekMSlider .vekMInputBase")),
};

export default sliderTooltips;
