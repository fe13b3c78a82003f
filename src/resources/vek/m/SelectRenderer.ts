/*
 * Draws a select as a div that holds the label with the selected text, then an icon or an arrow,
 * and on demand the list and a form input. The root's classes, attributes and ARIA state must all
 * be written before openEnd, which completes its tag; the parts follow as children. Class names
 * are put together from CSS_CLASS and the select's type or value state, so a new type or state
 * also needs its style rules.
 */
import Renderer from "vek/ui/core/Renderer";
import type RenderManager from "vek/ui/core/RenderManager";
import Device from "vek/ui/Device";
import dirOf from "./helpers/dirOf";
import type Select from "./Select";

/**
 * The text with the most characters need not be the widest on the screen, so several candidates
 * are kept.
 */
const MEASURED_TEXTS = 5;

const SelectRenderer = {
  CSS_CLASS: "vekMSlt",

  render(output: RenderManager, select: Select): void {
    const { CSS_CLASS } = this;
    const isEnabled = select.getEnabled();
    const adjusts = select.getAutoAdjustWidth();
    const isIcon = select.getType() === "IconOnly";

    output.openStart("div");
    this.addClass(output, select);
    output.attributes({
      root: select,
      class: [
        CSS_CLASS,
        CSS_CLASS + select.getType(),
        !isEnabled && `${CSS_CLASS}Disabled`,
        adjusts && `${CSS_CLASS}AutoAdjustedWidth`,
        select.getIcon() && `${CSS_CLASS}WithIcon`,
        isEnabled && Device.system.desktop && `${CSS_CLASS}Hoverable`,
        `${CSS_CLASS}WithArrow`,
      ],
      style: { width: !adjusts && select.getWidth(), "max-width": select.getMaxWidth() },
      title: select._getTitle() || null,
      tabindex: isEnabled && 0,
      "data-vek-ui-longest": !adjusts && !isIcon && select.getWidth() === "auto" && longestTexts(select),
    });
    if (select.getValueState() !== "None") this.addValueStateClasses(output, select);
    this.writeAccessibilityState(output, select);
    output.openEnd();

    this.renderLabel(output, select);
    if (isIcon) this.renderIcon(output, select);
    else this.renderArrow(output, select);
    // The select itself decides whether its list is drawn inside the root.
    if (select._isShadowListRequired()) output.renderControl(select.getList());
    if (select.getName()) this.renderInput(output, select);
    output.close("div");
  },

  // An empty hook, called while the root tag is open, so that a renderer built on this one can add
  // classes there.
  addClass(_output: RenderManager, _select: Select): void {},

  // For the state "Error" this adds vekMSltState and vekMSltError. The caller leaves out "None".
  addValueStateClasses(output: RenderManager, select: Select): void {
    output.addClass(`${this.CSS_CLASS}State`).addClass(this.CSS_CLASS + select.getValueState());
  },

  getAriaRole(select: Select): string {
    return select.getType() === "IconOnly" ? "button" : "combobox";
  },

  // The id in `labelledby` is the one renderLabel gives to its element; the two must be changed
  // together.
  writeAccessibilityState(output: RenderManager, select: Select): void {
    output.writeAccessibilityState(select, {
      role: this.getAriaRole(select),
      haspopup: "listbox",
      expanded: select.isOpen(),
      live: "polite",
      invalid: select.getValueState() === "Error" || undefined,
      labelledby: { value: `${select.getId()}-label`, append: true },
    });
  },

  // Drawn for "IconOnly" too, with a class that hides the text from view, because the root's ARIA
  // state refers to this element.
  renderLabel(output: RenderManager, select: Select): void {
    const name = `${this.CSS_CLASS}Label`;
    const state = select.getValueState();
    output.open("label", {
      id: `${select.getId()}-label`,
      for: select.getId(),
      class: [
        name,
        state !== "None" && [`${name}State`, name + state],
        select.getType() === "IconOnly" && "vekUiPseudoInvisibleText",
      ],
      dir: dirOf(select),
      style: { "text-align": Renderer.getTextAlign(select.getTextAlign(), select.getTextDirection()) },
    });
    output.writeEscaped(select._getSelectedItemText()).close("label");
  },

  renderArrow(output: RenderManager, select: Select): void {
    const name = `${this.CSS_CLASS}Arrow`;
    const hasState = select.getValueState() !== "None";
    output.element("span", { id: `${select.getId()}-arrow`, class: [name, hasState && `${name}State`] });
  },

  // The label already carries the text, so the icon has no title or label of its own and is hidden
  // from screen readers.
  renderIcon(output: RenderManager, select: Select): void {
    output.writeIcon(select.getIcon(), `${this.CSS_CLASS}Icon`, {
      id: `${select.getId()}-icon`,
      title: null,
      "aria-label": null,
      "aria-hidden": true,
    });
  },

  // Lets a surrounding HTML form submit the selected key under the select's name. Browsers leave
  // disabled inputs out of a submission, and tabindex -1 keeps this one out of the tab order.
  renderInput(output: RenderManager, select: Select): void {
    output.element("input", {
      id: `${select.getId()}-input`,
      class: `${this.CSS_CLASS}Input`,
      "aria-hidden": true,
      tabindex: -1,
      disabled: !select.getEnabled() && "disabled",
      name: select.getName(),
      value: select.getSelectedKey(),
    });
  },
};

/** One to a line. The select takes its width from them, and so keeps it when the selection changes. */
function longestTexts(select: Select): string {
  // map makes a new array, so sorting it leaves the order of the items alone. Texts of 3, 9 and 5
  // characters come out as 9, 5, 3; beyond five, the shortest are dropped.
  const texts = select.getItems().map((item) => item.getText());
  return texts
    .sort((first, second) => second.length - first.length)
    .slice(0, MEASURED_TEXTS)
    .join("\n");
}

export default SelectRenderer;
