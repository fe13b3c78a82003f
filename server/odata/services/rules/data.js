// How a plant buys: who approves an order, how it is shipped, and a rule that nobody has begun yet.

/** The attributes of each data object with their types. Those with `isResult` are what rules decide. */
const OBJECTS = {
  order: {
    attributes: {
      category: "String",
      value: "Number",
      weight: "Number",
      urgent: "Boolean",
      deliveryDate: "Date",
      deliveryTerms: "String",
    },
    links: { supplier: ["supplier", "n..1"], item: ["item", "1..n"] },
  },
  supplier: { attributes: { name: "String", country: "String", rating: "String", delay: "Number" } },
  item: { attributes: { material: "String", quantity: "Number", price: "Number" } },
  Approval: { isResult: true, attributes: { Approver: "String", Days: "Number" } },
  Shipping: { isResult: true, attributes: { Carrier: "String", Insured: "Boolean" } },
  Discount: { isResult: true, attributes: { Percent: "Number", Reason: "String" } },
};

/**
 * A row holds one cell for each condition, then one for each attribute of the result object, in
 * the order in which `OBJECTS` lists them: 3 + 2 = 5 cells for the approval. Cells are matched by
 * position alone, so a new condition needs a new cell in each row at the same place. A rule
 * without `conditions` has no table.
 */
const RULES = [
  {
    Id: "approval",
    Name: "Approval of orders",
    Description: "Who approves a purchase order, and within how many days.",
    ResultDataObjectName: "Approval",
    Precondition:
      "value of the order is greater than 500 and country of the supplier of an order is not equal to 'Belgium'",
    conditions: [
      ["category of the order", "is equal to"],
      ["value of the order", ""],
      ["rating of the supplier of an order", "is equal to"],
    ],
    rows: [
      ["'Raw materials'", "is less than 10000", "'A'", "'Buyer'", "1"],
      ["'Raw materials'", "is between 10000 to 50000", "'A'", "'Lead buyer'", "2"],
      ["'Components'", "is greater than 'high'", "'B'", "'Lead buyer'", "2"],
      ["'Logistics'", "is greater than 25000", "'B'", "'Plant manager'", "3"],
      ["'Services'", "is greater than 40000", "", "'Finance director'", "5"],
      ["'Services'", "is less than 5000", "'C'", "'Buyer'", "1"],
      ["", "is greater than 100000", "", "'Board'", "10"],
    ],
  },
  {
    Id: "shipping",
    Name: "Choice of carrier",
    Description: "How an order travels, and whether it is insured.",
    ResultDataObjectName: "Shipping",
    Precondition: "",
    conditions: [
      ["weight of the order", ">"],
      ["order is urgent", "is equal to"],
    ],
    rows: [
      ["20000", "false", "'Rail'", "true"],
      ["500", "true", "'Express van'", "value of the order > 5000"],
      ["500", "false", "'Groupage'", "false"],
      ["0", "", "'Parcel service'", "false"],
    ],
  },
  {
    Id: "discount",
    Name: "Early payment discount",
    Description: "What is taken off an invoice that is paid within ten days.",
    ResultDataObjectName: "Discount",
    Precondition: "",
  },
];

/**
 * Flattens the nested objects and rules into sets of records that refer to each other by id. The
 * sets and records are new at each call.
 */
export function createData() {
  const sets = { Vocabularies: [{ Id: "purchasing", Name: "Purchasing" }] };
  const add = (set, record) => {
    // A set comes into being with its first record, so one that gets no records is absent, not
    // empty.
    sets[set] ??= [];
    sets[set].push(record);
  };
  for (const [Id, { attributes, links = {}, isResult }] of Object.entries(OBJECTS)) {
    add("DataObjects", { Id, VocabularyId: "purchasing", Name: Id, Usage: isResult ? "RESULT" : "DBCTX" });
    // Attributes and links share this form of id, such as `order.category` and `order.supplier`,
    // so a name must not occur in both for one object. Result columns refer to attributes by the
    // same form.
    const named = (Name) => ({ Id: `${Id}.${Name}`, DataObjectId: Id, Name });
    for (const [name, type] of Object.entries(attributes))
      add("Attributes", { ...named(name), BusinessDataType: type });
    for (const [name, [TargetDataObjectId, Cardinality]] of Object.entries(links)) {
      add("Associations", { ...named(name), TargetDataObjectId, Cardinality });
    }
  }
  for (const rule of RULES) addRule(rule, add);
  return sets;
}

/**
 * Conditions and rows are taken out, so that they don't end up as fields of the record in `Rules`.
 */
function addRule({ conditions = undefined, rows = undefined, ...rule }, add) {
  const owner = { RuleId: rule.Id, Version: "1" };
  add("Rules", { ...rule, Version: "1", Type: conditions ? "DT" : "", RuleFormat: conditions ? "ADVANCED" : "" });
  // A rule that is not begun ends here, with a record in `Rules` and nothing in the table sets.
  if (!conditions) return;
  add("DecisionTables", { ...owner, HitPolicy: "FM" });
  // Each column gets two records with the same key: a general one with its type, and one with the
  // details of that type.
  for (const [at, [Expression, FixedOperator]] of conditions.entries()) {
    const key = { ...owner, Id: at + 1 };
    add("DecisionTableColumns", { ...key, Type: "CONDITION" });
    add("DecisionTableColumnConditions", { ...key, Expression, FixedOperator, ValueOnly: false, Description: "" });
  }
  // Result columns go on counting where the conditions end: in the approval these take 1 to 3, so
  // `Approver` is 4 and `Days` is 5. The result object must be a key of `OBJECTS`, or this throws.
  for (const [at, [name, type]] of Object.entries(OBJECTS[rule.ResultDataObjectName].attributes).entries()) {
    const key = { ...owner, Id: conditions.length + at + 1 };
    const attribute = { DataObjectAttributeName: name, DataObjectAttributeId: `${rule.ResultDataObjectName}.${name}` };
    add("DecisionTableColumns", { ...key, Type: "RESULT" });
    add("DecisionTableColumnResults", { ...key, ...attribute, BusinessDataType: type });
  }
  for (const [row, cells] of rows.entries()) {
    add("DecisionTableRows", { ...owner, Id: row + 1 });
    // `ColId` must equal the column ids given above, which also count from 1 across conditions and
    // results. The fourth cell of an approval row thus belongs to `Approver`.
    for (const [at, Content] of cells.entries()) {
      add("DecisionTableRowCells", { ...owner, RowId: row + 1, ColId: at + 1, Content });
    }
  }
}
