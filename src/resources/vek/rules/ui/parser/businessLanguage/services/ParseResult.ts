import type { Dependencies } from "../../resources/dependencies/lib/objects";
import constants from "../lib/constants";
import type Model from "../model/Model";
import expressionTypes from "./expressionTypes";
import type ModelManager from "./ModelManager";

const { statusEnum, TYPE_COLLECTION } = constants.lib;

/** What a validating parse tells its caller. The optional members are there when the flags ask for them. */
export interface ParseResults {
  status: string;
  errorDetails: string | null;
  errorID: string | null;
  model: Model | null;
  /** Place of the error in the text; -1 is its end. */
  cursorPosition: number | null;
  actualReturnType: string | null;
  businessDataType: string | null;
  isCollection: boolean;
  /** Of a collection of data objects. */
  dataObject?: string | null;
  convertedExpression?: string | null;
  dependenciesOutput?: Dependencies | null;
  unknownTokens?: Record<string, number>;
}

/** The status and the errors of a parse. */
class ParseResult {
  status: string = statusEnum.SUCCESS;
  errorDetails: string[] = [];
  /** The key of the last error. */
  errorID: string | null = null;
  cursorPosition: number | null = null;
  declare convertedExpression?: null;

  constructor(private readonly manager: ModelManager) {}

  clear(): void {
    Object.assign(this, new ParseResult(this.manager));
    delete this.convertedExpression;
  }

  getErrors(): string {
    return this.errorDetails.join(" ");
  }

  getParseResults(): ParseResults {
    const { manager, status } = this;
    const isValid = status === statusEnum.SUCCESS;
    const actualReturnType = isValid ? manager.actualReturnType : null;
    const { businessType, isCollection } = expressionTypes.getBusinessDTFromRelType(actualReturnType);
    const results: ParseResults = {
      status,
      errorDetails: isValid ? null : this.getErrors(),
      errorID: isValid ? null : this.errorID,
      model: isValid ? manager.modelOutput : null,
      cursorPosition: isValid ? null : this.cursorPosition,
      actualReturnType,
      businessDataType: businessType,
      isCollection,
    };
    if (actualReturnType === TYPE_COLLECTION) results.dataObject = manager.dataObject;
    if (!isValid && this.convertedExpression === null) results.convertedExpression = null;
    if (manager.flags.dependenciesOutput === true)
      results.dependenciesOutput = isValid ? manager.getDependencies() : null;
    if (manager.flags.unknownTokens === true) results.unknownTokens = isValid ? {} : manager.unknownTokens;
    return results;
  }
}

export default ParseResult;
