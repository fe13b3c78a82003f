import smallLetters from "../../../infrastructure/util/smallLetters";
import type { TermInfo } from "../lib/vocaObjects";

type Terms = Record<string, TermInfo>;

const indexes = new WeakMap<Terms, TermIndex>();

/** Finds terms by how they begin, which the lexer asks for every word, among tens of thousands. */
class TermIndex {
  /** The names of the modifiers that some term has. */
  readonly modifiers = new Set<string>();
  private readonly terms: TermInfo[];
  private readonly sorted: string[];
  private inSmallLetters?: string[];

  static of(view: Terms): TermIndex {
    const index = indexes.get(view) ?? new TermIndex(view);
    indexes.set(view, index);
    return index;
  }

  private constructor(view: Terms) {
    this.terms = Object.values(view);
    this.sorted = Object.keys(view).sort();
    for (const { modifiers } of this.terms) for (const modifier in modifiers) this.modifiers.add(modifier);
  }

  /** The prefix's case counts. */
  hasPrefix(prefix: string): boolean {
    return this.sorted[this.firstFrom(prefix)]?.startsWith(prefix) ?? false;
  }

  /** In the order of the view. The prefix's case does not count. */
  withPrefix(prefix: string): TermInfo[] {
    const beginning = smallLetters(prefix);
    this.inSmallLetters ??= this.terms.map(({ description }) => smallLetters(description));
    const texts = this.inSmallLetters;
    return this.terms.filter((_, place) => texts[place].startsWith(beginning));
  }

  private firstFrom(text: string): number {
    let low = 0;
    let high = this.sorted.length;
    while (low < high) {
      const middle = (low + high) >> 1;
      if (this.sorted[middle] < text) low = middle + 1;
      else high = middle;
    }
    return low;
  }
}

export default TermIndex;
