export type Severity = "error" | "warn" | "info" | "debug";

export interface MessageEntry {
  /** The key of the text in i18n/messages_descriptions. */
  code: string;
  severity: Severity;
}

const WARNINGS = ["error_in_expression_invalid_op_for_value_list_message"];

const ERRORS = [
  // Expressions
  "error_in_expression_invalid_token_message",
  "error_in_expression_invalid_statement_message",
  "error_in_expression_single_value_missing_message",
  "incomplete_expression_message",
  "too_deep_expression_message",
  "error_in_expression_enter_suggestions_instead_message",
  "error_in_expression_invalid_entry_message",
  "error_in_expression_missing_digit_message",
  "error_in_expression_missing_token_message",
  "error_in_expression_missing_token_at_the_end_of_the_expression_message",
  "error_in_expression_root_object_validation_message",
  "error_in_expression_invalid_value_from_list_message",
  "error_in_expression_current_not_in_where_clause_message",
  "error_in_expression_redundant_current_message",
  "error_in_expression_missing_current_message",
  "error_in_expression_missing_current_in_arithmetic__message",
  "error_in_expression_invalid_current_with_all_term_message",
  "error_in_expression_invalid_all_with_all_term_message",
  "error_in_parsing_expression",
  "techincal_error",

  // Paths through the vocabulary
  "invalid_root_error_message",
  "invalid_root_data_type_error_message",
  "invalid_assoc_error_message",
  "invalid_assoc_or_attr_error_message",
  "invalid_path_attr_not_found_error_message",

  // Rules
  "rule_body_validator_output_not_exists",
  "rule_body_validator_parameter_not_exists_in_output",
  "rule_body_validator_one_alias_output_param_allowed",
  "rule_body_validator_one_condition_column_allowed",
  "rule_body_validator_action_ref_not_exists",
  "rule_body_validator_param_name_not_exists",
  "rule_body_validator_action_not_exists",
  "rule_body_validator_alias_output_params_should_have_same_type",
  "rule_body_validator_alias_output_parameter_cannot_be_collection",
  "rule_body_validator_expressions_need_to_have_same_root_object",

  // Rule services
  "voca_is_missing_in_the_payload",
  "result_data_object_of_the_rule_services_is_not_valid",
  "execution_context_parameter_of_the_rule_services_is_not_valid",
  "result_data_object_of_the_rule_is_not_valid",

  // Vocabularies
  "error_vocabulary_value_list_does_not_exist",
  "error_vocabulary_invalid_expression",
  "error_vocabulary_problem_in_rule",
  "error_vocabulary_parameter_action_param_cant_be_collection",
  "error_vocabulary_invalid_association",
  "error_vocabulary_invalid_assoc_attr",
  "error_vocabulary_invalid_alias_content",
  "error_vocabulary_alias_cycle",
  "error_vocabulary_invalid_alias_name",
  "error_vocabulary_alias_content_couldnt_be_empty",
  "error_vocabulary_alias_name_already_exists",
  "error_vocabulary_invalid_alias_name_exist_as_om",
  "error_vocabulary_alias_name_exists_as_an_attribute_name",
  "error_vocabulary_alias_name_exists_as_an_attribute_name_in_global_attribute",
  "error_vocabulary_alias_name_exists_as_an_attribute_name_in_other_vocabulary",
  "error_vocabulary_alias_name_cant_be_reserved_word",
  "error_vocabulary_parameter_name_exists_in_other_voca",
  "error_vocabulary_invalid_value_list_name",
  "error_vocabulary_value_list_content_couldnt_be_empty",
];

const entries = (keys: string[], severity: Severity) => keys.map((key) => [key, { code: key, severity }]);

/** All messages for users, by key. */
const messages: Record<string, MessageEntry> = Object.fromEntries([
  ...entries(ERRORS, "error"),
  ...entries(WARNINGS, "warn"),
]);

export default { lib: { messages } };
