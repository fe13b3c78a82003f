import type RenderManager from "../RenderManager";
import type View from "./View";

const ViewRenderer = {
  render(output: RenderManager, view: View): void {
    ViewRenderer.openRoot(output, view).openEnd().renderControls(view.getContent()).close("div");
  },

  /** Leaves the start tag open. */
  openRoot(output: RenderManager, view: View): RenderManager {
    output.openStart("div", {
      root: view,
      class: ["vekUiView", (view.constructor as { _sType?: string })._sType?.replace(/.+/, "vekUi$&View")],
      style: { width: view.getWidth(), height: view.getHeight() },
    });
    ViewRenderer.addDisplayClass(output, view);
    return output;
  },

  addDisplayClass(output: RenderManager, view: View): void {
    if (ViewRenderer.isBlock(view)) output.addClass("vekUiViewDisplayBlock");
  },

  /** A view that fills its parent must not stand on a line of text, whose descent would make the parent scroll. */
  isBlock: (view: View): boolean => view.getDisplayBlock() || view.getWidth() === "100%",
};

export default ViewRenderer;
