import jQuery from "vek/ui/thirdparty/jquery";

const ANIMATION = "vekUiLocalBusyIndicatorAnimation";

/** The markup of busy indicators. */
const BusyIndicatorUtils = {
  /** @param size "Big"; anything else means medium. */
  getElement(size?: string): HTMLElement {
    const indicator = document.createElement("div");
    indicator.className = `vekUiLocalBusyIndicator vekUiLocalBusyIndicatorSize${size === "Big" ? "Big" : "Medium"}`;
    const title = vek.ui.getCore().getLibraryResourceBundle("vek.ui.core").getText("BUSY_TEXT");
    const attributes = { role: "progressbar", "aria-valuemin": 0, "aria-valuemax": 100, tabindex: 0, alt: "" };
    jQuery(indicator).attr({ ...attributes, "aria-label": title });
    indicator.innerHTML = `<div class="${ANIMATION} vekUiLocalBusyIndicatorAnimStandard">${"<div></div>".repeat(3)}</div>`;
    return indicator;
  },

  /** Lays an indicator over the target. */
  addHTML(target: JQuery | HTMLElement, id: string, size?: string): JQuery {
    const [covered] = jQuery(target);
    // Among a row's cells it would be one more, and take their room.
    const [place = covered] = (covered as Partial<HTMLTableRowElement>).cells ?? [];
    const indicator = place.appendChild(Object.assign(BusyIndicatorUtils.getElement(size), { id }));
    const animation = indicator.firstElementChild as HTMLElement;
    covered.classList.add("vekUiLocalBusy");
    // Measuring also lets the fade start from the style that the indicator has without it.
    const width = animation.offsetWidth;
    indicator.classList.add("vekUiLocalBusyIndicatorFade");
    if (covered.offsetWidth < width) animation.className = `${ANIMATION} vekUiLocalBusyIndicatorAnimSmall`;
    covered.setAttribute("aria-busy", "true");
    return jQuery(indicator);
  },

  /** @deprecated Every browser that runs the framework animates the dots by the style sheet. */
  animateIE9: {
    start(_indicator?: unknown): void {},
    stop(_indicator?: unknown): void {},
  },
};

export default BusyIndicatorUtils;
