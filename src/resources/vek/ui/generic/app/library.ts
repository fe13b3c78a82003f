import defineLibrary from "vek/ui/core/defineLibrary";
import enumeration, { type LibraryTypes } from "vek/ui/core/enumeration";

const service = {
  /** How an app was reached. */
  NavType: enumeration("initial", "URLParams", "xAppState", "iAppState"),
  /** What holds when a name comes both in a selection variant and as a URL parameter. */
  ParamHandlingMode: enumeration("SelVarWins", "URLParamWins", "InsertInSelOpt"),
  /** Bit flags for semantic attributes that have no value. */
  SuppressionBehavior: { standard: 0, ignoreEmptyString: 1, raiseErrorOnNull: 2, raiseErrorOnUndefined: 4 } as const,
};

declare global {
  interface VekTypes extends LibraryTypes<"vek.ui.generic.app.navigation.service", typeof service> {}
}

export default defineLibrary(
  {
    name: "vek.ui.generic.app",
    dependencies: ["vek.ui.core"],
    supportedThemes: [],
    description: "Classes for smart template applications, and for any app that talks to its server through OData",
  },
  { navigation: { service } },
);
