import log from "vek.util.log";
import type { Value } from "../../types";
import type ODataModel from "./ODataModel";

/** A save of a group that nobody uses stores nothing, and an app would say "Saved". */
export default function tellOfStrangeGroup({ aAllBindings: bindings, oRequestor }: ODataModel, groupId: string): void {
  if (groupId in oRequestor.mBatchQueue || bindings.some((each: Value) => each.getUpdateGroupId() === groupId)) return;
  const others = new Set(oRequestor.changes.heart.changes.flatMap(({ group }) => (group ? `"${group}"` : [])));
  if (!others.size) return;
  const message = `submitBatch: nothing is in the group "${groupId}"; edits are in ${[...others].join()}`;
  log.error(message, undefined, "vek.ui.model.odata.v4.ODataModel");
}
