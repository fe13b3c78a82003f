/*
 * Supplies the picture card's records binding and navigates with the picture's binding context
 * when it is pressed.
 */
import type { VekEvent } from "vek/ui/base/Event";
import type Control from "vek/ui/core/Control";
import type ListBinding from "vek/ui/model/ListBinding";
import bindFirstRecord from "../generic/bindFirstRecord";
import extendCard from "../generic/extendCard";

export default extendCard({
  _oRecords: undefined as ListBinding | undefined,

  getCardItemsBinding(): ListBinding | undefined {
    const parts = ["src", "alt"].flatMap((name) => this.byId("ovpImage")?.getBindingInfo(name)?.parts ?? []);
    // Made from the paths behind `src` and `alt`, then kept: later calls get the same binding, and
    // only an undefined result is tried again.
    this._oRecords ??= bindFirstRecord(
      this,
      parts.flatMap((part) => (part as { path?: string }).path ?? []),
    );
    return this._oRecords;
  },

  onImagePress(event: VekEvent): void {
    this.doNavigation((event.getSource() as Control).getBindingContext());
  },
});
