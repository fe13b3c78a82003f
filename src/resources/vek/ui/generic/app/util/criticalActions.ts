import MessageBox from "vek/m/MessageBox";
import describeProperty from "vek/ui/comp/metadata/describeProperty";
import isSet from "vek/ui/comp/metadata/isSet";
import NumberFormat from "vek/ui/core/format/NumberFormat";
import type Context from "vek/ui/model/Context";
import type { FunctionImport, Property } from "vek/ui/model/odata/metadata/schema";
import type ODataModel from "vek/ui/model/odata/v2/ODataModel";
import getText from "../getText";
import Documents from "../transaction/Documents";

/** What a service calls critical is done only once the user has agreed, and knows to which records and for how much. */
const criticalActions = {
  includes: (action: FunctionImport): boolean => isSet(action["com.vek.vocabularies.Common.v1.IsActionCritical"]),

  /** @returns Whether the user agrees. */
  async ask(label: string, contexts: Context[] = [], sClass = ""): Promise<boolean> {
    const text = criticalActions.questionFor(label, contexts);
    return "OK" === (await new Promise((onClose) => MessageBox.confirm(text, { title: label, sClass, onClose })));
  },

  /** "Approve PO-20391 for 276,960.00 DKK?" Several records follow the question, a line each. */
  questionFor(label: string, contexts: Context[]): string {
    const records = contexts.map(describe);
    if (records.length === 1) return getText("ACTION_CONFIRM_RECORD", [label, records[0]]);
    return [getText("ACTION_CONFIRM", [label]), ...records].join("\n");
  },
};

function describe(context: Context): string {
  const [model, path] = [context.getModel() as ODataModel, context.getPath()];
  const name = Documents.of(model).nameOf(path.slice(1));
  const amount = amountOf(model, path);
  return amount ? getText("RECORD_WITH_AMOUNT", [name, amount]) : name;
}

/** The first that the record has in a currency. */
function amountOf(model: ODataModel, path: string): string | undefined {
  const meta = model.getMetaModel();
  const set = meta.getODataEntitySet(path.slice(1).split("(")[0]);
  const properties: Property[] = meta.getODataEntityType(set?.entityType ?? "")?.property ?? [];
  const record = model.getProperty(path) ?? {};
  for (const { name, unitPath = "" } of properties.map(describeProperty)) {
    const [amount, unit] = [record[name], record[unitPath]];
    if (amount == null || !Intl.supportedValuesOf("currency").includes(unit)) continue;
    return `${NumberFormat.getCurrencyInstance({ showMeasure: false }).format(amount, unit)} ${unit}`;
  }
}

export default criticalActions;
