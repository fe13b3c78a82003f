/*
 * Writes the container's root tag and, inside it, those pages that the container counts as in
 * view. Both hooks run in between, one while the root's tag is still open, the other before the
 * first page.
 */
import type RenderManager from "vek/ui/core/RenderManager";
import type NavContainer from "./NavContainer";

export default {
  render(output: RenderManager, container: NavContainer): void {
    output.openStart("div", {
      root: container,
      class: "vekMNav",
      style: { width: container.getWidth(), height: container.getHeight() },
      title: container.getTooltip_AsString(),
    });
    this.renderAttributes(output, container);
    output.openEnd();
    this.renderBeforeContent(output, container);
    // Asked once before the loop, so that one answer decides about all pages. A page that is not
    // in it writes no HTML but is still handed over for cleanup.
    const inView = container._getPagesInView();
    for (const page of container.getPages()) {
      if (inView.includes(page)) output.renderControl(page);
      else output.cleanupControlWithoutRendering(page);
    }
    output.close("div");
  },

  /** Hook: may add to the root's tag. */
  renderAttributes(_output: RenderManager, _container: NavContainer): void {},

  /** Hook: may write what lies behind the pages. */
  renderBeforeContent(_output: RenderManager, _container: NavContainer): void {},
};
