import log from "vek.util.log";
import plainObjects from "../../../infrastructure/util/plainObjects";

/** An entity of the rules service. The name of each member may begin in either case. */
export type Payload = object;

const names = {
  PROPERTY_NAME_ID: "Id",
  PROPERTY_NAME_NAME: "Name",
  PROPERTY_NAME_RULE_FORMAT: "RuleFormat",
  PROPERTY_NAME_TYPE: "Type",
  PROPERTY_NAME_HIT_POLICY: "HitPolicy",
  PROPERTY_NAME_DECISION_TABLE: "DecisionTable",
  PROPERTY_NAME_RESULT_DO_NAME: "ResultDataObjectName",
  PROPERTY_NAME_DT_COLUMNS: "DecisionTableColumns",
  PROPERTY_NAME_DDT_ROWS: "DecisionTableRows",
  PROPERTY_NAME_CONDITION: "Condition",
  PROPERTY_NAME_EXPRESSION: "Expression",
  PROPERTY_NAME_FIXED_OPERATOR: "FixedOperator",
  PROPERTY_NAME_RESULT: "Result",
  PROPERTY_NAME_BUSINESS_DATA_TYPE: "BusinessDataType",
  PROPERTY_NAME_DATA_TYPE: "DataType",
  PROPERTY_NAME_SIZE: "Size",
  PROPERTY_NAME_DO_ATTRIBUTE_NAME: "DataObjectAttributeName",
  PROPERTY_NAME_MAPPING_INFO: "MappingInfo",
  PROPERTY_NAME_TARGET_DATA_OBJECT_ID: "TargetDataObjectId",
  PROPERTY_NAME_ATTRIBUTE_MAPPINGS: "AttributeMappings",
  PROPERTY_NAME_ATTRIBUTE_MAPPINGS_SOURCE: "Source",
  PROPERTY_NAME_ATTRIBUTE_MAPPINGS_TARGET: "Target",
  PROPERTY_NAME_SCHEMA: "Schema",
  PROPERTY_NAME_PARAMETERS: "Parameters",
  PROPERTY_NAME_COLUMN_ID: "ColId",
  PROPERTY_NAME_CONTENT: "Content",
  PROPERTY_NAME_CELLS: "Cells",
  PROPERTY_NAME_DATA_OBJECTS: "DataObjects",
  PROPERTY_NAME_USAGE: "Usage",
  PROPERTY_NAME_CARDINALITY: "Cardinality",
  PROPERTY_NAME_ATTRIBUTES: "Attributes",
  PROPERTY_NAME_ASSOCIATIONS: "Associations",
  TYPE_CONDITION: "CONDITION",
  TYPE_RESULT: "RESULT",
  TYPE_DO: "DBCTX",
  SOURCE_TYPE_DATA: "Data",
} as const;

/** What the codes of the rules service mean. */
const CODES: Record<string, Record<string, string>> = {
  [names.PROPERTY_NAME_RULE_FORMAT]: { BASIC: "basic", ADVANCED: "advanced" },
  [names.PROPERTY_NAME_TYPE]: { DT: "decisionTable" },
  [names.PROPERTY_NAME_HIT_POLICY]: { FM: "firstMatch", AM: "allMatch" },
  [names.PROPERTY_NAME_CARDINALITY]: {
    "1..1": "OneToOne",
    "1..n": "OneToMany",
    "1-0..1": "OneToZeroOrOne",
    "n..1": "ManyToOne",
  },
};

/** The spelling under which the payload has the member; the one in lower case goes first. */
function getOdataPropName(payload: Payload | null, name: string): string | null {
  const spellings = [name.charAt(0).toLowerCase(), name.charAt(0).toUpperCase()].map((first) => first + name.slice(1));
  return spellings.find((spelling) => plainObjects.has(payload, spelling)) ?? null;
}

function getOdataPropertyValue<Value = string>(payload: Payload | null, name: string): Value | null {
  const key = getOdataPropName(payload, name);
  return key === null ? null : (payload as Record<string, Value>)[key];
}

/** Empty where the payload has no list, as with a collection that the service has not sent along. */
function getOdataList(payload: Payload | null, name: string): Payload[] {
  const list = getOdataPropertyValue<unknown>(payload, name);
  return Array.isArray(list) ? list : [];
}

function getEnumPropertyValue(payload: Payload | null, name: string): string | null {
  const code = getOdataPropertyValue(payload, name);
  const meaning = plainObjects.get(plainObjects.get(CODES, name), code) ?? null;
  if (code && !meaning) log.warning(`The rules service sends the ${name} "${code}", which is unknown here`);
  return meaning;
}

export default { lib: { ...names, getOdataPropName, getOdataPropertyValue, getOdataList, getEnumPropertyValue } };
