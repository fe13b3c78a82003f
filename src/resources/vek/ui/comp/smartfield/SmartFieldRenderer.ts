/*
 * Wraps the field's editor in one div; asking for the inner controls creates or replaces that
 * editor where needed.
 */
import type RenderManager from "vek/ui/core/RenderManager";
import type SmartField from "./SmartField";

export default {
  render(output: RenderManager, field: SmartField): void {
    output.open("div", {
      root: field,
      class: "vekUiCompSmartField",
      style: { width: field.getWidth() },
      title: field.getTooltip_AsString(),
    });
    output.renderControls(field.getInnerControls()).close("div");
  },
};
