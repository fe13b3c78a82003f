/*
 * Draws the number, its unit and a hidden text for the state inside one div. The parts are
 * separate methods called through this, so each can be replaced or, like the hidden text, called
 * from outside a full drawing. The control's setState does that, and so depends on the id and the
 * class names used here.
 */
import Renderer from "vek/ui/core/Renderer";
import type RenderManager from "vek/ui/core/RenderManager";
import dirOf from "./helpers/dirOf";
import stateText from "./helpers/stateText";
import type ObjectNumber from "./ObjectNumber";

const ObjectNumberRenderer = {
  render(output: RenderManager, number: ObjectNumber): void {
    const state = number.getState();
    output.open("div", {
      root: number,
      class: [
        "vekMObjectNumber",
        number._sCSSPrefixObjNumberStatus + state,
        number.getEmphasized() && "vekMObjectNumberEmph",
      ],
      style: { "text-align": Renderer.getTextAlign(number.getTextAlign(), number.getTextDirection()) },
      title: number.getTooltip_AsString(),
      dir: dirOf(number),
      aria: { labelledby: state === "None" ? null : `${number.getId()}-state`, describedby: null },
    });
    this.renderText(output, number);
    output.write("  ");
    this.renderUnit(output, number);
    this.renderHiddenARIAElement(output, number);
    output.close("div");
  },

  renderText(output: RenderManager, number: ObjectNumber): void {
    output.element("span", { class: "vekMObjectNumberText" }, number.getNumber());
  },

  renderUnit(output: RenderManager, number: ObjectNumber): void {
    // The unit wins over the older numberUnit, the same choice as in getAccessibilityInfo.
    output.element("span", { class: "vekMObjectNumberUnit" }, number.getUnit() || number.getNumberUnit());
  },

  // Also called by setState with a render manager of its own, so it must write the span alone and
  // rely on nothing written before it. The span is hidden from reading in place but can still
  // serve as a label by its id.
  renderHiddenARIAElement(output: RenderManager, number: ObjectNumber): void {
    if (number.getState() === "None") return;
    const text = stateText(number.getState());
    output.element("span", { id: `${number.getId()}-state`, class: "vekUiInvisibleText", "aria-hidden": true }, text);
  },
};

export default ObjectNumberRenderer;
