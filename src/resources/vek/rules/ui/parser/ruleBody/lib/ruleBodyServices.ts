import plainObjects from "../../infrastructure/util/plainObjects";
import type { DataProvider } from "../../resources/vocabulary/lib/vocabularyDataProvider";
import type { RuleBodyRecord, RuleBodyValidationOutput, ValidationArguments } from "../model";
import ruleBodyConvertor from "./ruleBodyConvertor";
import ruleBodyValidator from "./ruleBodyValidator";

/** Validates and converts rule bodies; nothing passes from one call to the next. */
class RuleBodyServicesLib {
  validate(...validation: ValidationArguments): RuleBodyValidationOutput {
    return new ruleBodyValidator.lib.RuleBodyValidator().validateBusinessRule(...validation);
  }

  convert(...validation: ValidationArguments): RuleBodyValidationOutput {
    return new ruleBodyConvertor.lib.RuleBodyConvertor().convert(...validation);
  }

  /** Converts if the flags name a conversion, else validates. */
  process(...validation: ValidationArguments): RuleBodyValidationOutput {
    const [, , , flags] = validation;
    return plainObjects.has(flags, "conversionOutput") ? this.convert(...validation) : this.validate(...validation);
  }

  /** Validates with messages that tell their place; a valid body gives the data object that it starts from. */
  parseRootObjectContext(
    ruleId: unknown,
    ruleBody: RuleBodyRecord,
    outputName: string | null | undefined,
    vocabulary: string,
    provider: DataProvider,
  ): RuleBodyValidationOutput {
    const flags = { odataFormatPayload: { ruleId }, validationOutput: false, rootObjectContext: true };
    return this.process(ruleBody, vocabulary, provider, flags, outputName, null);
  }
}

export default { lib: { RuleBodyServicesLib } };
