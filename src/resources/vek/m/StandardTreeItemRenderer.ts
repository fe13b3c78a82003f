import Renderer from "vek/ui/core/Renderer";
import type RenderManager from "vek/ui/core/RenderManager";
import type StandardTreeItem from "./StandardTreeItem";
import TreeItemBaseRenderer from "./TreeItemBaseRenderer";

const StandardTreeItemRenderer = Renderer.extend(TreeItemBaseRenderer, {
  renderLIContent(output: RenderManager, item: StandardTreeItem): void {
    if (item.getIcon()) output.renderControl(item._getIconControl());
    output.writeEscaped(item.getTitle());
  },
});

export default StandardTreeItemRenderer;
