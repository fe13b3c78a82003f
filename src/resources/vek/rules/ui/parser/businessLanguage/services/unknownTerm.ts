// A term that the vocabulary doesn't have was mostly meant to be one that it has.
import type { VocabularyService } from "../vocabulary/types";

interface UnknownTerm {
  /** Up to and with the first word that no term has there. */
  text: string;
  /** Of that word in the expression. */
  place: number;
  /** The term that looks most like it. */
  meant?: string;
}

const WORDS = /\s*([\p{L}\p{M}\p{N}_.]+)/guy;

/** @param start Where the term begins. @returns Nothing if all that stands there can go on to a term. */
export default function findUnknownTerm(
  expression: string,
  start: number,
  service: VocabularyService,
  vocabulary: string,
): UnknownTerm | undefined {
  const rest = expression.slice(start);
  let known = "";
  for (const { 0: found, 1: word, index } of rest.matchAll(WORDS)) {
    const text = known + word;
    if (service.getTerm(vocabulary, text) || service.hasTermWithPrefix(vocabulary, `${text} `)) {
      known = `${text} `;
      continue;
    }
    const place = index + found.length - word.length;
    const written = (known + rest.slice(place)).replace(/\s+/g, " ");
    return { text, place: start + place, meant: findNearest(written, known, word, service, vocabulary) };
  }
  return undefined;
}

function findNearest(
  written: string,
  known: string,
  word: string,
  service: VocabularyService,
  vocabulary: string,
): string | undefined {
  const terms = service.getTerms(vocabulary, known).terms.map(({ description }) => description);
  const aliases = known ? [] : service.getAliases(vocabulary, "").aliases.map(({ name }) => name);
  // What begins with a wrong word can be any of thousands.
  const isLike = ([name]: string[]) => distance(name, word) <= Math.max(name.length, word.length) / 4;
  const likely = [...terms, ...aliases].filter((term) => known || isLike(term.split(" ")));
  const costs = new Map(likely.map((term) => [term, distance(term, written, true)]));
  const [nearest] = likely.sort((one, other) => (costs.get(one) ?? 0) - (costs.get(other) ?? 0));
  return nearest && (!known || (costs.get(nearest) ?? 0) <= nearest.length / 2) ? nearest : undefined;
}

/** How many letters differ, whatever their case; two that have changed places are one. What follows may be left out. */
function distance(one: string, other: string, isBeginning = false): number {
  const [from, to] = [one.toLowerCase(), other.toLowerCase().slice(0, isBeginning ? one.length * 2 : undefined)];
  let [before, last]: number[][] = [[], Array.from({ length: to.length + 1 }, (_, at) => at)];
  for (let i = 1; i <= from.length; i++) {
    const next = [i];
    for (let j = 1; j <= to.length; j++) {
      const isSame = from[i - 1] === to[j - 1];
      const isSwapped = i > 1 && j > 1 && from[i - 1] === to[j - 2] && from[i - 2] === to[j - 1];
      next[j] = Math.min(last[j] + 1, next[j - 1] + 1, last[j - 1] + (isSame ? 0 : 1));
      if (isSwapped) next[j] = Math.min(next[j], before[j - 2] + 1);
    }
    [before, last] = [last, next];
  }
  return isBeginning ? Math.min(...last) : last[to.length];
}
