import defineClass, { type Declared } from "vek/ui/base/defineClass";
import ManagedObject from "vek/ui/base/ManagedObject";
import bindWhole from "./bindWhole";
import type { default as Calendar, CalendarNode } from "./cal/Calendar";
import markup from "./markup";

interface SvgDefs extends Declared<typeof SvgDefs> {}

/** The definitions of a chart, a container or a legend. */
const SvgDefs = defineClass("vek.gantt.def.SvgDefs").extends(
  ManagedObject,
  {
    library: "vek.gantt",
    defaultAggregation: "defs",
    aggregations: { defs: { type: "vek.gantt.def.DefBase", singularName: "def", bindable: "bindable" } },
  },
  {
    _bindAggregation: bindWhole,

    getDefString(): string {
      const content = this.getDefs().map((definition) => definition.getDefString() ?? "");
      return `${markup`<defs id='${this.getId()}'>`}${content.join("")}</defs>`;
    },

    /** Calendars tell positions in the place of markup. */
    getDefNode(): { id: string; defNodes: CalendarNode[] } {
      const defNodes = this.getDefs().flatMap((definition) => (definition as Partial<Calendar>).getDefNode?.() ?? []);
      return { id: this.getId(), defNodes };
    },
  },
);

declare global {
  interface VekTypes {
    "vek.gantt.def.SvgDefs": SvgDefs;
  }
}

export default SvgDefs;
