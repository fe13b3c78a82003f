import plainObjects from "../../../infrastructure/util/plainObjects";

const lib = {
  BusinessDataType: plainObjects.ofNames(["Number", "String", "TimeSpan", "Timestamp", "Boolean", "Date", "Time"]),
  ALIAS_CONTENT_DECISION_TABLE: "decisionTable",
  DATA_TYPE_COLLECTION: "Collection",
  DATA_TYPE_STRUCTURE: "Structure",
  DATA_TYPE_DATAOBJECT: "DataObject",
  PROPERTY_NAME_ALIASES: "aliases",
  PROPERTY_NAME_DATA_OBJECTS: "dataObjects",
  PROPERTY_NAME_OM_ASSOCIATIONS: "associations",
  PROPERTY_NAME_ATTRIBUTES: "attributes",
} as const;

export default { lib };
