import type { Token } from "../lib/antlr3_all_min";
import parserTokens from "../lib/parserTokens";
import type { Range } from "./production";

const { EOF } = parserTokens.lib;

/** Whether a place in a text lies behind another one. Nothing lies behind the end. */
const isBehind = (place: number, other: number) => other !== EOF && (place === EOF || place > other);

/**
 * The furthest token at which a trial has failed. A reading that was given up may have come further than the one that is
 * left, and then its failure is the mistake that the user has made.
 */
export default class FurthestFailure {
  token?: Token;
  /** The types that it could have had. */
  expected: number[] = [];

  note(token: Token, ranges: Range[]): void {
    const [place, known] = [token.charPositionInLine, this.token?.charPositionInLine ?? 0];
    if (place !== known && !isBehind(place, known)) return;
    if (place !== known) this.expected = [];
    this.token = token;
    for (const [low, high] of ranges) for (let type = low; type <= high; type++) this.expected.push(type);
  }

  isBehind(place: number): boolean {
    return !!this.token && isBehind(this.token.charPositionInLine, place);
  }
}
