import Timers from "vek/ui/util/Timers";

/** The depth of the zones inside the upper and the lower edge. */
const SCROLL_EDGE = 64;

/** Scrolls in steps while the pointer rests near an edge: the content slides, and then the scroll position follows. */
export default class EdgeScroller {
  private readonly wrapper: HTMLElement;
  private readonly content: HTMLElement;
  private readonly stepDuration: number;
  private readonly timers = new Timers();
  private pointerY = 0;
  private scrollHeight: number | undefined;

  constructor(wrapper: HTMLElement, content: HTMLElement, stepDuration: number) {
    this.wrapper = wrapper;
    this.content = content;
    this.stepDuration = stepDuration;
  }

  /** Until `stop`, the content ends where it does now. A clone that hangs over that end would push it ever further. */
  keepLimit(): void {
    this.scrollHeight = this.wrapper.scrollHeight;
  }

  /**
   * @param y In the viewport.
   * @returns Whether the pointer is in a zone, with room to scroll that way.
   */
  follow(y: number): boolean {
    this.pointerY = y;
    const step = this.nextStep();
    if (step && !this.timers.isPending("step")) this.slide(step);
    return step !== 0;
  }

  stop(): void {
    if (this.timers.isPending("step")) this.settle();
    this.timers.cancelAll();
    this.scrollHeight = undefined;
  }

  /** Positive towards the start. */
  private nextStep(): number {
    const { wrapper, pointerY } = this;
    const { top, bottom } = wrapper.getBoundingClientRect();
    if (pointerY < top + SCROLL_EDGE)
      return Math.trunc(Math.min(2 * (top + SCROLL_EDGE - pointerY), wrapper.scrollTop));
    const room = (this.scrollHeight ?? wrapper.scrollHeight) - wrapper.offsetHeight - wrapper.scrollTop;
    return -Math.trunc(Math.max(Math.min(2 * (pointerY - bottom + SCROLL_EDGE), room), 0));
  }

  private slide(step: number): void {
    this.content.style.transition = `transform ${this.stepDuration}ms linear`;
    this.content.style.transform = `translate(0px, ${step}px) scale(1) translateZ(0px)`;
    this.timers.start("step", this.stepDuration, () => {
      this.settle();
      this.wrapper.scrollTop -= step;
      this.follow(this.pointerY);
    });
  }

  private settle(): void {
    this.content.style.transition = this.content.style.transform = "";
  }
}
