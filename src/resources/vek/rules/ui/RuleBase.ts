import "./library";
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import Control from "vek/ui/core/Control";

interface RuleBase extends Declared<typeof RuleBase> {
  /** Checks the rule, and shows what is wrong with it. Each kind of rule brings its own. */
  validate(): void;
}

/** What all controls that edit a rule have. */
const RuleBase = defineClass("vek.rules.ui.RuleBase").extends(
  Control,
  {
    library: "vek.rules.ui",
    abstract: true,
    properties: {
      /** The path of the rule's record in the model. */
      bindingContextPath: { type: "string", defaultValue: "", group: "Misc" },
      /** The name of the model of the rules service; empty for the default model. */
      modelName: { type: "string", defaultValue: "", group: "Misc" },
      editable: { type: "boolean", defaultValue: true },
    },
    associations: { expressionLanguage: { type: "vek.rules.ui.services.ExpressionLanguage", multiple: false } },
  },
  {},
);

declare global {
  interface VekTypes {
    "vek.rules.ui.RuleBase": RuleBase;
  }
}

export default RuleBase;
