import Message from "vek/ui/core/message/Message";
import type Model from "../../Model";
import conversion from "../../type/conversion";

/**
 * Tells the user that an entity has gone with the entries in it.
 * @param address Holds the entity's key. A draft is one user's alone, who has saved or discarded it elsewhere.
 * @param name Where he finds it.
 */
export default function tellLoss(processor: Model, address: string, entries: string, name: string): Message {
  const text = /\bIsActiveEntity=false\b/.test(address) ? "MODEL_DRAFT_LOST" : "MODEL_CHANGES_LOST";
  const message = conversion.text(text, entries + (name && ` (${name})`));
  const told = new Message({ message, processor, type: "Error", persistent: true });
  vek.ui.getCore().getMessageManager().addMessages(told);
  return told;
}
