/*
 * Draws a simple form as a `div` with the form's width and tooltip, and leaves the content to the
 * inner form control.
 */
import type RenderManager from "vek/ui/core/RenderManager";
import type SimpleForm from "./SimpleForm";

export default {
  render(output: RenderManager, form: SimpleForm): void {
    const style = { width: form.getWidth() };
    output.open("div", { root: form, class: "vekUiSimpleForm", style, title: form.getTooltip_AsString() });
    output.renderControl(form._getForm()).close("div");
  },
};
