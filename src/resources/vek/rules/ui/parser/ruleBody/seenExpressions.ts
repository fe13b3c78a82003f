import type { DataProvider } from "../resources/vocabulary/lib/vocabularyDataProvider";
import type { ParserResult } from "./model";

/** More than the cells of any table that people keep by hand. */
const LIMIT = 20_000;

const known = new WeakMap<DataProvider, Map<string, ParserResult>>();

/** What the parser has said of expressions, by vocabulary: a table is checked whole, though most of its cells are what they were. */
const seenExpressions = {
  find: (vocabulary: DataProvider, key: string): ParserResult | undefined => known.get(vocabulary)?.get(key),

  note(vocabulary: DataProvider, key: string, result: ParserResult): void {
    const results = known.get(vocabulary) ?? new Map<string, ParserResult>();
    known.set(vocabulary, results);
    if (results.size === LIMIT) results.clear();
    const { status, errorID, errorDetails, cursorPosition, actualReturnType, isCollection, rootObjectContext } = result;
    const fault = { errorID, errorDetails, cursorPosition };
    results.set(key, { status, ...fault, actualReturnType, isCollection, rootObjectContext });
  },
};

export default seenExpressions;
