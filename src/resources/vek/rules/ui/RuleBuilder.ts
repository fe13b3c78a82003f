import ComboBox from "vek/m/ComboBox";
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import Control from "vek/ui/core/Control";
import Item from "vek/ui/core/Item";
import JSONModel from "vek/ui/model/json/JSONModel";
import DecisionTable from "./DecisionTable";
import DecisionTableConfiguration from "./DecisionTableConfiguration";
import getText from "./getText";
import library from "./library";
import type RuleBase from "./RuleBase";
import type ExpressionLanguage from "./services/ExpressionLanguage";

interface RuleBuilder extends Declared<typeof RuleBuilder> {
  /** Hands the builder's settings to the rule control. */
  _internalModel: JSONModel;
  needRebind: boolean;
  needCreateDisplayedControl: boolean;
}

const { RuleType } = library;
const MODEL = "ruleBuilderInternalModel";
const CONFIGURED = ["cellFormat", "enableSettings", "hitPolicies"] as const;

/** Edits one rule of a rules service, with the control for its type. */
const RuleBuilder = defineClass("vek.rules.ui.RuleBuilder").extends(
  Control,
  {
    library: "vek.rules.ui",
    properties: {
      /** With several the user chooses. Only decision tables can be edited. */
      types: { type: "vek.rules.ui.RuleType[]", defaultValue: ["DT", "RS", "TR"] },
      /** The path of the rule's record in the model. */
      bindingContextPath: { type: "string", group: "Misc" },
      /** The name of the model of the rules service; empty for the default model. */
      modelName: { type: "string", defaultValue: "", group: "Misc" },
      editable: { type: "boolean", defaultValue: true },
    },
    aggregations: {
      _ruleTypeSelector: { type: "vek.m.ComboBox", multiple: false, visibility: "hidden" },
      _rule: { type: "vek.rules.ui.RuleBase", multiple: false, visibility: "hidden" },
      decisionTableConfiguration: { type: "vek.rules.ui.DecisionTableConfiguration", multiple: false },
    },
    associations: { expressionLanguage: { type: "vek.rules.ui.services.ExpressionLanguage", multiple: false } },
  },
  {
    init() {
      this.needCreateDisplayedControl = this.needRebind = true;
      this._internalModel = new JSONModel({ editable: true, decisionTableConfiguration: {} });
      this._internalModel.setDefaultBindingMode("OneWay");
      this.setModel(this._internalModel, MODEL);
    },

    /** A copy gets the models of its original, the internal one too. */
    clone<This>(this: This, ...args: Parameters<Control["clone"]>): This {
      const copy = Control.prototype.clone.apply(this as RuleBuilder, args) as RuleBuilder;
      return copy.setModel(copy._internalModel, MODEL) as This;
    },

    onBeforeRendering() {
      const types = this.getTypes();
      if (types.length < 2) this.destroyAggregation("_ruleTypeSelector", true);
      else if (!this.getAggregation("_ruleTypeSelector")) this._createRuleTypeSelector();
      if (!this.needRebind) return;
      this.needRebind = false;

      const [name, path] = [this.getModelName() || undefined, this.getBindingContextPath()];
      this.setBindingContext(path ? this.getModel(name)?.getContext(path) : null, name);
      if (!this.needCreateDisplayedControl || types.length !== 1) return;
      this.needCreateDisplayedControl = false;
      this._createDisplayedControl(types[0]);
    },

    /** Checks the rule, and shows what is wrong with it. */
    validate(): void {
      this._getRule()?.validate();
    },

    setEditable(editable?: boolean | null) {
      this.setProperty("editable", editable, true);
      this._internalModel.setProperty("/editable", this.getEditable());
      return this;
    },

    setBindingContextPath(path?: string | null) {
      return this._setPlace("bindingContextPath", path);
    },

    setModelName(name?: string | null) {
      return this._setPlace("modelName", name);
    },

    _setPlace<This>(this: This, name: string, value?: string | null): This {
      const builder = this as RuleBuilder;
      builder.needRebind = true;
      builder.setProperty(name, value);
      builder._internalModel.setProperty(`/${name}`, builder.getProperty(name));
      return this;
    },

    setExpressionLanguage(language?: ExpressionLanguage | string | null) {
      this._getRule()?.setExpressionLanguage(language);
      return this.setAssociation("expressionLanguage", language, true);
    },

    setDecisionTableConfiguration(configuration?: DecisionTableConfiguration | null) {
      const wiring = this.lifetime.renew("configuration");
      const follow = () => {
        const held = this.getDecisionTableConfiguration();
        for (const name of CONFIGURED) this._setDecisionTableConfigurationProperty(name, held?.getProperty(name));
      };
      this.setAggregation("decisionTableConfiguration", configuration, true);
      configuration?.attachChange(follow);
      wiring.own(() => configuration?.detachChange(follow));
      follow();
      return this;
    },

    _setDecisionTableConfigurationProperty(name: string, value: unknown): void {
      this._internalModel.setProperty(`/decisionTableConfiguration/${name}`, value);
    },

    _getRule(): RuleBase | null {
      return this.getAggregation("_rule") as RuleBase | null;
    },

    _createRuleTypeSelector(): void {
      const template = new Item({ key: "{ruleTypes>key}", text: "{ruleTypes>text}" });
      const selector: ComboBox = new ComboBox({
        width: "25%",
        placeholder: getText("ruleType"),
        items: { path: "ruleTypes>/items", template, templateShareable: false },
        change: () => {
          this._createDisplayedControl(selector.getSelectedKey());
          this.invalidate();
        },
      });
      const items = [{ key: RuleType.DecisionTable, text: getText("decisionTable") }];
      this.setAggregation("_ruleTypeSelector", selector.setModel(new JSONModel({ items }), "ruleTypes"), true);
    },

    _createDisplayedControl(type: string): void {
      const makers: Record<string, (() => RuleBase | null) | undefined> = {
        [RuleType.DecisionTable]: () => this._createDecisionTable(),
        [RuleType.Ruleset]: () => this._createRuleset(),
        [RuleType.TextRule]: () => this._createTextRule(),
      };
      this.destroyAggregation("_rule", true);
      this.setAggregation("_rule", makers[type]?.(), true);
    },

    _createDecisionTable(): RuleBase {
      if (!this.getDecisionTableConfiguration()) this.setDecisionTableConfiguration(new DecisionTableConfiguration());
      const table = new DecisionTable({ expressionLanguage: this.getExpressionLanguage() });
      for (const name of ["bindingContextPath", "modelName", "editable"] as const) {
        table.bindProperty(name, `${MODEL}>/${name}`);
      }
      for (const name of CONFIGURED) table.bindProperty(name, `${MODEL}>/decisionTableConfiguration/${name}`);
      return table;
    },

    _createRuleset: (): RuleBase | null => null,
    _createTextRule: (): RuleBase | null => null,
  },
);

declare global {
  interface VekTypes {
    "vek.rules.ui.RuleBuilder": RuleBuilder;
  }
}

export default RuleBuilder;
