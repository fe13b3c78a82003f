import encoder from "vek.util.encoder";
import HTML from "../HTML";
import tellViewFailure from "./tellViewFailure";

/** What a user reads in the place of a view that can't be loaded. */
export default function createFailureNote(error: unknown): HTML {
  const lines = tellViewFailure(error).map((line) => `<p>${encoder.encodeHTML(line)}</p>`);
  return new HTML().setContent(`<div class="vekUiViewFailed" role="alert">${lines.join("")}</div>`);
}
