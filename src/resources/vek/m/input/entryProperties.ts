/**
 * By one or two of these, what is entered in a field reaches a model: of a date field any value can be bound, and of a
 * combo box the keys in place of the text.
 */
const entryProperties: readonly string[] = [
  "value",
  "dateValue",
  "from",
  "secondDateValue",
  "to",
  "selectedKey",
  "selectedKeys",
];

export default entryProperties;
