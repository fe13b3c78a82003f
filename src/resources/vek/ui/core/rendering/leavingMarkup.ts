import type Control from "../Control";
import type Element from "../Element";

/** From so many on it is quicker to go through what is left in the page than to look up each id. */
const MANY = 1000;

let outer: Element[] = [];
/** Destroyed along with outer ones, whose markup holds theirs as a rule. */
let inner: Element[] = [];
let elementsUnderWay = 0;
let worksUnderWay = 0;

/** Takes destroyed elements out of the page: all that go together, once the last of them has ended. */
const leavingMarkup = {
  afterElement(element: Element, destroy: () => void): void {
    leavingMarkup.afterAll(() => {
      elementsUnderWay++;
      try {
        destroy();
      } finally {
        elementsUnderWay--;
      }
      (elementsUnderWay === 0 ? outer : inner).push(element);
    });
  },

  afterAll(destroy: () => void): void {
    worksUnderWay++;
    try {
      destroy();
    } finally {
      worksUnderWay--;
      if (worksUnderWay === 0) remove();
    }
  },
};

function remove(): void {
  const [outerOnes, innerOnes] = [outer, inner];
  outer = [];
  inner = [];
  if (emptyList(outerOnes)) innerOnes.push(...outerOnes);
  else for (const element of outerOnes) element._removeMarkup();
  for (const element of innerOnes.length < MANY ? innerOnes : findDrawn(innerOnes)) element._removeMarkup();
}

/**
 * Where the elements are all rows of a list, and seem to be all that their node holds, that is emptied in one call. A row
 * that somebody has put elsewhere is still in the page then.
 */
function emptyList(elements: Element[]): boolean {
  const owner = (elements[0] as Partial<Control> | undefined)?._oDrawnParent as Partial<Control> | undefined;
  const rows = owner?._oDrawnRows?.rows;
  // The last one was destroyed first.
  if (rows?.length !== elements.length || !rows.every((row, index) => row === elements.at(-1 - index))) return false;
  const [first, last] = [rows[0], rows[rows.length - 1]].map((row) => document.getElementById(row.getId()));
  const holder = first?.parentNode;
  if (holder?.childNodes.length !== rows.length) return false;
  if (holder.firstChild !== first || holder.lastChild !== last) return false;
  holder.replaceChildren();
  return true;
}

function findDrawn(elements: Element[]): Element[] {
  const ids = new Set(Array.from(document.querySelectorAll("[id]"), ({ id }) => id));
  return elements.filter(({ sId }) => ids.has(sId));
}

export default leavingMarkup;
