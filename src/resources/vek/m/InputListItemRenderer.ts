/*
 * Adds the row's own class, label and controls to what ListItemBaseRenderer writes for a list
 * item.
 */
import Renderer from "vek/ui/core/Renderer";
import type RenderManager from "vek/ui/core/RenderManager";
import dirOf from "./helpers/dirOf";
import type InputListItem from "./InputListItem";
import ListItemBaseRenderer from "./ListItemBaseRenderer";

const InputListItemRenderer = Renderer.extend(ListItemBaseRenderer, {
  renderLIAttributes(output: RenderManager): void {
    output.addClass("vekMILI");
  },

  renderLIContent(output: RenderManager, item: InputListItem): void {
    // Without a text there is no label element, which matches InputListItem taking the id out of
    // its controls' associations. The id must stay the same in both.
    if (item.getLabel()) {
      const dir = dirOf(item.getLabelTextDirection());
      output.element("label", { id: `${item.getId()}-label`, class: "vekMILILabel", dir }, item.getLabel());
    }
    output.open("div", { class: "vekMILIDiv vekMILI-CTX" }).renderControls(item.getContent()).close("div");
  },
});

export default InputListItemRenderer;
