import log from "vek.util.log";
import languageConstants from "../businessLanguage/lib/constants";
import plainObjects from "../infrastructure/util/plainObjects";
import constants from "./lib/constants";
import type { CellArguments, RowResult } from "./lib/ruleBody";
import type {
  ColumnId,
  Content,
  Fault,
  Flags,
  Header,
  InvalidRow,
  InvalidRuleBody,
  ParserResult,
  Row,
  RowId,
} from "./model";
import TextRuleChecks from "./TextRuleChecks";

const { RULE_ERROR, RULE_SET, CONDITION, PARAM, OUTPUT_PARAM, additionalInfoTypeEnum: places } = constants.lib;
const { TYPE_ALL, TYPE_BOOLEAN_ENHANCED, TYPE_SINGLE_EXPRESSION } = languageConstants.lib;

/** Adds the checks of decision tables and rule sets, and lists their invalid headers and cells. */
class TableChecks extends TextRuleChecks {
  ruleBody!: InvalidRuleBody;
  /** By column id: true for an invalid column, false for a valid one. */
  invalidHeaders!: Record<string, boolean>;
  /** The valid columns that have invalid cells; kept only when unknown tokens are asked for. */
  headersOfInvalidCells!: Record<string, Header>;
  conditionColumnsCnt!: number;

  override initValidation(): void {
    super.initValidation();
    this.ruleBody = { type: "", content: {} };
    this.invalidHeaders = {};
    this.headersOfInvalidCells = {};
    this.conditionColumnsCnt = 0;
  }

  override initResult(): void {
    this.ruleBody.content.headers ??= [];
    this.ruleBody.content.rows ??= [];
  }

  // Columns

  override handleHeaders(content: Content): Record<string, Header> {
    this.traverseDecisionTableHeaders(content, (header) => this.validateHeader(header));
    return this.buildHeadersMap(content);
  }

  validateHeader(header: Header): void {
    log.debug("validate header");
    const { type, name, colID } = header;
    if (type === undefined) return;
    plainObjects.set(this.invalidHeaders, colID, false);
    if (type === CONDITION && header.expression !== undefined) this.handleConditionHeader(header);
    else if (type === PARAM) this.handleActionParameterForDecisionTable(header.actionReference, name, colID);
    else if (type === OUTPUT_PARAM) this.handleOutputParameterHeader(name, type, colID);
  }

  handleConditionHeader(header: Header): void {
    const { expression, colID, type } = header;
    this.conditionColumnsCnt++;
    if (this.ruleType === RULE_SET && this.conditionColumnsCnt > 1) {
      const errorDetails = this.fail("rule_body_validator_one_condition_column_allowed", []);
      this.refuseColumn({ expression, colID, type, status: RULE_ERROR, errorDetails });
      return;
    }
    this.parse(expression, TYPE_SINGLE_EXPRESSION);
    if (!expression) return;
    const fault = this.updateHeaderValidationResult(header);
    if (fault) {
      this.reportFailedParse(places.column, colID);
      this.refuseColumn(fault);
    }
    this.takeFindings();
  }

  handleOutputParameterHeader(name: Header["name"], type: string, colID: ColumnId): void {
    const refuse = (key: string, params: unknown[] | null) => {
      const errorDetails = this.failAt(places.column, colID, key, params);
      this.refuseColumn({ colID, name, type, status: RULE_ERROR, errorDetails });
    };
    this.rowOutputParamsCnt++;
    if (!this.isValidOutputName(name)) {
      refuse("rule_body_validator_parameter_not_exists_in_output", [name, this.outputInfo?.name]);
    } else if (this.flags.isAlias && this.rowOutputParamsCnt > 1) {
      refuse("rule_body_validator_one_alias_output_param_allowed", null);
    }
  }

  handleActionParameterForDecisionTable(actions: string[] | undefined, name: Header["name"], colID: ColumnId): void {
    for (const errorDetails of this.checkReferences(actions, name, colID)) {
      this.refuseColumn({ colID, status: RULE_ERROR, errorDetails });
    }
  }

  updateHeaderValidationResult({ expression, colID, type }: Header): Fault | null {
    return this.updateValidateResult({ expression, colID, type });
  }

  private refuseColumn(fault: Fault): void {
    plainObjects.set(this.invalidHeaders, fault.colID, true);
    this.ruleBody.content.headers ??= [];
    if (this.flags.validationOutput) this.ruleBody.content.headers.push(fault);
  }

  private isInvalid({ colID }: Header): boolean {
    return plainObjects.get(this.invalidHeaders, colID) === true;
  }

  // Cells

  override handleDecisionTableCondition(...[header, row, cellIndex, rowResult]: CellArguments): RowResult {
    const { colID, content } = row.row[cellIndex];
    if (header?.expression === undefined || content == null) return rowResult;
    if (this.isInvalid(header) && !this.flags.unknownTokens) return rowResult;
    const expression = this.concatToDecisionTableCondition(header.expression, content);
    this.parse(expression, TYPE_BOOLEAN_ENHANCED);
    return this.finishCell(this.updateValidateResult({ expression, colID, content }), header, row, rowResult);
  }

  override handleDecisionTableOutputParameter(...[header, row, cellIndex, rowResult]: CellArguments): RowResult {
    const { colID, content, businessDataType } = row.row[cellIndex];
    const type = this.getOutputParamBusinessDataType(header.name, businessDataType ?? header.businessDataType);
    const soFar = type === null ? this.refuseCell({ colID }, row, rowResult) : rowResult;
    const flags = this.updateParserIsCollectionFlag(header.name);
    const { rowResult: result, parserResult } = this.validateParameter(header, row, cellIndex, soFar, [type], flags);
    if (!parserResult || this.isParserReturnedErrorMessage(parserResult)) return result;

    const errorDetails = this.valiadteCollectionInfoOnOutputParameter(parserResult, header.name);
    if (errorDetails === null) return result;
    return this.refuseCell({ colID, status: RULE_ERROR, errorDetails, expression: content, content }, row, result);
  }

  override handleDecisionTableActionParameter(...cell: CellArguments): RowResult {
    return this.validateParameter(...cell, this.getActionParamBusinessDataArray(cell[0]), this.flags).rowResult;
  }

  override handleDecisionTableAction(...[, row, cellIndex, rowResult]: CellArguments): RowResult {
    const { colID, content } = row.row[cellIndex];
    const errorDetails = content ? this.checkAction(content) : null;
    return errorDetails === null
      ? rowResult
      : this.listCell({ colID, status: RULE_ERROR, errorDetails }, row, rowResult);
  }

  /** Parses an output or parameter cell as each of the types. */
  validateParameter(
    header: Header,
    row: Row,
    cellIndex: number,
    rowResult: RowResult,
    types: (string | null)[] | null,
    flags?: Flags,
  ) {
    const outcome = { rowResult, parserResult: null as ParserResult | null };
    const { content } = row.row[cellIndex];
    if (content === undefined) return outcome;
    for (const type of types ?? []) {
      outcome.parserResult = this.parse(content, type, flags);
      const cell = { expression: content, colID: header.colID, content };
      let fault = this.updateValidateResult(cell);
      if (this.flags.isAlias) fault = this.checkAliasType(header, cell) ?? fault;
      else header.businessDataType = type;
      outcome.rowResult = this.finishCell(fault, header, row, outcome.rowResult);
    }
    return outcome;
  }

  /** A column without a type gives its alias that of its first value; later cells are parsed as that type. */
  private checkAliasType({ name, businessDataType: declared }: Header, cell: Fault): Fault | null {
    const actual = this.currentParserResult?.actualReturnType;
    const fixed = this.aliasOutputBusinessDataType;
    if (declared && declared !== TYPE_ALL) {
      this.aliasOutputBusinessDataType = declared;
    } else if (!this.isParserReturnedErrorMessage()) {
      // A blank cell says nothing about the type.
      if (actual && actual !== TYPE_ALL) this.aliasOutputBusinessDataType ??= actual;
    } else if (fixed && actual !== undefined && actual !== fixed) {
      return {
        ...cell,
        errorDetails: this.fail("rule_body_validator_alias_output_params_should_have_same_type", [name]),
      };
    }
    return null;
  }

  private finishCell(fault: Fault | null, header: Header, row: Row, rowResult: RowResult): RowResult {
    if (fault) {
      this.reportFailedParse(places.cell, header.colID, row.rowID);
      if (this.flags.unknownTokens && !this.isInvalid(header))
        plainObjects.set(this.headersOfInvalidCells, header.colID, header);
    }
    this.takeFindings();
    return fault ? this.refuseCell(fault, row, rowResult) : rowResult;
  }

  private refuseCell(fault: Fault, row: Row, rowResult: RowResult): RowResult {
    this.status = RULE_ERROR;
    return this.flags.validationOutput ? this.listCell(fault, row, rowResult) : rowResult;
  }

  private listCell(fault: Fault, { rowID }: Row, rowResult: RowResult): InvalidRow {
    const invalid = rowResult ?? this.initRow(rowID);
    invalid.row.push(fault);
    return invalid;
  }

  initRow(rowID: RowId): InvalidRow {
    return { rowID, row: [] };
  }

  override addRowResult(rowResult: RowResult): void {
    if (rowResult) this.ruleBody.content.rows?.push(rowResult);
  }

  // After a parse

  /** Null if the last parse has succeeded; else the record with its fault. */
  updateValidateResult(record: Fault): Fault | null {
    if (!this.isParserReturnedErrorMessage()) return null;
    return { ...record, status: RULE_ERROR, errorDetails: this.errorTextOf(this.currentParserResult) };
  }

  private reportFailedParse(place: string, colID: ColumnId, rowID?: RowId): void {
    this.status = RULE_ERROR;
    this.handleMessages4OdataFormatOutput(this.currentParserResult, place, colID, rowID);
    if (this.flags.unknownTokens) this.updateUnknownTokensFromParser();
  }

  private takeFindings(): void {
    if (this.flags.dependenciesOutput) this.updateDependnciesFromParser();
    if (this.flags.rootObjectContext) this.updateRootObjectContextFromParser();
  }
}

export default TableChecks;
