/*
 * Supplies the bar's part of the frame that BarInPageEnabler writes: the borrowed render calls
 * shouldAddIBarContext, decorateRootElement and renderBarContent on this object, in that order.
 * The content is three areas, left, middle and right, of which one that alone holds controls gets
 * the full width.
 */
import type Control from "vek/ui/core/Control";
import type RenderManager from "vek/ui/core/RenderManager";
import Device from "vek/ui/Device";
import type Bar from "./Bar";
import BarInPageEnabler from "./BarInPageEnabler";

type Sized = Control & { getWidth?(): string };

export default {
  render: BarInPageEnabler.prototype.render,

  shouldAddIBarContext: (): boolean => true,

  // Auto is treated as Content, giving vekMContent-CTX; a design named Header would give
  // vekMHeader-CTX.
  getContext: (bar: Bar): string => `vekM${bar.getDesign() === "Auto" ? "Content" : bar.getDesign()}-CTX`,

  decorateRootElement(output: RenderManager, bar: Bar): void {
    const isTranslucent = bar.getTranslucent() && (Device.support.touch || vek.util.simulateMobileOnDesktop);
    output.attributes({
      class: ["vekMBar", this.getContext(bar), isTranslucent && "vekMBarTranslucent", "vekMBar-CTX"],
    });
    bar._writeLandmarkInfo(output, bar);
  },

  renderBarContent(output: RenderManager, bar: Bar): void {
    const areas = [bar.getContentLeft(), bar.getContentMiddle(), bar.getContentRight()];
    const [left, middle, right] = areas;
    // True if the given area has controls and the two others have none. With lengths 0, 2 and 0
    // the middle is alone; with all three empty no area is. Arrays are compared by identity, so
    // the argument must come from areas.
    const isAlone = (area: Control[]) => areas.every((other) => other.length > 0 === (other === area));
    const renderArea = (name: string, controls: Control[], extraClass?: string | false) => {
      output.open("div", {
        id: `${bar.getId()}-Bar${name}`,
        class: [`vekMBar${name}`, "vekMBarContainer", extraClass],
        style: { width: isAlone(controls) && "100%" },
      });
      this.renderAllControls(controls, output, bar);
      output.close("div");
    };

    // The style sheet could tell by the styles within, but then each change of any style would have it look again.
    const isWide = isAlone(middle) || middle.some((control) => (control as Sized).getWidth?.() === "100%");
    renderArea("Left", left);
    output.open("div", { id: `${bar.getId()}-BarMiddle`, class: ["vekMBarMiddle", isWide && "vekMBarMiddleWide"] });
    // The flex box brings the id and class that renderArea would have given this place, so both
    // ways answer to the same selectors.
    if (!bar.getEnableFlexBox()) renderArea("PH", middle);
    else output.renderControl(bar._getFlexBox().toggleStyleClass("vekMBarFlexBoxWidth100", isAlone(middle)));
    output.close("div");
    renderArea("Right", right, output.getConfiguration().getRTL() && "vekMRTL");
  },

  renderAllControls(controls: Control[], output: RenderManager, _bar?: Bar): void {
    for (const control of controls) {
      // Done before the drawing, so that the class is already written with the control.
      BarInPageEnabler.addChildClassTo(control);
      output.renderControl(control);
    }
  },
};
