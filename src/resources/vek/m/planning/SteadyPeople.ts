import Core from "vek/ui/core/Core";
import scrollerOf from "../helpers/scrollerOf";
import type PlanningCalendar from "../PlanningCalendar";
import type PlanningCalendarRow from "../PlanningCalendarRow";

/** The people in view stay where they are while others come or go: a press would hit somebody else's appointment. */
export default class SteadyPeople {
  /** Where each of them was, before the rows are drawn anew. */
  private tops?: Map<PlanningCalendarRow, number>;

  constructor(private readonly planning: PlanningCalendar) {}

  /** To be called before a row comes or goes. */
  hold(): void {
    const { planning } = this;
    const scroller = this.scroller;
    if (this.tops || !scroller?.scrollTop) return;
    const edge = scroller === document.scrollingElement ? 0 : scroller.getBoundingClientRect().top;
    const boxes = planning.getRows().flatMap((row): [PlanningCalendarRow, DOMRect][] => {
      const node = row.getColumnListItem().getDomRef();
      return node ? [[row, node.getBoundingClientRect()]] : [];
    });
    this.tops = new Map(boxes.filter(([, { bottom }]) => bottom > edge).map(([row, { top }]) => [row, top]));
    const drawn = planning.lifetime.renew("drawn");
    const restore = () => {
      drawn.end();
      this.restore();
    };
    Core.attachUIUpdated(restore);
    drawn.own(() => Core.detachUIUpdated(restore));
  }

  private restore(): void {
    const [row, top] = [...(this.tops ?? [])].find(([each]) => each.getParent() === this.planning) ?? [];
    this.tops = undefined;
    const now = row?.getColumnListItem().getDomRef()?.getBoundingClientRect().top;
    const { scroller } = this;
    if (scroller && now !== undefined && top !== undefined) scroller.scrollTop += now - top;
  }

  private get scroller(): HTMLElement | null {
    return scrollerOf(this.planning.getDomRef());
  }
}
