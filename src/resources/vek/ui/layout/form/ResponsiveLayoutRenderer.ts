import Renderer from "vek/ui/core/Renderer";
import type RenderManager from "vek/ui/core/RenderManager";
import type Form from "./Form";
import FormLayoutRenderer from "./FormLayoutRenderer";
import type ResponsiveLayout from "./ResponsiveLayout";

export default Renderer.extend(FormLayoutRenderer, {
  getMainClass: (): string => "vekUiFormResLayout",

  renderContainers(output: RenderManager, layout: ResponsiveLayout, form: Form): void {
    output.renderControl(layout._oItems.root(form));
  },
});
