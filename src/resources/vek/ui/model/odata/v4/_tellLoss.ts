import Message from "vek/ui/core/message/Message";
import wordLoss from "../messages/wordLoss";
import describeEntry from "./_describeEntry";
import type { Change } from "./lib/_Changes";
import Helper, { type ODataError } from "./lib/_Helper";
import nameEntity from "./lib/_nameEntity";
import type ODataModel from "./ODataModel";

/** Tells the user which entries have gone with an entity that somebody else has deleted. */
export default function tellLoss(model: ODataModel, lost: readonly Change[]): void {
  if (!lost.length || model.bDestroyed) return;
  const manager = vek.ui.getCore().getMessageManager();
  const [{ failure, key }] = lost;
  // Of the save that has found out. That the service knows no such entity says less.
  const first = Helper.firstOf((failure?.error as ODataError | undefined) ?? new Error());
  const { $told: former } = first;
  if (Helper.isGone(first)) {
    if (former) manager.removeMessages(former);
    model._aUnsaved = model._aUnsaved.filter((message) => message !== former);
  }
  const entries = new Map(lost.map((edit) => [edit.path, describeEntry(model, edit)]));
  const name = nameEntity(key, model.oRequestor.changes.detailsOf(lost[0]).owners);
  const text = [...entries.values()].join(", ") + (name && ` (${name})`);
  const message = wordLoss(key, text);
  const told = new Message({ message, processor: model, type: "Error", persistent: true });
  manager.addMessages(told);
  if (Helper.isGone(first)) first.$told = told;
}
