import tellLoss from "../messages/tellLoss";
import describeEntry from "./_describeEntry";
import type { Change } from "./lib/_Changes";
import Helper, { type ODataError } from "./lib/_Helper";
import nameEntity from "./lib/_nameEntity";
import type ODataModel from "./ODataModel";

/** Tells the user which entries have gone with an entity that somebody else has deleted. */
export default function tellLostEdits(model: ODataModel, lost: readonly Change[]): void {
  if (!lost.length || model.bDestroyed) return;
  const manager = vek.ui.getCore().getMessageManager();
  const [{ failure, key }] = lost;
  // Of the save that has found out. That the service knows no such entity says less.
  const first = Helper.firstOf((failure?.error as ODataError | undefined) ?? new Error());
  const { $told: former } = first;
  // What another record has lost in the same save is to stay.
  if (Helper.isGone(first) && former?.technical) {
    manager.removeMessages(former);
    model._aUnsaved = model._aUnsaved.filter((message) => message !== former);
  }
  const entries = new Map(lost.map((edit) => [edit.path, describeEntry(model, edit)]));
  const name = nameEntity(key, model.oRequestor.changes.detailsOf(lost[0]).owners);
  const told = tellLoss(model, key, [...entries.values()].join(", "), name);
  if (Helper.isGone(first)) first.$told = told;
}
