import languageConstants from "../../../businessLanguage/lib/constants";

/** The kinds of resources, their file extensions and the members of their records. */
const lib = {
  VOCABULARY: "vocabulary",
  RULE: "rule",
  RULE_TEMPLATE: "ruleTemplate",
  RULE_SERVICE: "ruleService",
  RULE_SERVICE_EMBEDDED: "embedded_service",

  validationFlagsEnum: { collectDependencies: "collectDependencies", convertResource: "convertResource" },
  convertResourceEnum: languageConstants.lib.conversionOutputEnum,

  RULE_EXTENSION: "zelkrule",
  RULE_TEMPLATE_EXTENSION: "zelkruletemplate",
  RULE_SERVICE_EXTENSION: "zelkruleservice",
  VOCABULARY_EXTENSION: "zelkvocabulary",
  RULE_QUV_EXTENSION: "quvrule",
  RULE_TEMPLATE_QUV_EXTENSION: "quvruletemplate",
  RULE_SERVICE_QUV_EXTENSION: "quvruleservice",
  VOCABULARY_QUV_EXTENSION: "quvvocabulary",

  PROPERTY_NAME_CHANGE_MODE: "changeMode",
  PROPERTY_NAME_NEW: "new",
  PROPERTY_NAME_OLD: "old",
  PROPERTY_NAME_PACKAGE: "package",
  PROPERTY_NAME_NAME: "name",
  PROPERTY_NAME_SUFFIX: "suffix",
  PROPERTY_NAME_OBJECT_ID: "objectId",
  PROPERTY_NAME_CONTENT: "content",
  PROPERTY_NAME_VERSION_ID: "versionId",
  PROPERTY_NAME_CONVERSION_FLAGS_MAP: "conversionFlagsMap",
  PROPERTY_NAME_IS_VALUE_LIST_CONVERTED: "isValueListConverted",
  PROPERTY_NAME_OBJ_DATA: "objectData",
  PROPERTY_NAME_ACIVATION_FLAG: "activationFlag",

  COL_VALUE_LIST_CONVERTED: "VALUE_LIST_CONVERTED",
} as const;

export default { lib };
