/*
 * Writes the side pane and then the content. `renderAreas` leaves out the root element so that
 * `ShellLayoutRenderer` can put a head before both.
 */
import type RenderManager from "vek/ui/core/RenderManager";
import type SplitContainer from "./SplitContainer";

const SplitContainerRenderer = {
  render(output: RenderManager, split: SplitContainer): void {
    output.open("div", { root: split, class: "vekUiUfdSplit" });
    this.renderAreas(output, split);
    output.close("div");
  },

  renderAreas(output: RenderManager, split: SplitContainer): void {
    const id = split.getId();
    // `_showPart` toggles `hidden` on this element, so the `-pane` suffix must stay the same.
    output.open("div", { id: `${id}-pane`, class: "vekUiUfdSplitPane", hidden: !split.getShowPane() });
    output.renderControls(split.getPaneContent()).close("div");
    output.open("div", { id: `${id}-cntnt`, class: "vekUiUfdSplitCntnt" });
    output.renderControls(split.getContent()).close("div");
  },
};

export default SplitContainerRenderer;
