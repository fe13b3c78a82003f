/*
 * Draws a div with the container's width and height around the component's own output; without a
 * component the div stays empty.
 */
import type ComponentContainer from "./ComponentContainer";
import type RenderManager from "./RenderManager";

const ComponentContainerRenderer = {
  render(output: RenderManager, container: ComponentContainer): void {
    output.open("div", {
      root: container,
      class: "vekUiComponentContainer",
      style: { width: container.getWidth(), height: container.getHeight() },
    });
    container.getComponentInstance()?.render(output);
    output.close("div");
  },
};

export default ComponentContainerRenderer;
