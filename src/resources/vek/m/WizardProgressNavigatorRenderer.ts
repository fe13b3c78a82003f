/*
 * Draws the steps as an ordered list with an anchor in each item, but without the progress: the
 * navigator sets those attributes on the finished elements. It finds the items by the shared class
 * names and reads the anchor's title for labels and sheet entries.
 */
import type RenderManager from "vek/ui/core/RenderManager";
import getText from "./helpers/getText";
import WizardProgressNavigator from "./WizardProgressNavigator";

const WizardProgressNavigatorRenderer = {
  render(output: RenderManager, navigator: WizardProgressNavigator): void {
    const { STEP, ANCHOR } = WizardProgressNavigator.CLASSES;
    output.open("ol", {
      root: navigator,
      class: ["vekMWizardProgressNav", navigator.getVaryingStepCount() && "vekMWizardProgressNavVarying"],
      "aria-label": getText("WIZARD_STEPS"),
    });
    for (let index = 0; index < navigator.getStepCount(); index++) {
      // Either list may be shorter than the step count; such a step has no title, or shows its
      // number instead of an icon.
      const [title, icon] = [navigator.getStepTitles()[index], navigator.getStepIcons()[index]];
      output.open("li", { class: STEP }).open("a", { class: ANCHOR, role: "button", title });
      output.open("span", { class: `${ANCHOR}Circle`, "aria-hidden": true });
      if (icon) output.writeIcon(icon, [], { title: null });
      else output.writeEscaped(String(index + 1));
      output.close("span");
      if (title) output.write(" ").element("span", { class: `${ANCHOR}Title` }, title);
      output.close("a").close("li");
    }
    output.close("ol");
  },
};

export default WizardProgressNavigatorRenderer;
