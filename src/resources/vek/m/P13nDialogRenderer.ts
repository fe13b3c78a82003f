import Renderer from "vek/ui/core/Renderer";
import type RenderManager from "vek/ui/core/RenderManager";
import DialogRenderer from "./DialogRenderer";
import type P13nDialog from "./P13nDialog";

export default Renderer.extend(DialogRenderer, {
  renderChildren(output: RenderManager, dialog: P13nDialog): void {
    output.renderControls(dialog.getContent()).renderControl(dialog.getVisiblePanel());
  },
});
