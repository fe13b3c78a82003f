/*
 * Draws the parts of a status in the order title, icon, text, each only if it has content, and a
 * hidden text for the state at the end. The ids of title and text are what the control's setters
 * look for when they patch the words in place.
 */
import Configuration from "vek/ui/core/Configuration";
import type RenderManager from "vek/ui/core/RenderManager";
import dirOf from "./helpers/dirOf";
import stateText from "./helpers/stateText";
import type ObjectStatus from "./ObjectStatus";

const ObjectStatusRenderer = {
  render(output: RenderManager, status: ObjectStatus): void {
    if (status._isEmpty()) return;
    const id = status.getId();
    const state = stateText(status.getState());
    output.open("div", {
      root: status,
      class: `vekMObjStatus vekMObjStatus${status.getState()}`,
      title: status.getTooltip_AsString(),
      aria: state ? { describedby: { value: `${id}vekSRH`, append: true } } : undefined,
    });
    if (status.getTitle().trim()) {
      // The title is given an explicit direction in each case: that of the status if there is one,
      // otherwise that of the page.
      const dir = dirOf(status) ?? (Configuration.current.getRTL() ? "rtl" : "ltr");
      output.element("span", { id: `${id}-title`, class: "vekMObjStatusTitle", dir }, `${status.getTitle()}:`);
    }
    if (status.getIcon()) {
      output.open("span", { class: "vekMObjStatusIcon" }).renderControl(status._getImageControl()).close("span");
    }
    if (status.getText()) {
      output.element("span", { id: `${id}-text`, class: "vekMObjStatusText", dir: dirOf(status) }, status.getText());
    }
    if (state) output.element("span", { id: `${id}vekSRH`, class: "vekUiInvisibleText", "aria-hidden": false }, state);
    output.close("div");
  },
};

export default ObjectStatusRenderer;
