/*
 * Extends the base text field with a description, a value help icon, suggestions and input types.
 * It only fills hooks, which `InputBaseRenderer.render` calls in its own order. Where it builds on
 * a base method, it calls that with its own `this`, so that further overrides still count. The ids
 * it lists for screen readers belong partly to elements written in `writeInnerContent`.
 */
import Renderer from "vek/ui/core/Renderer";
import type RenderManager from "vek/ui/core/RenderManager";
import type { AriaState } from "vek/ui/core/rendering/ariaState";
import type Input from "./Input";
import InputBaseRenderer from "./InputBaseRenderer";
import screenKeyboard from "./input/screenKeyboard";

/**
 * Suggestions count only while the user can change the value; several hooks share this test so
 * that attributes, ids and elements agree.
 */
const suggests = (input: Input) => input.getShowSuggestion() && input._isChangeable();
/**
 * Joins the ids that apply: `idList("f1-describedby", false, undefined)` gives "f1-describedby",
 * and with none left the result is an empty string.
 */
const idList = (...ids: (string | false | undefined)[]) => ids.filter(Boolean).join(" ");

function addFieldWidth(output: RenderManager, input: Input): void {
  // The description stands beside the input, so the input gives up part of the width, half of it
  // by default. The placeholder label uses the same function and so stays as wide as the input.
  if (input.getDescription()) output.addStyle("width", input.getFieldWidth() || "50%");
}

const InputRenderer = Renderer.extend(InputBaseRenderer, {
  addOuterClasses(output: RenderManager, input: Input): void {
    output
      .addClass("vekMInput")
      .addClass(input._oValueHelp.isOffered && "vekMInputVH")
      .addClass(input._oValueHelp.isOnlyWay && "vekMInputVHO")
      .addClass(input.getDescription() && "vekMInputDescription");
  },

  writeInnerAttributes(output: RenderManager, input: Input): void {
    const isNumber = input.getType() === "Number";
    // Typing is blocked for a disabled password field, for suggestions that are shown in a dialog,
    // and where the value help is the only way to enter a value.
    const takesNoTyping =
      (!input.getEnabled() && input.getType() === "Password") ||
      (suggests(input) && input._bUseDialog) ||
      input._oValueHelp.isOnlyWay;
    output.attributes({
      // The browser's own number field reads by the browser's language, not by the app's.
      type: isNumber ? "text" : input.getType().toLowerCase(),
      inputmode: isNumber ? "decimal" : input.getType() === "Text" && screenKeyboard(input),
      readonly: takesNoTyping && "readonly",
      // The browser's own list would cover the suggestions.
      autocomplete: suggests(input) && "off",
    });
  },

  writeInnerValue(output: RenderManager, input: Input): void {
    output.writeAttributeEscaped("value", input._getInputValue(input.getValue()));
  },

  addInnerStyles: addFieldWidth,
  addPlaceholderStyles: addFieldWidth,

  writeInnerContent(output: RenderManager, input: Input): void {
    const description = input.getDescription();
    if (description) output.open("span", { id: `${input.getId()}-Descr`, class: "vekMInputDescriptionText" });
    // The icon is written inside the description's span if there is one, otherwise straight into
    // the outer div. The span must therefore stay open until after this call.
    this.writeValueHelpIcon(output, input);
    if (description) output.writeEscaped(description).close("span");
    if (suggests(input) && output.getConfiguration().getAccessibility()) {
      // Starts out empty. As a polite live region, it has text put into it later read out without
      // interrupting; `getAriaDescribedBy` names the same id.
      const id = `${input.getId()}-SuggDescr`;
      output.element("span", { id, class: "vekUiInvisibleText", role: "status", "aria-live": "polite" });
    }
  },

  writeValueHelpIcon(output: RenderManager, input: Input): void {
    if (!input._oValueHelp.isOffered) return;
    // With -1 the icon's box is left out of the tab order but can still take the focus from script
    // or a press.
    output.open("div", { class: "vekMInputValHelp", tabindex: -1 });
    output.renderControl(input._getValueHelpIcon()).close("div");
  },

  getAriaLabelledBy(input: Input): string {
    const own = input.getDescription() && `${input.getId()}-Descr`;
    // The base yields undefined when there is no placeholder; `idList` drops it, and the
    // description's id then stands alone.
    return idList(InputBaseRenderer.getAriaLabelledBy.call(this, input), own);
  },

  getAriaDescribedBy(input: Input): string {
    return idList(
      InputBaseRenderer.getAriaDescribedBy.call(this, input),
      input._oValueHelp.isOffered && input._sAriaValueHelpLabelId,
      input._oValueHelp.isOnlyWay && input._sAriaInputDisabledLabelId,
      suggests(input) && `${input.getId()}-SuggDescr`,
    );
  },

  // An empty role makes the base leave the attribute out, so the role that the browser gives the
  // input element applies.
  getAriaRole: (_input: Input): string | undefined => "",

  getAccessibilityState(input: Input): AriaState {
    const state = InputBaseRenderer.getAccessibilityState.call(this, input);
    return suggests(input) ? { ...state, autocomplete: "list" } : state;
  },
});

export default InputRenderer;
