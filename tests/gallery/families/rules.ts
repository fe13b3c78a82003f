/*
 * Builds two gallery samples for business rules: the rule builder, run as a sample app, and a
 * column of expression editors. The editors share one expression language, which describes a
 * single data object called order.
 */
import Label from "vek/m/Label";
import ExpressionAdvanced from "vek/rules/ui/ExpressionAdvanced";
import ExpressionLanguage from "vek/rules/ui/services/ExpressionLanguage";
import type { Sample } from "../page";
import { sampleApp } from "../sampleApp";

/**
 * Maps attribute names to their types. The expressions below refer to these names, so renaming one
 * here means changing them too.
 */
const attributes = { value: "Number", category: "String", deliveryDate: "Date", deliveryTerms: "String" };

export default function rules(): Sample[] {
  const language = new ExpressionLanguage();
  const Attributes = Object.entries(attributes).map(([Name, BusinessDataType]) => ({ Name, BusinessDataType }));
  // Filled before an editor is made, because the editors validate on load and need the vocabulary
  // by then.
  language.setData({ Id: "gallery", DataObjects: [{ Id: "1", Name: "order", Usage: "DBCTX", Attributes }] });
  // Returns label and editor as a pair, which callers spread into the flat list of controls. Extra
  // settings come last and can override the defaults, validateOnLoad included.
  const field = (text: string, value: string, more = {}) => {
    const editor = new ExpressionAdvanced({ value, expressionLanguage: language, validateOnLoad: true, ...more });
    return [new Label({ text, labelFor: editor }), editor];
  };
  return [
    {
      title: "Rule builder",
      layout: "edge",
      height: "62rem",
      controls: [sampleApp("Purchasing rules", "launchpad.apps.rules")],
    },
    {
      title: "Expression editor",
      layout: "column",
      controls: [
        ...field("Discount", "(value of the order - 1000) * 0.02", { type: "Number" }),
        ...field("Is blocked when", "category of the order is equal to 'Services' and vallue of the order > 5000"),
        ...field("Is late when", "deliveryDate of the order is before"),
        ...field("Is urgent when", "", { placeholder: "Never" }),
        ...field("Applies when (read-only)", "deliveryDate of the order is after today", { editable: false }),
      ],
    },
  ];
}
