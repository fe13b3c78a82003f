import type { TermInfo } from "../lib/vocaObjects";

type Terms = Record<string, TermInfo>;

const indexes = new WeakMap<Terms, TermIndex>();

/** Finds terms by how they begin, which the lexer asks for every word, among tens of thousands. */
class TermIndex {
  /** The names of the modifiers that some term has. */
  readonly modifiers = new Set<string>();
  private readonly places = new Map<string, number>();
  private readonly terms: TermInfo[];
  private readonly sorted: string[];

  static of(view: Terms): TermIndex {
    const index = indexes.get(view) ?? new TermIndex(view);
    indexes.set(view, index);
    return index;
  }

  private constructor(view: Terms) {
    this.sorted = Object.keys(view);
    this.terms = this.sorted.map((description, place) => {
      this.places.set(description, place);
      for (const modifier in view[description].modifiers) this.modifiers.add(modifier);
      return view[description];
    });
    this.sorted.sort();
  }

  hasPrefix(prefix: string): boolean {
    return this.sorted[this.firstFrom(prefix)]?.startsWith(prefix) ?? false;
  }

  /** In the order of the view. */
  withPrefix(prefix: string): TermInfo[] {
    if (!prefix) return [...this.terms];
    const found: number[] = [];
    for (let i = this.firstFrom(prefix); this.sorted[i]?.startsWith(prefix); i++) {
      found.push(this.places.get(this.sorted[i]) as number);
    }
    return found.sort((a, b) => a - b).map((place) => this.terms[place]);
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
