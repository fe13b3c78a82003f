/*
 * Writes a label as a single HTML element, with its classes, styles and direction taken from the
 * control's properties. The link to the field is left to LabelEnablement. A label that names no
 * field and sits directly in a toolbar is styled as the toolbar's heading.
 */
import LabelEnablement from "vek/ui/core/LabelEnablement";
import Renderer from "vek/ui/core/Renderer";
import type RenderManager from "vek/ui/core/RenderManager";
import dirOf from "./helpers/dirOf";
import type Label from "./Label";
import type Toolbar from "./Toolbar";

export default {
  getTextAlign: Renderer.getTextAlign,

  render(output: RenderManager, label: Label): void {
    output.openStart("label", {
      root: label,
      class: [
        "vekMLabel vekUiSelectable",
        label.isRequired() && "vekMLabelRequired",
        !label.getLabelForRendering() && isInToolbar(label) && "vekMLabelTBHeader",
        !label.getWidth() && "vekMLabelMaxWidth",
        !label.getText() && "vekMLabelNoText",
      ],
      style: {
        "font-weight": label.getDesign() === "Bold" && "bold",
        width: label.getWidth(),
        "text-align": this.getTextAlign(label.getTextAlign(), label.getTextDirection()),
      },
      dir: dirOf(label),
      title: label.getTooltip_AsString(),
    });
    // Writes an attribute, so it has to come before `openEnd`.
    LabelEnablement.writeLabelForAttribute(output, label);
    output.openEnd().writeEscaped(label.getText()).close("label");
  },
};

/** Pages without toolbars do without their class. */
function isInToolbar(label: Label): boolean {
  // Asks for the toolbar class at run time, since the import above is for types only. If undefined
  // comes back, the `instanceof` test, which would throw on it, is not reached.
  const ToolbarClass = vek.ui.require<typeof Toolbar>("vek/m/Toolbar");
  return ToolbarClass !== undefined && label.getParent() instanceof ToolbarClass;
}
