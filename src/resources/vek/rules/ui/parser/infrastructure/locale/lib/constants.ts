/** The identifiers of the two bundles of texts. */
const propertiesEnum = {
  MESSAGES: "vek.rules.ui.parser.res.properties.messages_descriptions",
  OP_MESSAGES: "vek.rules.ui.parser.res.properties.op_messages_descriptions",
} as const;

export default { lib: { propertiesEnum } };
