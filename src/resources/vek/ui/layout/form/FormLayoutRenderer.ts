import type Control from "vek/ui/core/Control";
import type RenderManager from "vek/ui/core/RenderManager";
import type { AriaState } from "vek/ui/core/rendering/ariaState";
import type Title from "vek/ui/core/Title";
import Parameters from "vek/ui/core/theming/Parameters";
import type Form from "./Form";
import type FormContainer from "./FormContainer";
import type FormElement from "./FormElement";
import type FormLayout from "./FormLayout";
import titleIdOf from "./titleIdOf";

const themeLevel = (name: string) => Parameters.get(`vek.ui.layout.FormLayout:${name}`);

export default {
  render(output: RenderManager, layout: FormLayout): void {
    const form = layout._getForm();
    if (form) this.renderForm(output, layout, form);
  },

  getMainClass: (): string => "vekUiFormLayout",

  renderForm(output: RenderManager, layout: FormLayout, form: Form): void {
    const toolbar = form.getToolbar();
    const background = layout.getBackgroundDesign();
    output.open("div", {
      root: layout,
      class: [
        this.getMainClass(),
        toolbar && "vekUiFormToolbar",
        background !== "Transparent" && `vekUiFormBackgr${background}`,
      ],
    });
    if (toolbar) output.renderControl(toolbar);
    else this.renderTitle(output, form.getTitle(), undefined, false, themeLevel("vekUiFormTitleSize"), form.getId());
    this.renderContainers(output, layout, form);
    output.close("div");
  },

  renderContainers(output: RenderManager, layout: FormLayout, form: Form): void {
    for (const group of form._getVisibleContainers()) this.renderContainer(output, layout, group);
  },

  renderContainer(output: RenderManager, layout: FormLayout, group: FormContainer): void {
    output.open("section", {
      root: group,
      class: ["vekUiFormContainer", this.getHeaderClass(group)],
      title: group.getTooltip_AsString(),
      aria: this.getContainerState(group),
    });
    this.renderHeader(output, group);
    if (group.getExpandable()) {
      output.open("div", { id: `${group.getId()}-content`, style: { display: group._isCollapsed() && "none" } });
    }
    for (const row of group._getVisibleElements()) this.renderElement(output, layout, row);
    if (group.getExpandable()) output.close("div");
    output.close("section");
  },

  getHeaderClass(group: FormContainer): string | undefined {
    if (group.getToolbar()) return "vekUiFormContainerToolbar";
    return group.getTitle() ? "vekUiFormContainerTitle" : undefined;
  },

  getContainerState(group: FormContainer): AriaState {
    const toolbar = group.getToolbar();
    const given = group.getAriaLabelledBy().join(" ");
    // Beside a toolbar the title is not drawn, so it can't name the group.
    return { role: "form", labelledby: toolbar ? given || toolbar.getId() : (titleIdOf(group) ?? given) };
  },

  renderHeader(output: RenderManager, group: FormContainer): void {
    if (group.getToolbar()) output.renderControl(group.getToolbar());
    else this.renderTitle(output, group.getTitle(), group._oExpandButton, group.getExpandable(), "H4", group.getId());
  },

  renderElement(output: RenderManager, _layout: FormLayout, row: FormElement): void {
    output.open("div", { root: row, class: ["vekUiFormElement", row.getLabelControl() && "vekUiFormElementLbl"] });
    output.renderControls(row._getControls()).close("div");
  },

  renderTitle(
    output: RenderManager,
    title: Title | string | null | undefined,
    expander: Control | undefined,
    expandable: boolean,
    level: string | undefined,
    idPrefix: string,
  ): void {
    if (!title) return;
    const element = typeof title === "string" ? undefined : title;
    const ownLevel = element?.getLevel() !== "Auto" && element?.getLevel();
    const tag = ownLevel || level || themeLevel("vekUiFormSubTitleSize") || "H4";
    output.open(tag, {
      ...(element ? { root: element, title: element.getTooltip_AsString() } : { id: `${idPrefix}--title` }),
      class: ["vekUiFormTitle", `vekUiFormTitle${tag}`, element?.getEmphasized() && "vekUiFormTitleEmph"],
    });
    if (expandable) output.renderControl(expander);
    if (element?.getIcon()) {
      output.writeIcon(element.getIcon(), [], { id: `${element.getId()}-ico`, title: null, "aria-label": null });
    }
    output.writeEscaped(element ? element.getText() : (title as string), true).close(tag);
  },
};
