/** The tables and columns behind the built-in data objects for rules and rule templates. */
const lib = {
  TABLE_RULE: "vek.rules.ui.parser.resources.rule.model::RULE",
  TABLE_RULE_TEMPLATE: "vek.rules.ui.parser.resources.rule.model::RULE_TEMPLATE",
  COL_ID: "ID",
  COL_NAME: "NAME",
  COL_DESCRIPTION: "DESCRIPTION",
  COL_DEFAULT_VOCABULARY: "DEFAULT_VOCABULARY",
  COL_OUTPUT: "OUTPUT",
  COL_RULE_TEMPLATE_ID: "RULE_TEMPLATE_ID",
  COL_STATUS: "STATUS",
  COL_SINGLE_CONSUMPTION: "SINGLE_CONSUMPTION",
  COL_MANUAL_ASSIGNMENT: "MANUAL_ASSIGNMENT",
  COL_VOCABULARY: "VOCABULARY",
  COL_PACKAGE: "PACKAGE",
} as const;

export default { lib };
