import Renderer from "vek/ui/core/Renderer";
import type RenderManager from "vek/ui/core/RenderManager";
import type { AriaState } from "vek/ui/core/rendering/ariaState";
import dirOf from "./helpers/dirOf";
import ListItemBaseRenderer from "./ListItemBaseRenderer";
import type StandardListItem from "./StandardListItem";

const StandardListItemRenderer = Renderer.extend(ListItemBaseRenderer, {
  renderLIAttributes(output: RenderManager, item: StandardListItem): void {
    const [icon, isInset] = [item.getIcon(), item.getIconInset()];
    output.addClass("vekMSLI").addClass(icon && "vekMSLIIcon");
    if (!isInset) output.addClass("vekMSLIIconThumb");
    if (hasSecondLine(item)) output.addClass(icon ? isInset && "vekMSLIDescIcon" : "vekMSLIDescNoIcon");
    if (icon && !item.getDescription()) output.addClass("vekMSLINoDescIcon");
    if (item.getType().startsWith("Detail")) output.addClass("vekMSLIDetail");
  },

  renderLIContent(output: RenderManager, item: StandardListItem): void {
    const [title, dir] = [item.getTitle(), dirOf(item.getTitleTextDirection())];
    if (item.getIcon()) output.renderControl(item._getImage());
    if (title && hasSecondLine(item)) {
      output.write('<div class="vekMSLIDiv"><div class="vekMSLITitleDiv">');
      output.element("div", { class: "vekMSLITitle", dir }, title);
      output.write('</div><div class="vekMSLIDescriptionDiv"><div class="vekMSLIDescription">');
      output.writeEscaped(item.getDescription() || "\u00a0").close("div");
      renderInfo(output, item);
      output.write("</div></div>");
    } else {
      output.write('<div class="vekMSLIDiv vekMSLITitleDiv">');
      output.element("div", { class: "vekMSLITitleOnly", dir }, title);
      renderInfo(output, item);
      output.write('</div><div class="vekMSLIDescriptionDiv"></div>');
    }
  },

  getAriaDescribedBy(item: StandardListItem): string {
    const base = ListItemBaseRenderer.getAriaDescribedBy(item);
    if (item.getInfoState() === "None" || !item.getInfo()) return base;
    return `${this.getAriaAnnouncement(`STATE_${item.getInfoState().toUpperCase()}`)} ${base}`;
  },

  getAccessibilityState(item: StandardListItem): AriaState {
    const state = ListItemBaseRenderer.getAccessibilityState.call(this, item);
    if (item.getInfoState() === "Error" && item.getInfo()) state.invalid = true;
    return state;
  },
});

const hasSecondLine = (item: StandardListItem) => Boolean(item.getDescription()) || !item.getAdaptTitleSize();

function renderInfo(output: RenderManager, item: StandardListItem): void {
  if (!item.getInfo()) return;
  const dir = dirOf(item.getInfoTextDirection());
  const classes = `vekMSLIInfo vekMSLIInfo${item.getInfoState()}`;
  output.element("div", { id: `${item.getId()}-info`, class: classes, dir }, item.getInfo());
}

export default StandardListItemRenderer;
