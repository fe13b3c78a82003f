import dependencyConstants from "../../resources/dependencies/lib/constantsBase";

const { PROPERTY_NAME_DEPENDENCIES_OUTPUT } = dependencyConstants.lib;

/** The keys of flags and results. The parser uses the same, so one record of flags serves both. */
const lib = {
  OUTPUT_FLAGS_ENUM: {
    validationOutput: "validationOutput",
    unknownTokensOutput: "unknownTokens",
    isAlias: "isAlias",
    reValidationAllowed: "reValidationAllowed",
    conversionOutput: "conversionOutput",
    rootObjectContextOutput: "rootObjectContext",
    dependenciesOutput: PROPERTY_NAME_DEPENDENCIES_OUTPUT,
  },
  OUTPUT_PROPERTIES_ENUM: {
    unknownTokens: "unknownTokens",
    isCollection: "isCollection",
    rootObjectContext: "rootObjectContext",
    dependencies: PROPERTY_NAME_DEPENDENCIES_OUTPUT,
  },
} as const;

export default { lib };
