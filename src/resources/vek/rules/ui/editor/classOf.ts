import library from "../library";
import type { Token } from "./places";

const { ExpressionCategory, ExpressionTokenType } = library;

/** The style class that colours a token; none for a blank. */
export default function classOf({ tokenType, info }: Token): string | undefined {
  if (!tokenType || tokenType === ExpressionTokenType.whitespace) return undefined;
  return `vekRULToken-${info?.category === ExpressionCategory.conjunctionOp ? info.category : tokenType}`;
}
