const GROWING = "vekUiPrintGrowing";
const OWN = "[data-vek-ui]";
/** In pixels. Browsers shrink what is at most half as wide again as a sheet, and cut off the rest. */
const WIDEST = 1050;
/** Smaller drawings, such as icons, fit on every sheet. */
const LEAST_DRAWING = 250;

/** On paper nothing scrolls: whatever holds more than it shows grows, and with it all that it stands in. */
function grow(): void {
  for (const node of document.querySelectorAll<HTMLElement>(`${OWN}, ${OWN} *`)) {
    if (node.scrollHeight <= node.clientHeight + 1 || !node.clientHeight || node.closest("#vek-ui-static")) continue;
    if (!/auto|scroll/.test(getComputedStyle(node).overflowY) || !node.checkVisibility({ visibilityProperty: true }))
      continue;
    for (let outer: Element | null = node; outer; outer = outer.parentElement) outer.classList.add(GROWING);
  }
  keepDrawingsWhole();
}

/** Drawings have the screen's measures, and can't be drawn anew in time: the browser shrinks the page with them. */
function keepDrawingsWhole(): void {
  const drawings = document.querySelectorAll(`${OWN} :is(svg, canvas)`);
  if (![...drawings].some((drawing) => drawing.getBoundingClientRect().width > LEAST_DRAWING)) return;
  const { style } = document.documentElement;
  style.setProperty("--vekUiPrintWidth", `${innerWidth}px`);
  style.setProperty("--vekUiPrintZoom", String(Math.min(WIDEST / innerWidth, 1)));
}

function shrink(): void {
  for (const name of ["--vekUiPrintWidth", "--vekUiPrintZoom"]) document.documentElement.style.removeProperty(name);
  for (const node of document.querySelectorAll(`.${GROWING}`)) node.classList.remove(GROWING);
}

/** Lets pages go on paper as a whole; the style sheet `print.css` does the rest. */
const printing = {
  start(): void {
    addEventListener("beforeprint", grow);
    addEventListener("afterprint", shrink);
  },
};

export default printing;
