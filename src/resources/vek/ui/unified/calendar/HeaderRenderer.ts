/*
 * Writes the bar in reading order: the arrow back, the visible text buttons, the arrow forward.
 * Ids are the header's id plus a suffix, by which Header later finds the element to patch and the
 * event to fire. The buttons get tabindex -1, so the Tab key passes them by.
 */
import type RenderManager from "vek/ui/core/RenderManager";
import getText from "../getText";
import type Header from "./Header";

const ARROWS = {
  prev: { class: "vekUiCalHeadPrev", icon: "slim-arrow-left", label: "CALENDAR_PREVIOUS" },
  next: { class: "vekUiCalHeadNext", icon: "slim-arrow-right", label: "CALENDAR_NEXT" },
};

const HeaderRenderer = {
  render(output: RenderManager, header: Header): void {
    output.open("div", { root: header, class: "vekUiCalHead", title: header.getTooltip_AsString(), aria: {} });
    renderArrow(output, header, "prev", header.getEnabledPrevious());
    // Filtered first, because the first and last classes go by what is visible. With buttons 1 and
    // 2 shown, 1 gets the first class and 2 the last; a lone button gets both.
    const buttons = [0, 1, 2].filter((button) => header.getProperty(`visibleButton${button}`));
    for (const button of buttons) {
      const id = `${header.getId()}-B${button}`;
      const text = header.getProperty(`textButton${button}`);
      const additionalText = header.getProperty(`additionalTextButton${button}`);
      output.open("button", {
        id,
        type: "button",
        class: [
          `vekUiCalHeadB vekUiCalHeadB${button}`,
          button === buttons[0] && "vekUiCalHeadBFirst",
          button === buttons.at(-1) && "vekUiCalHeadBLast",
        ],
        tabindex: -1,
        "aria-label": header.getProperty(`ariaLabelButton${button}`) || undefined,
      });
      // Without an additional text the button holds the text directly, which Header's text setter
      // relies on.
      if (additionalText) {
        output.element("span", { id: `${id}-Text`, class: "vekUiCalHeadBText" }, text);
        output.element("span", { id: `${id}-AddText`, class: "vekUiCalHeadBAddText" }, additionalText);
      } else output.writeEscaped(text);
      output.close("button");
    }
    renderArrow(output, header, "next", header.getEnabledNext());
    output.close("div");
  },
};

function renderArrow(output: RenderManager, header: Header, suffix: keyof typeof ARROWS, enabled: boolean): void {
  const arrow = ARROWS[suffix];
  output.open("button", {
    id: `${header.getId()}-${suffix}`,
    type: "button",
    class: [arrow.class, !enabled && "vekUiCalDsbl"],
    disabled: !enabled && "disabled",
    tabindex: -1,
    "aria-label": getText(arrow.label),
  });
  // The label sits on the button, so the icon gets none of its own.
  output.writeIcon(`vek-icon://${arrow.icon}`, null, { title: null, "aria-label": null }).close("button");
}

export default HeaderRenderer;
