/*
 * Writes the bar's HTML from its current state: the variants control first, then a box for each
 * shown field, then the choose and search buttons.
 */
import type Control from "vek/ui/core/Control";
import type RenderManager from "vek/ui/core/RenderManager";
import getText from "../getText";
import type SmartFilterBar from "./SmartFilterBar";

export default {
  // The root div stays open until the very last close, so new content must be written before that.
  render(output: RenderManager, bar: SmartFilterBar): void {
    output.open("div", {
      root: bar,
      class: "vekUiCompFilterBar",
      aria: { role: "group", label: getText("FILTER_CHOOSE") },
      "data-vek-ui-fastnavgroup": "true",
    });
    output.renderControl(bar.getAggregation<Control | null>("_variants"));
    for (const field of bar._oFields.shown) {
      output.open("div", { class: "vekUiCompFilterField" }).renderControls(field.getControls()).close("div");
    }
    output.open("div", { class: "vekUiCompFilterActions" });
    output.renderControls([bar._oChooseButton, bar._oSearchButton]).close("div").close("div");
  },
};
