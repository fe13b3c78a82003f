/*
 * Draws a smart form's column layout through the inherited form renderer, replacing just the main
 * CSS classes and the role that a group's node gets.
 */
import Renderer from "vek/ui/core/Renderer";
import type { AriaState } from "vek/ui/core/rendering/ariaState";
import type FormContainer from "vek/ui/layout/form/FormContainer";
import FormLayoutRenderer from "vek/ui/layout/form/FormLayoutRenderer";

export default Renderer.extend(FormLayoutRenderer, {
  getMainClass: (): string => "vekUiFormLayout vekUiCompSmartForm",

  /** The form is the landmark, not each of its groups. */
  getContainerState: (group: FormContainer): AriaState => ({
    ...FormLayoutRenderer.getContainerState(group),
    role: "group",
  }),
});
