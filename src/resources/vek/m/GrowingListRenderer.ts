/*
 * Passes the drawing on to ListRenderer as long as the compatibility version permits it.
 */
import Renderer from "vek/ui/core/Renderer";
import type RenderManager from "vek/ui/core/RenderManager";
import log from "vek.util.log";
import type GrowingList from "./GrowingList";
import ListRenderer from "./ListRenderer";

const GrowingListRenderer = Renderer.extend(ListRenderer, {
  render(output: RenderManager, list: GrowingList): void {
    if (!list._isIncompatible()) ListRenderer.render.call(this, output, list);
    else {
      // In this case no markup is written at all; the log entry is the only trace of the list.
      log.warning(
        `Does not render vek.m.GrowingList#${list.getId()} when compatibility version is 1.16 or higher. Instead use vek.m.List/Table control with growing feature!`,
      );
    }
  },
});

export default GrowingListRenderer;
