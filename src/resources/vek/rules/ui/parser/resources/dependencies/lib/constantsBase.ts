/** Both the flag that asks a parse for dependencies and the member of the result that holds them. */
const PROPERTY_NAME_DEPENDENCIES_OUTPUT = "dependenciesOutput";

export default { lib: { PROPERTY_NAME_DEPENDENCIES_OUTPUT } as const };
