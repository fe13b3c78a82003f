import media from "../device/media";
import paperStyles from "./paperStyles";

const GROWING = "vekUiPrintGrowing";
/** Drawings set it where they have made themselves as high as all that they can show. */
const WHOLE = ".vekUiPrintWhole";
const OWN = "[data-vek-ui]";
/** On the box of a field: its text, which can break its lines on paper. An input can't. */
const TEXT = "data-vek-ui-paper-text";
/** In pixels: an A4 or letter sheet held upright, within its margins. On others, drawings keep this size if they can. */
const WIDTH = 718;

const OBSERVING = { capture: true, passive: true };

type Fit = () => void;

const fits = new Set<Fit>();
let isOnPaper = false;
/** What was scrolled on the screen. Printing forgets it. */
let scrolled: { node: Element; top: number; left: number }[] = [];

/** On paper nothing scrolls: whatever holds more than it shows grows, and with it all that it stands in. */
function grow(): void {
  for (const node of document.querySelectorAll(WHOLE)) growAround(node.parentElement);
  for (const node of document.querySelectorAll<HTMLElement>(`${OWN}, ${OWN} *`)) {
    if (node.scrollHeight <= node.clientHeight + 1 || !node.clientHeight || node.closest("#vek-ui-static")) continue;
    if (!/auto|scroll/.test(getComputedStyle(node).overflowY) || !node.checkVisibility({ visibilityProperty: true }))
      continue;
    growAround(node);
  }
}

function growAround(node: Element | null): void {
  for (let outer = node; outer; outer = outer.parentElement) outer.classList.add(GROWING);
}

function writeOutFields(): void {
  for (const input of document.querySelectorAll<HTMLInputElement>(`${OWN} input`)) {
    const isText = /^(text|search|tel|url|email|number)$/.test(input.type);
    if (isText && input.value) input.parentElement?.setAttribute(TEXT, input.value);
  }
}

function fitAll(): void {
  for (const fit of [...fits]) {
    try {
      fit();
    } catch (error) {
      // The other drawings, and the way back, don't depend on this one.
      reportError(error);
    }
  }
}

function scrollBack(): void {
  for (const { node, top, left } of scrolled) Object.assign(node, { scrollTop: top, scrollLeft: left });
}

/** A button with the focus would lose it where the paper has none. @returns The function that ends this. */
function showAlways(node: HTMLElement): () => void {
  const [value, priority] = [node.style.getPropertyValue("display"), node.style.getPropertyPriority("display")];
  node.style.setProperty("display", getComputedStyle(node).display, "important");
  return () => node.style.setProperty("display", value, priority);
}

function toPaper(): void {
  if (isOnPaper) toScreen();
  isOnPaper = true;
  const { style } = document.documentElement;
  scrolled = [...document.querySelectorAll(`${OWN}, ${OWN} *`)].flatMap((node) =>
    node.scrollTop || node.scrollLeft ? { node, top: node.scrollTop, left: node.scrollLeft } : [],
  );
  const focused = document.activeElement as HTMLElement;
  const endShowing = focused === document.body ? undefined : showAlways(focused);
  style.setProperty("--vekUiPrintWidth", `${WIDTH}px`);
  media._layOutFor(WIDTH);
  paperStyles.applyDuring(() => {
    fitAll();
    // Those of the rows, too, that are only there for the paper.
    writeOutFields();
    grow();
    // What has grown can have given the drawings in it another size.
    fitAll();
  });
  style.removeProperty("--vekUiPrintWidth");
  scrollBack();
  endShowing?.();
  if (document.activeElement !== focused) focused.focus({ preventScroll: true });
}

function toScreen(): void {
  if (!isOnPaper) return;
  isOnPaper = false;
  for (const node of document.querySelectorAll(`.${GROWING}`)) node.classList.remove(GROWING);
  for (const node of document.querySelectorAll(`[${TEXT}]`)) node.removeAttribute(TEXT);
  media._layOutFor();
  scrollBack();
  fitAll();
  // What has its former size again can be scrolled as far as before.
  scrollBack();
  scrolled = [];
}

/** Lets pages go on paper as a whole; the style sheet `print.css` does the rest. */
const printing = {
  get isOnPaper(): boolean {
    return isOnPaper;
  },

  start(): void {
    addEventListener("beforeprint", toPaper);
    addEventListener("afterprint", toScreen);
    // Nobody works in the page while it is printed; whoever does has not been told of the end.
    for (const type of ["pointerdown", "wheel", "keydown"]) addEventListener(type, toScreen, OBSERVING);
  },

  /**
   * For what measures the room that it has. It is called once the page is laid out for the paper, maybe twice, and
   * again when it is back on the screen; each time it has to be done when the call ends.
   * @returns The function that ends this.
   */
  join(fit: Fit): () => void {
    fits.add(fit);
    return () => fits.delete(fit);
  },
};

export default printing;
