import log from "vek.util.log";
import languageConstants from "../../businessLanguage/lib/constants";
import parsingBackendMediator from "../../businessLanguage/lib/parsingBackendMediator";
import zelkException from "../../infrastructure/errorHandling/zelkException";
import responseCollector from "../../infrastructure/messageHandling/lib/responseCollector";
import plainObjects from "../../infrastructure/util/plainObjects";
import utilsBase from "../../infrastructure/util/utilsBase";
import type { DataProvider } from "../../resources/vocabulary/lib/vocabularyDataProvider";
import type {
  Content,
  Flags,
  Header,
  InvalidRow,
  ParserResult,
  Part,
  Row,
  RuleBodyRecord,
  TraversalParts,
} from "../model";
import constants from "./constants";

/** What the hooks of one row hand on to each other. */
export type RowResult = InvalidRow | null | undefined;
export type CellArguments = [header: Header, row: Row, cellIndex: number, rowResult: RowResult];

const { SINGLE_TEXT, DECISION_TABLE, RULE_SET, ALL_MATCH, traversalEnum } = constants.lib;
const { ZelkException } = zelkException.lib;
const parser = new parsingBackendMediator.lib.parsingBackendMediatorLib();
const paths = new utilsBase.lib.utilsBaseLib();

/** For each type of column: the part of the walk that it belongs to, and the hook for its cells. */
const COLUMNS = {
  [constants.lib.CONDITION]: { part: "condition", hook: "handleDecisionTableCondition" },
  [constants.lib.PARAM]: { part: "actionParams", hook: "handleDecisionTableActionParameter" },
  [constants.lib.OUTPUT_PARAM]: { part: "outputParams", hook: "handleDecisionTableOutputParameter" },
  [constants.lib.ACTION_PARAM]: { part: "actions", hook: "handleDecisionTableAction" },
} as const;

/** Walks one rule body and hands each of its parts to a hook. The hooks are for subclasses to fill. */
class RuleBody {
  ruleType: string | null = "";
  hitPolicy?: string | null;
  vocabulary!: string;
  vocaRTServ!: DataProvider;
  traversalParts!: TraversalParts;

  traverse(
    ruleBody: RuleBodyRecord | null | undefined,
    vocabulary: string,
    provider: DataProvider,
    parts?: Partial<TraversalParts> | null,
    pathPrefix?: string | null,
  ): this {
    if (log.isLoggable()) log.debug(`Traverse rule --> ${JSON.stringify(ruleBody)}`);
    this.initTraversalParts(parts);
    this.vocabulary = vocabulary;
    this.vocaRTServ = provider;
    if (ruleBody?.type === undefined) return this;

    this.ruleType = ruleBody.type;
    this.setHitPolicy(ruleBody);
    if (this.ruleType === SINGLE_TEXT) this.traverseText(ruleBody, pathPrefix);
    else if (this.isTable()) this.traverseDecisionTable(ruleBody, pathPrefix);
    return this;
  }

  /** A part that is not named is on; a named one only when it is true. */
  initTraversalParts(parts?: Partial<TraversalParts> | null): void {
    const values = Object.values(traversalEnum).map((part) => [
      part,
      plainObjects.has(parts, part) ? parts?.[part] : true,
    ]);
    this.traversalParts = Object.fromEntries(values);
  }

  setHitPolicy(ruleBody: RuleBodyRecord): void {
    this.hitPolicy = plainObjects.has(ruleBody, "hitPolicy") ? ruleBody.hitPolicy : ALL_MATCH;
  }

  getHitPolicy() {
    return this.hitPolicy;
  }

  traverseText({ content }: RuleBodyRecord, pathPrefix?: string | null): void {
    if (!content) {
      this.handleEmptyRuleBody();
      return;
    }
    const path = (key: string, index?: number) => paths.buildJsonPath(pathPrefix, key, index);
    this.initResult();
    let result = this.initRowResult(content, 0);

    if (content.condition !== undefined && this.isOn("condition")) {
      result = this.handleTextCondition(content.condition, result, paths.buildJsonPath(path("content"), "condition"));
    }
    if (content.outputs && this.isOn("outputParams")) {
      this.initTextOutputsResult();
      content.outputs.forEach((output, i) => {
        if (output.content !== undefined) result = this.handleTextOutputParameter(output, result, path("outputs", i));
      });
    }
    if (content.parameters && this.isOn("actionParams")) {
      this.initTextParametersResult();
      content.parameters.forEach((parameter, i) => {
        if (parameter.content === undefined) return;
        result = this.handleTextActionParameter(parameter, result, i, path("parameters", i));
      });
    }
    if (content.actions && this.isOn("actions")) {
      this.initTextActionsResult();
      content.actions.forEach((action, i) => {
        result = this.handleTextAction(action, result, path("actions", i));
      });
    }
    this.addRowResult(result);
  }

  traverseDecisionTable(ruleBody: RuleBodyRecord, _pathPrefix?: string | null): void {
    const { content } = ruleBody;
    if (!content?.rows || !content.headers) {
      this.handleEmptyRuleBody();
      return;
    }
    this.initResult();
    const headers = this.handleHeaders(content);

    content.rows.forEach((row, rowIndex) => {
      if (!row.row || row.rowID === undefined) return;
      let result = this.initRowResult(content, rowIndex);
      row.row.forEach(({ colID }, cellIndex) => {
        const header = plainObjects.get(headers, colID);
        const column = plainObjects.get(COLUMNS, header?.type);
        if (header && column && this.isOn(column.part)) result = this[column.hook](header, row, cellIndex, result);
      });
      this.addRowResult(result);
    });
    this.finalizeResult(ruleBody);
  }

  traverseDecisionTableHeaders(content: Content, callback: ((header: Header) => void) | null): void {
    for (const header of content.headers ?? []) if (header.colID !== undefined) callback?.(header);
  }

  buildHeadersMap(content: Content): Record<string, Header> {
    const headers: Record<string, Header> = {};
    this.traverseDecisionTableHeaders(content, (header) => plainObjects.set(headers, header.colID, header));
    return headers;
  }

  concatToDecisionTableCondition(columnExpression: string | null | undefined, cellContent: string): string {
    return `${columnExpression ?? ""} ${cellContent}`;
  }

  splitDecisionTableCondition(columnExpression: string | null | undefined, fullExpression: string): string {
    return fullExpression.slice((columnExpression?.length ?? 0) + 1);
  }

  /** Throws when the parser gives no result, and in the parse mode when it gives an error. */
  getParserAST(
    expression: string | null | undefined,
    mode: string,
    parameters: null,
    returnType: string | null,
    flags?: Flags,
  ): ParserResult | null {
    const result = parser.parseInputRT(
      expression,
      mode,
      this.vocaRTServ,
      parameters,
      returnType,
      this.vocabulary,
      flags,
    ) as ParserResult | null | undefined;
    const request = `expresstion to parser: ${expression} type: ${returnType} vocabulary: ${this.vocabulary} ${mode}`;
    log.debug(`${"*".repeat(100)}\n${request}\n${"*".repeat(101)}`);

    if (result === undefined || (result === null && expression)) {
      responseCollector.lib.ResponseCollector.getInstance().addMessage("error_in_parsing_expression", [expression]);
      throw new ZelkException(`error_in_parsing_expression: ${expression}`, false);
    }
    if (mode === languageConstants.lib.PARSE_MODE && result?.status === languageConstants.lib.statusEnum.ERROR) {
      throw new ZelkException("", false);
    }
    if (log.isLoggable()) log.debug(JSON.stringify(result));
    return result;
  }

  protected isTable(): boolean {
    return this.ruleType === DECISION_TABLE || this.ruleType === RULE_SET;
  }

  private isOn(part: keyof TraversalParts): boolean {
    return this.traversalParts[part] === true;
  }

  // Hooks of both walks

  handleEmptyRuleBody(): void {}

  initResult(): void {}

  initRowResult(_content: Content, _rowIndex: number): RowResult {
    return undefined;
  }

  addRowResult(_rowResult: RowResult): void {}

  // Hooks of a text rule

  handleTextCondition(_condition: string | null, _rowResult: RowResult, _path: string): RowResult {
    return undefined;
  }

  initTextOutputsResult(): void {}

  handleTextOutputParameter(_output: Part, _rowResult: RowResult, _path: string): RowResult {
    return undefined;
  }

  initTextParametersResult(): void {}

  handleTextActionParameter(_parameter: Part, _rowResult: RowResult, _index: number, _path: string): RowResult {
    return undefined;
  }

  initTextActionsResult(): void {}

  handleTextAction(_action: Part, _rowResult: RowResult, _path: string): RowResult {
    return undefined;
  }

  // Hooks of a table

  /** Returns the headers, by column id, whose cells are to be walked. */
  handleHeaders(_content: Content): Record<string, Header> {
    return {};
  }

  handleDecisionTableCondition(...[, , , rowResult]: CellArguments): RowResult {
    return rowResult;
  }

  handleDecisionTableActionParameter(...[, , , rowResult]: CellArguments): RowResult {
    return rowResult;
  }

  handleDecisionTableOutputParameter(...[, , , rowResult]: CellArguments): RowResult {
    return rowResult;
  }

  handleDecisionTableAction(...[, , , rowResult]: CellArguments): RowResult {
    return rowResult;
  }

  finalizeResult(_ruleBody: RuleBodyRecord): void {}
}

export default { lib: { RuleBody } };
