import "../library";
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import Element from "vek/ui/core/Element";
import type { ControlEvent } from "vek.util.events";

interface RowPopin extends Declared<typeof RowPopin> {}

/** The second line of a table's row. What happens in it happens to the row. */
const RowPopin = defineClass("vek.m.list.RowPopin").extends(
  Element,
  { library: "vek.m" },
  {
    _handleEvent(event: Pick<ControlEvent, "type"> & Partial<ControlEvent>): void {
      const row = this.getParent() as Element;
      if (event.type === "focusin" && event.target === this.getDomRef()) row.focus();
      else row._handleEvent(event);
    },
  },
);

declare global {
  interface VekTypes {
    "vek.m.list.RowPopin": RowPopin;
  }
}

export default RowPopin;
