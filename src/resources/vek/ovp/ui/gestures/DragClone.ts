/**
 * Puts a copy of an item at the item's own spot inside a root and moves it by transforms. The
 * constructor measures, clones, styles and attaches in one go. After that `translate` shifts the
 * copy, `followScrolling` corrects its `top` when the root has scrolled, and `remove` takes away
 * both the copy and the item's marking class.
 */
interface Classes {
  placeHolderClass?: string;
  cloneClass?: string;
}

/** The copy of an item that floats under the pointer, while the item marks its place. */
export default class DragClone {
  readonly node: HTMLElement;
  private readonly item: HTMLElement;
  private readonly root: HTMLElement;
  private readonly placeHolderClass: string | undefined;
  /** From the root's upper edge, however far that has scrolled. */
  private readonly top: number;

  constructor(item: HTMLElement, root: HTMLElement, { placeHolderClass, cloneClass }: Classes) {
    const box = item.getBoundingClientRect();
    const frame = root.getBoundingClientRect();
    this.item = item;
    this.root = root;
    this.placeHolderClass = placeHolderClass;
    this.top = box.top - frame.top;
    this.node = item.cloneNode(true) as HTMLElement;
    // Keeps focus and pointer events away from the copy.
    this.node.inert = true;
    if (cloneClass) this.node.classList.add(cloneClass);
    // Comes after the cloning, so that the copy does not carry the placeholder class.
    if (placeHolderClass) item.classList.add(placeHolderClass);
    Object.assign(this.node.style, {
      position: "absolute",
      display: "block",
      left: `${box.left - frame.left - root.clientLeft}px`,
      right: "auto",
      width: `${box.width}px`,
      zIndex: "100",
      transition: "transform 0ms cubic-bezier(0.33, 0.66, 0.66, 1)",
      transform: "translate3d(0px, 0px, 0px)",
    });
    this.followScrolling();
    root.append(this.node);
  }

  translate(x: number, y: number): void {
    Object.assign(this.node.style, { transform: `translate3d(${x}px, ${y}px, 0px)`, opacity: "0.5" });
  }

  followScrolling(): void {
    // With `top` at 200, scrolling from 0 to 50 turns 200px into 250px.
    this.node.style.top = `${this.top + this.root.scrollTop}px`;
  }

  remove(): void {
    this.node.remove();
    if (this.placeHolderClass) this.item.classList.remove(this.placeHolderClass);
  }
}
