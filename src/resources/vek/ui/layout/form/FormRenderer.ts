import type RenderManager from "vek/ui/core/RenderManager";
import type { AriaState } from "vek/ui/core/rendering/ariaState";
import log from "vek.util.log";
import type Form from "./Form";
import FormHelper from "./FormHelper";
import titleIdOf from "./titleIdOf";

export default {
  render(output: RenderManager, form: Form): void {
    const toolbar = form.getToolbar();
    // The role "form" knows no read-only state.
    const aria: AriaState = { role: "form", readonly: null };
    if (!toolbar) aria.labelledby = { value: titleIdOf(form), append: true };
    else if (!form.getAriaLabelledBy()?.length) aria.labelledby = toolbar.getId();
    output.open("div", {
      root: form,
      class: ["vekUiForm", FormHelper.addFormClass(), form.getEditable() && "vekUiFormEdit vekUiFormEdit-CTX"],
      style: { width: form.getWidth() },
      title: form.getTooltip_AsString(),
      "data-vek-ui-customfastnavgroup": "true",
      aria,
    });
    if (!form.getLayout()) log.warning(`Form "${form.getId()}" - Layout missing!`, "Renderer", "Form");
    output.renderControl(form.getLayout()).close("div");
  },
};
