import Button from "vek/m/Button";
import type OverflowToolbar from "vek/m/OverflowToolbar";
import type Title from "vek/m/Title";
import type ListBinding from "vek/ui/model/ListBinding";
import bindFirstRecord from "../generic/bindFirstRecord";
import extendCard from "../generic/extendCard";
import factSheet from "./factSheet";

export default extendCard({
  _oRecords: undefined as ListBinding | undefined,

  onInit(): void {
    const page = this.byId("ovpQuickviewPage");
    page?.addEventDelegate({ onAfterRendering: () => page.getDomRef()?.setAttribute("tabindex", "0") });
  },

  /** A card of the page reads its record; one in a stack's stream is given it. */
  getCardItemsBinding(): ListBinding | undefined {
    if (this._getCardData().cardId) this._oRecords ??= bindFirstRecord(this, factSheet.pathsOf(this._getProperties()));
    return this._oRecords;
  },

  onBeforeRendering(): void {
    const header = this.byId<Title>("ovpQuickviewCardHeader");
    const text = factSheet.tidy(header?.getText() ?? "");
    header?.setText(text);
    for (const entry of header?.getCustomData() ?? []) if (entry.getKey() === "aria-label") entry.setValue(text);

    // The first button would lead where the header does.
    if (this._getProperties().showFirstActionInFooter) return;
    const content = this.byId<OverflowToolbar>("ovpActionFooter")?.getContent() ?? [];
    content.find((control) => control instanceof Button)?.setVisible(false);
  },
});
