import Renderer from "vek/ui/core/Renderer";
import type RenderManager from "vek/ui/core/RenderManager";
import type { AriaState } from "vek/ui/core/rendering/ariaState";
import ButtonRenderer from "./ButtonRenderer";
import type ToggleButton from "./ToggleButton";

export default Renderer.extend(ButtonRenderer, {
  renderAccessibilityAttributes(_output: RenderManager, button: ToggleButton, aria: AriaState): void {
    aria.pressed = button.getPressed();
  },

  renderButtonAttributes(output: RenderManager, button: ToggleButton): void {
    output.addClass(button.getPressed() && "vekMToggleBtnPressed");
  },
});
