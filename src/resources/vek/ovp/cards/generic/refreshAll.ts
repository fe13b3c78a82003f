import type ODataModel from "vek/ui/model/odata/v2/ODataModel";
import type { MainController } from "./componentData";

/** After an action: the totals of any card may count what it has changed, and may come from another service. */
export default function refreshAll(model?: ODataModel, page?: MainController): void {
  if (page?.refreshCards) page.refreshCards();
  else model?.refresh();
}
