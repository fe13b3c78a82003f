import Renderer from "vek/ui/core/Renderer";
import type RenderManager from "vek/ui/core/RenderManager";
import type Form from "./Form";
import FormLayoutRenderer from "./FormLayoutRenderer";
import type ResponsiveGridLayout from "./ResponsiveGridLayout";

export default Renderer.extend(FormLayoutRenderer, {
  getMainClass: (): string => "vekUiFormResGrid",

  renderContainers(output: RenderManager, layout: ResponsiveGridLayout, form: Form): void {
    output.renderControl(layout._oItems.root(form));
  },
});
