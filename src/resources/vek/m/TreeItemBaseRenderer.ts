/*
 * Extends the list row's drawing with indentation, an expander in front of the content and tree
 * semantics for assistive technology. Level, expansion and the expander icon come from the item,
 * which reads them from its node at the time of drawing.
 */
import Configuration from "vek/ui/core/Configuration";
import Renderer from "vek/ui/core/Renderer";
import type RenderManager from "vek/ui/core/RenderManager";
import type { AriaState } from "vek/ui/core/rendering/ariaState";
import ListItemBaseRenderer from "./ListItemBaseRenderer";
import type TreeItemBase from "./TreeItemBase";

const TreeItemBaseRenderer = Renderer.extend(ListItemBaseRenderer, {
  renderLIAttributes(output: RenderManager, item: TreeItemBase): void {
    // Level 0 and an unknown level both go without the second class.
    output.addClass("vekMTreeItemBase").addClass(Boolean(item.getLevel()) && "vekMTreeItemBaseChildren");
    output.addStyle(
      Configuration.current.getRTL() ? "padding-right" : "padding-left",
      `${item._getLevelIndentCSS()}rem`,
    );
  },

  renderContentFormer(output: RenderManager, item: TreeItemBase): void {
    this.renderExpander(output, item);
    ListItemBaseRenderer.renderContentFormer.call(this, output, item);
  },

  renderExpander(output: RenderManager, item: TreeItemBase): void {
    output.renderControl(item._getExpanderControl());
  },

  getAriaRole: (): string => "treeitem",

  getAccessibilityState(item: TreeItemBase): AriaState {
    const state = ListItemBaseRenderer.getAccessibilityState.call(this, item);
    // Levels count from 0 in the binding but from 1 in ARIA, so a top-level row reports 1.
    return { ...state, level: (item.getLevel() ?? 0) + 1, expanded: item.getExpanded() };
  },
});

export default TreeItemBaseRenderer;
