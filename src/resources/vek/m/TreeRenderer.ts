/*
 * Draws a tree as a list whose role is `tree`.
 */
import Renderer from "vek/ui/core/Renderer";
import ListBaseRenderer from "./ListBaseRenderer";

const TreeRenderer = Renderer.extend(ListBaseRenderer, { getAriaRole: (): string => "tree" });

export default TreeRenderer;
