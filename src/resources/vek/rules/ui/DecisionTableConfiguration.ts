/*
 * Keeps the options for decision tables in an element and reports each setting of them. The three
 * setters share _change, which stores the value and then fires a change event with the property's
 * name and value, so a listener can treat all options alike.
 */
import "./library";
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import Element from "vek/ui/core/Element";

interface DecisionTableConfiguration extends Declared<typeof DecisionTableConfiguration> {}

/** How the decision tables of a rule builder are set up. */
const DecisionTableConfiguration = defineClass("vek.rules.ui.DecisionTableConfiguration").extends(
  Element,
  {
    library: "vek.rules.ui",
    properties: {
      cellFormat: { type: "vek.rules.ui.DecisionTableCellFormat", defaultValue: "BOTH" },
      /** Those that the settings offer. A new table gets the first. */
      hitPolicies: { type: "vek.rules.ui.RuleHitPolicy[]", defaultValue: ["FM", "AM"] },
      enableSettings: { type: "boolean", defaultValue: true },
    },
    events: { change: { parameters: { name: { type: "string" }, value: { type: "any" } } } },
  },
  {
    setCellFormat(format?: VekTypes["vek.rules.ui.DecisionTableCellFormat"] | null) {
      return this._change("cellFormat", format);
    },

    setHitPolicies(policies?: VekTypes["vek.rules.ui.RuleHitPolicy"][] | null) {
      return this._change("hitPolicies", policies);
    },

    setEnableSettings(enable?: boolean | null) {
      return this._change("enableSettings", enable);
    },

    // Fires even when the value is the same as before, so listeners must bear repeated news. The
    // value is read back from the property, so they get what is stored and not the raw argument.
    // Storing asks for no drawing; showing the change is up to the listeners.
    _change<This>(this: This, name: string, value: unknown): This {
      const configuration = this as DecisionTableConfiguration;
      configuration.setProperty(name, value, true);
      configuration.fireChange({ name, value: configuration.getProperty(name) });
      return this;
    },
  },
);

declare global {
  interface VekTypes {
    "vek.rules.ui.DecisionTableConfiguration": DecisionTableConfiguration;
  }
}

export default DecisionTableConfiguration;
