import type Binding from "vek/ui/model/Binding";
import failureNotice from "./failureNotice";
import readAgain from "./readAgain";

/**
 * Fills the place of rows that aren't there.
 * @param failed The binding that has failed to bring them.
 */
export default function tellOfNoRows(place: Element, text: string, failed?: Binding): void {
  if (!failed) place.textContent = text;
  // Somebody may be about to press its button.
  else if (!place.querySelector(".vekUiFailure")) place.replaceChildren(failureNotice(text, readAgain(failed)));
}
