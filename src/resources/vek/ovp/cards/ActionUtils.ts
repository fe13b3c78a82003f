import SmartField from "vek/ui/comp/smartfield/SmartField";
import SmartLabel from "vek/ui/comp/smartfield/SmartLabel";
import seenRecords from "vek/ui/generic/app/util/seenRecords";
import SimpleForm from "vek/ui/layout/form/SimpleForm";
import type Context from "vek/ui/model/Context";
import type JSONModel from "vek/ui/model/json/JSONModel";
import type { EntityType, FunctionImport, Property } from "vek/ui/model/odata/metadata/schema";
import type ODataMetaModel from "vek/ui/model/odata/ODataMetaModel";
import type ODataModel from "vek/ui/model/odata/v2/ODataModel";
import lookup from "./annotations/lookup";

export interface ActionInfo {
  oContext: Context;
  /** Of the item as the user has seen it. */
  eTag?: string;
  sFunctionImportPath: string;
  sFunctionLabel: string;
  oFunctionImport: FunctionImport;
  /** The parameters' first values, by name. */
  parameterData: Record<string, unknown>;
  /** Copies of the parameters' records, completed by label, `isKey` and `nullable`. */
  allParameters: Property[];
}

const LABELS = ["com.vek.vocabularies.Common.v1.Label", "vek:label"];
const FORMATS = ["vek:display-format", "precision", "scale"];

/** Prepares the call of a function import for one of a card's items. */
const ActionUtils = {
  /** Nothing if the service has no such function import. @param record Its `action` is "Container/Name". */
  getActionInfo(
    item: Context,
    record: { action?: string; label?: string | null },
    entityType?: EntityType,
  ): ActionInfo | undefined {
    const { action = "", label } = record;
    const metaModel = (item.getModel() as ODataModel).getMetaModel();
    const functionImport: FunctionImport | null = metaModel.getODataFunctionImport(action.split("/")[1] ?? action);
    if (!functionImport) return undefined;
    const keys = ActionUtils._getKeyProperties(entityType);
    const allParameters = (functionImport.parameter ?? []).map((shared) => {
      const parameter = { nullable: true, ...shared, isKey: Object.hasOwn(keys, shared.name) };
      ActionUtils._addParamLabel(parameter, entityType, metaModel);
      ActionUtils._addParamFormat(parameter, entityType, metaModel);
      return parameter;
    });
    return {
      oContext: item,
      sFunctionImportPath: action,
      sFunctionLabel: label ?? functionImport.name,
      oFunctionImport: functionImport,
      allParameters,
      ...ActionUtils.look(item, allParameters),
    };
  },

  /** What the user sees of the item is what he decides by, until he is shown it anew. */
  look(item: Context, parameters: Property[]): Pick<ActionInfo, "eTag" | "parameterData"> {
    const entity = item.getObject() ?? {};
    const firstValue = ({ name, type }: Property) =>
      Object.hasOwn(entity, name) ? entity[name] : type === "Edm.String" ? "" : null;
    const parameterData = Object.fromEntries(parameters.map((parameter) => [parameter.name, firstValue(parameter)]));
    return { eTag: seenRecords.eTagOf(item), parameterData };
  },

  _getKeyProperties: (entityType?: EntityType): Record<string, true> =>
    Object.fromEntries((entityType?.key?.propertyRef ?? []).map(({ name }) => [name, true])),

  /** A parameter without a label annotation takes the label of the property that it is named after. */
  _addParamLabel(parameter: Property, entityType: EntityType | undefined, metaModel: ODataMetaModel): void {
    if (!entityType || parameter[LABELS[0]]) return;
    const property: Property | null = metaModel.getODataProperty(entityType, parameter.name);
    const term = LABELS.find((name) => property?.[name]);
    if (term) parameter[term] = property?.[term];
  },

  /** A day stays a day, and an amount keeps its decimals, where the parameter is named after such a property. */
  _addParamFormat(parameter: Property, entityType: EntityType | undefined, metaModel: ODataMetaModel): void {
    const property: Property | null = entityType ? metaModel.getODataProperty(entityType, parameter.name) : null;
    if (property?.type !== parameter.type) return;
    for (const name of FORMATS) parameter[name] ??= property?.[name];
  },

  /** The fields are bound to a JSON model over the parameters' values, and take them as the parameters' types do. */
  buildParametersForm({ allParameters }: ActionInfo, onChange: () => void): SimpleForm {
    const form = new SimpleForm({ editable: true });
    for (const parameter of allParameters) {
      const { name, isKey } = parameter;
      const mandatory = ActionUtils._isMandatoryParameter(parameter);
      const field = new SmartField({
        value: { path: `/${name}` },
        mandatory,
        editable: !isKey,
        change: onChange,
      });
      field.data("configdata", { configdata: { property: { property: parameter, typePath: name } } });
      const label = new SmartLabel({ required: mandatory && !isKey, labelFor: field });
      form.addContent(label.setText(lookup.labelOf(parameter) ?? name)).addContent(field);
    }
    return form;
  },

  getParameters: (model: JSONModel, functionImport: FunctionImport): Record<string, unknown> =>
    ActionUtils._validateParametersValue(model, functionImport).preparedParameterData,

  mandatoryParamsMissing: (model: JSONModel, functionImport: FunctionImport): boolean =>
    ActionUtils._validateParametersValue(model, functionImport).missingMandatoryParameters.length > 0,

  _validateParametersValue(
    model: JSONModel,
    functionImport: FunctionImport,
  ): { preparedParameterData: Record<string, unknown>; missingMandatoryParameters: Property[] } {
    const data: Record<string, unknown> = model.getProperty("/");
    const preparedParameterData: Record<string, unknown> = {};
    const missingMandatoryParameters: Property[] = [];
    for (const parameter of functionImport.parameter ?? []) {
      const { name, type } = parameter;
      if (!Object.hasOwn(data, name)) throw new Error(`Unknown parameter: ${name}`);
      if ((data[name] ?? "") !== "") preparedParameterData[name] = data[name];
      else if (!ActionUtils._isMandatoryParameter(parameter)) continue;
      else if (type === "Edm.Boolean") preparedParameterData[name] = false;
      else missingMandatoryParameters.push(parameter);
    }
    return { preparedParameterData, missingMandatoryParameters };
  },

  _isMandatoryParameter: ({ nullable = true }: Partial<Property>): boolean => !ActionUtils._toBoolean(nullable),

  _toBoolean: (value: unknown): boolean => (typeof value === "string" ? !/^(false| ?)$/i.test(value) : Boolean(value)),
};

export default ActionUtils;
