import Message from "vek/ui/core/message/Message";
import wordLoss from "../messages/wordLoss";
import describeEntry from "./_describeEntry";
import type { Change } from "./lib/_changeFacts";
import Helper, { type ODataError } from "./lib/_Helper";
import nameEntity from "./lib/_nameEntity";
import type ODataModel from "./ODataModel";

/**
 * Tells the user which entries have gone with an entity that somebody else has deleted.
 * @param failure Of the save that has found out. That the service knows no such entity says less.
 */
export default function tellLoss(model: ODataModel, address: string, lost: Change[], failure: ODataError): void {
  if (!lost.length || model.bDestroyed) return;
  const manager = vek.ui.getCore().getMessageManager();
  const first = Helper.firstOf(failure);
  const { $told: former } = first;
  if (Helper.isGone(first)) {
    if (former) manager.removeMessages(former);
    model._aUnsaved = model._aUnsaved.filter((message) => message !== former);
  }
  const entries = new Map(lost.map((change) => [change.property, describeEntry(model, change)]));
  const name = nameEntity(address, lost[0].owners);
  const text = [...entries.values()].join(", ") + (name && ` (${name})`);
  const message = wordLoss(address, text);
  const told = new Message({ message, processor: model, type: "Error", persistent: true });
  manager.addMessages(told);
  if (Helper.isGone(first)) first.$told = told;
}
