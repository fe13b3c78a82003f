import encoder from "vek.util.encoder";
import HTML from "../HTML";
import textsOf from "../textsOf";

const getText = textsOf("vek.ui.core");

/** What a user reads in the place of a view that can't be loaded. */
export default function createFailureNote(): HTML {
  const lines = ["VIEW_FAILED", "VIEW_FAILED_ADVICE"].map((key) => `<p>${encoder.encodeHTML(getText(key))}</p>`);
  return new HTML().setContent(`<div class="vekUiViewFailed" role="alert">${lines.join("")}</div>`);
}
