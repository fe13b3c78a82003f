import printing from "vek/ui/core/printing";
import failureNotice from "vek/ui/core/util/failureNotice";
import type Lifetime from "vek/ui/util/Lifetime";
import type ScrollState from "../model/ScrollState";
import type Selection from "../model/Selection";
import type { Model, Wording } from "../model/types";
import Actions, { type Listener } from "./Actions";
import createNode from "./createNode";
import Keyboard from "./Keyboard";
import Picture from "./Picture";
import Pointer from "./Pointer";

/** A model with points; or the two lines that say why there is none, or what the data has failed with. */
export type Content = { title: string; wording: Wording } & (
  | { model: Model }
  | { message: [string, string] }
  | { failure: string; tryAgain?: () => void }
);

/** All that a frame shows. Its nodes outlive the frame's markup, so a picture stands while the next data is awaited. */
export default class ChartView {
  readonly node = createNode("div", "vekVizContent");
  private readonly picture: Picture;
  private readonly keyboard: Keyboard;
  private readonly observer: ResizeObserver;
  private content: Content | undefined;
  private drawnSize = "";

  constructor(
    id: string,
    { selection, scroll }: { selection: Selection; scroll: ScrollState },
    listener: Listener & { redrawn(): void },
    lifetime: Lifetime,
  ) {
    this.picture = new Picture(id, selection, scroll);
    const actions = new Actions(this.picture, selection, scroll, listener);
    this.keyboard = new Keyboard(this.picture, actions, lifetime);
    new Pointer(this.picture, actions, lifetime);
    const redraw = () => this.draw() && listener.redrawn();
    const fit = () => this.size !== this.drawnSize && redraw();
    // The screen goes on behind the print preview; what is drawn for the paper stays so until that is printed.
    this.observer = lifetime.own(new ResizeObserver(() => printing.isOnPaper || fit()));
    this.observer.observe(this.node);
    lifetime.own(printing.join(fit));
    lifetime.listen(document.fonts, "loadingdone", () => {
      if (!this.picture.ruler.measureAgain()) return;
      // Paper may be the first to need a font.
      if (printing.isOnPaper) this.drawnSize = "";
      else this.draw();
    });
  }

  get focusNode(): HTMLElement | null {
    return this.node.querySelector("[tabindex]:not(ul):not([hidden])");
  }

  /** Whether a finger on the node moves the bands, or the thumb. */
  scrollsAt(node: Node): boolean {
    return Boolean(this.picture.scene?.scroll) && this.picture.node.contains(node);
  }

  show(content: Content): void {
    const { picture } = this;
    this.content = content;
    const title = content.title ? [createNode("div", "vekVizTitle", content.title)] : [];
    // The picture is not moved, which would take the focus from it.
    for (const child of [...this.node.children]) if (child !== picture.node) child.remove();
    this.node.prepend(...title);
    if ("failure" in content) {
      picture.node.remove();
      this.node.append(failureNotice(content.failure, content.tryAgain));
    } else if ("message" in content) {
      const [what, next] = content.message;
      picture.node.remove();
      this.node.append(createNode("div", "vekVizMessage", createNode("b", "", what), createNode("span", "", next)));
    } else if (!picture.node.parentNode) {
      this.node.append(picture.node);
    }
    this.draw();
  }

  /** Until there is other content. */
  clear(): void {
    this.content = undefined;
    this.node.replaceChildren();
  }

  /** @returns Whether there is a picture, and room for it. */
  draw(): boolean {
    const { content, picture } = this;
    this.drawnSize = this.size;
    if (!content || !("model" in content)) return false;
    picture.draw(content.model, content.wording);
    this.afterPainting();
    return picture.scene !== undefined;
  }

  showScrolled(): void {
    this.picture.drawScrolled();
    this.afterPainting();
  }

  showSelection(): void {
    this.picture.paint();
    this.afterPainting();
  }

  private afterPainting(): void {
    const { plot, scene } = this.picture;
    if (scene?.scroll) plot.dataset.scrolls = scene.scroll.isVertical ? "down" : "across";
    else delete plot.dataset.scrolls;
    this.keyboard.update();
  }

  private get size(): string {
    return `${this.node.clientWidth} ${this.node.clientHeight}`;
  }
}
