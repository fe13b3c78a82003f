/*
 * Draws the sheet's buttons from _aDrawn, each followed by its position text if it has one, and
 * the cancel button last. It relies on onBeforeRendering having filled that list; one visible icon
 * is enough to mark the sheet as mixed.
 */
import type RenderManager from "vek/ui/core/RenderManager";
import type ActionSheet from "./ActionSheet";

const ActionSheetRenderer = {
  render(output: RenderManager, sheet: ActionSheet): void {
    const isMixed = sheet._getAllButtons().some((button) => button.getVisible() && button.getIcon());
    output.open("div", {
      root: sheet,
      class: ["vekMActionSheet", isMixed && "vekMActionSheetMixedButtons"],
      title: sheet.getTooltip_AsString(),
    });
    for (const [button, position] of sheet._aDrawn) {
      output.renderControl(button);
      if (position.getText()) output.renderControl(position);
    }
    output.renderControl(sheet._getCancelButton()).close("div");
  },
};

export default ActionSheetRenderer;
