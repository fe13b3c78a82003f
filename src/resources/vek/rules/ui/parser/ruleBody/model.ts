// The shape of rule bodies and of what their validation takes and gives.
import type { Dependencies } from "../resources/dependencies/lib/objects";
import type { DataProvider } from "../resources/vocabulary/lib/vocabularyDataProvider";

type Text = string | null;

export type ColumnId = string | number;
export type RowId = string | number | null;

export interface RuleBodyRecord {
  /** "text", "decisionTable" or "ruleSet"; a rule set is a table with one condition column. */
  type?: Text;
  hitPolicy?: Text;
  ruleFormat?: Text;
  content?: Content;
}

export interface Content {
  // A text rule
  condition?: Text;
  outputs?: Part[];
  parameters?: Part[];
  actions?: Part[];
  // A table
  headers?: Header[];
  rows?: Row[];
}

/** An output, a parameter or an action of a text rule. */
export interface Part {
  name?: Text;
  content?: Text;
  businessDataType?: Text;
  /** The actions that a parameter is for. */
  actionReference?: string[];
}

export interface Header extends Omit<Part, "content"> {
  colID: ColumnId;
  /** "condition", "output", "parameter" or "action" */
  type?: string;
  /** What stands before each cell of a condition column. */
  expression?: Text;
  convertedExpression?: Text;
}

export interface Row {
  rowID: RowId;
  row: Cell[];
}

export interface Cell {
  colID: ColumnId;
  content?: Text;
  businessDataType?: Text;
}

export type TraversalParts = Record<"condition" | "outputParams" | "actionParams" | "actions", boolean>;

/** The parser gets these flags too. */
export interface Flags {
  /** Invalid headers and cells are listed in the result. */
  validationOutput?: boolean;
  unknownTokens?: boolean;
  /** The table has one result column with single values of one type. */
  isAlias?: boolean;
  dependenciesOutput?: boolean;
  rootObjectContext?: boolean;
  /** Messages tell their rule, column and row. */
  odataFormatPayload?: { ruleId: unknown };
  conversionOutput?: Text;
  isCollection?: boolean;
  raiseError?: boolean;
}

export type ValidationArguments = [
  ruleBody: RuleBodyRecord | null,
  vocabulary: string,
  provider: DataProvider,
  flags?: Flags | null,
  /** Null for a body that has no output; a missing name is an error. */
  outputName?: Text,
  pathPrefixes?: { ruleBody?: string; output?: string } | null,
  parts?: Partial<TraversalParts> | null,
];

export interface RootObjectContext {
  name: Text;
  associations: string[];
}

/** What rule bodies read of a parse. */
export interface ParserResult {
  status: string;
  errorID?: Text;
  errorDetails?: Text;
  cursorPosition?: number | null;
  actualReturnType?: Text;
  isCollection?: boolean | null;
  convertedExpression?: Text;
  unknownTokens?: Record<string, number> | null;
  dependenciesOutput?: Dependencies | null;
  rootObjectContext?: RootObjectContext | null;
}

/** An invalid header or cell. */
export interface Fault extends Header, Cell {
  status?: string;
  errorDetails?: string;
}

export interface InvalidRow {
  rowID: RowId;
  row: Fault[];
}

/** The invalid parts of a table. */
export interface InvalidRuleBody {
  type: Text;
  hitPolicy?: Text;
  content: { headers?: Fault[]; rows?: InvalidRow[] };
}

/** All but the status depends on the flags. */
export interface RuleBodyValidationOutput {
  status: string;
  unknownTokens?: Record<string, number> | null;
  isCollection?: boolean | null;
  businessDataType?: Text;
  ruleBody?: InvalidRuleBody;
  /** The name of the output that the body was checked against. */
  output?: Text;
  dependencies?: Dependencies;
  rootObjectContext?: RootObjectContext;
  convertedRuleBody?: RuleBodyRecord | null;
}
