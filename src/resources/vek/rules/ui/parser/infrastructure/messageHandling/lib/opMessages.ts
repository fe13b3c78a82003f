const codes = (success: number) => ({ success: { code: String(success) }, failure: { code: String(success + 1) } });

/** The codes of each operation's two outcomes; they are the keys of i18n/op_messages_descriptions. */
const opMessages: Record<string, Record<string, { code: string }>> = {
  validate: codes(1000),
  resource_CRUD: codes(2000),
  get_params: codes(3000),
  rule_service_consumption: codes(4000),
  complete_activation: codes(5000),
  activation: codes(6000),
  post_activation: codes(7000),
  runtime_services: codes(8000),
  create_service_dispatcher: codes(9000),
  zelk_technical_configuration: codes(10000),
  compilation: codes(11000),
  RuleValidation: codes(12000),
  RuleServiceValidation: codes(13000),
};

export default { lib: { opMessages } };
