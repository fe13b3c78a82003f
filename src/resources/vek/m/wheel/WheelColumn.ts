import type TimePickerSlider from "../TimePickerSlider";

/** So many entries let a cyclic column run a while before it is set back. */
const LEAST_ENTRIES = 40;
const CYCLE_MARGIN = 200;

/** Where a wheel's column and frame stand. Measures ignore transforms, since popups grow as they open. */
export default class WheelColumn {
  /** From the container's top to the selection frame, while the column is cyclic and expanded. */
  selectionOffset = 0;

  constructor(private readonly wheel: TimePickerSlider) {}

  getContainer(): HTMLElement {
    return this.wheel.getDomRef("content")?.parentElement as HTMLElement;
  }

  getFrame(): HTMLElement {
    return this.wheel.getDomRef("content")?.previousElementSibling as HTMLElement;
  }

  /** Those of the visible items, in all repetitions. */
  getEntries(): HTMLElement[] {
    return this.wheel.$("content").children(":not(.TPSliderItemHidden)").get();
  }

  getItemHeight(): number {
    return Number.parseFloat(getComputedStyle(this.getFrame()).height) || 1;
  }

  private countItems(): number {
    return this.wheel._getVisibleItems().length;
  }

  getRepeat(): number {
    const count = this.countItems();
    return this.wheel.getIsCyclic() && count > 0 ? Math.max(3, Math.ceil(LEAST_ENTRIES / count)) : 1;
  }

  /** Narrows the container of a short column, so that it shows no value twice. */
  setMargins(expanded: boolean): void {
    const container = this.getContainer();
    if (!container?.className.includes("SliderValues")) return;
    container.style.marginBlock = "";
    const free = container.offsetHeight - this.countItems() * this.getItemHeight();
    if (expanded && free > 0) container.style.marginBlock = `${free / 2}px`;
  }

  /** In the middle of the room below the label. */
  placeFrame(): void {
    const [root, label] = [this.wheel.getDomRef(), this.wheel.getDomRef("label")] as HTMLElement[];
    this.getFrame().style.top = `${(root.offsetHeight + label.offsetHeight - this.getItemHeight()) / 2}px`;
  }

  /** From the wheel's top. */
  getFrameTop(): number {
    return this.getFrame().offsetTop;
  }

  /** Lets each entry reach the frame. */
  alignWithFrame(): void {
    const container = this.getContainer();
    const offset = this.wheel.getIsExpanded() ? this.getFrameTop() - container.offsetTop : 0;
    const isCyclic = this.wheel.getIsCyclic();
    this.selectionOffset = isCyclic ? offset : 0;
    if (isCyclic) return;
    const below = Math.max(container.offsetHeight - offset - this.getItemHeight(), 0);
    this.wheel.$("content").css({ marginTop: offset, marginBottom: below });
  }

  getPosition(): number {
    return this.getContainer().scrollTop;
  }

  /** @returns The position taken: a cyclic column wraps around, another stops at its ends. */
  moveTo(wanted: number): number {
    const container = this.getContainer();
    const [view, repeat] = [container.offsetHeight, this.getRepeat()];
    const list = this.countItems() * repeat * this.getItemHeight();
    const position = this.wheel.getIsCyclic()
      ? this.wrap(view, list, wanted, view + CYCLE_MARGIN, repeat)
      : Math.min(Math.max(wanted, 0), this.getEnd());
    container.scrollTop = position;
    return position;
  }

  /** Where a column that is not cyclic shows its last item. */
  getEnd(): number {
    return this.getItemHeight() * (this.countItems() - 1);
  }

  /** Near either end of the list, the same view in its middle. */
  wrap(view: number, list: number, position: number, margin: number, repeat: number): number {
    if (position >= margin && position <= list - margin) return position;
    const period = list / repeat;
    return position + period * Math.round(((list - view) / 2 - position) / period);
  }

  positionOf(entry: number): number {
    return entry * this.getItemHeight() - this.selectionOffset;
  }

  getEntryInFrame(): number {
    return Math.round((this.getPosition() + this.selectionOffset) / this.getItemHeight());
  }

  /** The item's entry in the repetition that leaves room on both sides. */
  getMiddleEntry(index: number): number {
    const half = index * this.getItemHeight() >= this.selectionOffset ? Math.floor : Math.ceil;
    return this.countItems() * half(this.getRepeat() / 2) + index;
  }

  getNearestRepetition(entry: number): number {
    const count = this.countItems();
    return this.wheel.getIsCyclic() ? entry + count * Math.round((this.getEntryInFrame() - entry) / count) : entry;
  }
}
