import defineLibrary from "vek/ui/core/defineLibrary";

/** The library's enumerations. Their values travel, not the names of their members. */
const library = {
  ValidationStatus: { Success: "Success", Error: "Error" },

  /** What an expression is asked to yield. */
  ExpressionType: {
    All: "All",
    Number: "Number",
    Timestamp: "Timestamp",
    Boolean: "Boolean",
    TimeSpan: "TimeSpan",
    Date: "Date",
    Time: "Time",
    String: "String",
    NonComparison: "NonComparison",
    BooleanEnhanced: "BooleanEnhanced",
  },

  BackendParserRequest: { Validate: "validate", Suggests: "autocomplete", GetMetadata: "tokens" },

  /** The group of a token or a suggestion. */
  ExpressionTokenType: {
    alias: "alias",
    parameter: "parameter",
    reservedWord: "reservedword",
    vocabulary: "vocabulary",
    constant: "constant",
    whitespace: "whitespace",
    valueList: "valueList",
    unknown: "unknown",
  },

  /** The category of a reserved word or a constant. */
  ExpressionCategory: {
    fixed: "fixed",
    dynamic: "dynamic",
    value: "value",
    conjunctionOp: "conjunctionOp",
    comparisonOp: "comparisonOp",
    comparisonBetweenOp: "comparisonBetweenOp",
    comparisonExistOp: "comparisonExistOp",
    UOM: "UOM",
    func: "function",
    funcAdvances: "functionAdvanced",
    arithmeticOp: "arithmeticOp",
    filterOp: "filterOp",
    selectionOp: "selectionOp",
    groupOp: "groupOp",
    sortingOp: "sortingOp",
    structuredCond: "structuredCond",
    unknown: "unknown",
  },

  RuleType: { DecisionTable: "DT", Ruleset: "RS", TextRule: "TR" },
  RuleFormat: { Both: "BOTH", Basic: "BASIC", Advanced: "ADVANCED" },
  DecisionTableCellFormat: { Both: "BOTH", Basic: "BASIC", Advanced: "ADVANCED" },
  RuleHitPolicy: { FirstMatch: "FM", AllMatch: "AM" },
  DecisionTableColumn: { Condition: "CONDITION", Result: "RESULT" },

  /** The parts of a rule that change. */
  ChangeId: {
    NewRule: "newRule",
    DecisionTable: "decisionTable",
    DecisionTableColumns: "decisionTableColumns",
    DecisionTableRows: "decisionTableRows",
  },

  /** Stands for a value that the user is still to choose from a list. */
  VocabularyEnum: { SelectValueList: "<select a value>" },
  ValueListDialogMode: { Close: "close" },
} as const;

type ValueOf<Name extends keyof typeof library> = (typeof library)[Name][keyof (typeof library)[Name]];

const types = [
  "ValidationStatus",
  "ExpressionType",
  "RuleType",
  "RuleFormat",
  "RuleHitPolicy",
  "DecisionTableCellFormat",
].map((name) => `vek.rules.ui.${name}`);

declare global {
  interface VekTypes {
    "vek.rules.ui.ValidationStatus": ValueOf<"ValidationStatus">;
    "vek.rules.ui.ExpressionType": ValueOf<"ExpressionType">;
    "vek.rules.ui.RuleType": ValueOf<"RuleType">;
    "vek.rules.ui.RuleFormat": ValueOf<"RuleFormat">;
    "vek.rules.ui.RuleHitPolicy": ValueOf<"RuleHitPolicy">;
    "vek.rules.ui.DecisionTableCellFormat": ValueOf<"DecisionTableCellFormat">;
  }
}

export default defineLibrary(
  {
    name: "vek.rules.ui",
    version: "1.42.1",
    dependencies: ["vek.ui.core", "vek.m", "vek.ui.layout", "vek.ui.unified", "vek.ui.table"],
    types,
  },
  library,
);
