/*
 * Draws a status box whose content follows the kind: icon, title and hint for a known message,
 * skeleton lines while loading, otherwise nothing. For "Error" the box is left empty here, because
 * the control's onAfterRendering appends the notice to it.
 */
import type RenderManager from "vek/ui/core/RenderManager";
import getText from "../getText";
import type CardMessage from "./CardMessage";

const SKELETON_LINES = 6;
const MESSAGES: Record<string, { icon: string; title: string; hint: string } | undefined> = {
  Forbidden: { icon: "lock", title: "cannotLoadCard", hint: "forbiddenCard_hint" },
  Empty: { icon: "inbox", title: "Count_Zero_Footer", hint: "emptyCard_hint" },
};

export default {
  render(output: RenderManager, control: CardMessage): void {
    const kind = control.getKind();
    const message = MESSAGES[kind];
    output.open("div", { root: control, class: `vekOvpCardMessage vekOvpCardMessage${kind}`, role: "status" });
    if (message) {
      output.writeIcon(`vek-icon://${message.icon}`, [], { title: null, "aria-hidden": true });
      // The control's own hint wins; an empty one falls back to the usual text.
      output.element("b", {}, getText(message.title)).element("span", {}, control.getHint() || getText(message.hint));
    } else if (kind === "Loading") {
      for (let line = 0; line < SKELETON_LINES; line++) output.element("span", {});
    }
    output.close("div");
  },
};
