import conversion from "../../type/conversion";

/**
 * What the user is told when an entity has gone with the entries in it.
 * @param address Holds the entity's key. A draft is one user's alone, who has saved or discarded it elsewhere.
 */
export default function wordLoss(address: string, entries: string): string {
  return conversion.text(/\bIsActiveEntity=false\b/.test(address) ? "MODEL_DRAFT_LOST" : "MODEL_CHANGES_LOST", entries);
}
