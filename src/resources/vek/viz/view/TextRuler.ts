const MOST_KEPT = 20_000;
/** In pixels. */
const USUAL_SIZE = 12;

let context: CanvasRenderingContext2D | null | undefined;

/** Measures a chart's texts without laying them out. */
export default class TextRuler {
  private readonly widths = new Map<string, number>();
  private font = "";

  readonly measure = (text: string): number => {
    let width = this.widths.get(text);
    if (width === undefined) {
      context ??= document.createElement("canvas").getContext("2d");
      if (context && context.font !== this.font) context.font = this.font;
      width = context?.measureText(text).width ?? 0;
      if (this.widths.size >= MOST_KEPT) this.forget();
      this.widths.set(text, width);
    }
    return width;
  };

  /**
   * Most texts are of medium weight, and the others differ little.
   * @returns How many times larger than usual the user's letters are. Texts are measured at their usual size.
   */
  useFontOf(node: Element): number {
    const { fontSize, fontFamily } = getComputedStyle(node);
    const size = Math.min(USUAL_SIZE, Number.parseFloat(fontSize));
    const font = `500 ${size}px ${fontFamily}`;
    if (font !== this.font) this.forget();
    this.font = font;
    return Number.parseFloat(fontSize) / size || 1;
  }

  forget(): void {
    this.widths.clear();
  }

  /** For when a font has come. @returns Whether it gives the texts other widths: most fonts are for icons. */
  measureAgain(): boolean {
    const former = [...this.widths];
    this.forget();
    return former.some(([text, width]) => this.measure(text) !== width);
  }
}
