import textsOf from "../textsOf";

const getText = textsOf("vek.ui.core");

/** Stands in the place of content that has failed to come: what is so and, if there is something to do, a button for it. */
export default function failureNotice(title: string, tryAgain?: () => void, hint?: string): HTMLElement {
  const notice = document.createElement("div");
  notice.className = "vekUiFailure";
  const add = (tag: string, text: string) =>
    Object.assign(notice.appendChild(document.createElement(tag)), { textContent: text });
  add("b", title);
  if (hint || tryAgain) add("span", hint || getText("FAILURE_HINT"));
  if (!tryAgain) return notice;
  const button = add("button", getText("TRY_AGAIN"));
  button.setAttribute("type", "button");
  button.addEventListener("click", tryAgain);
  return notice;
}
