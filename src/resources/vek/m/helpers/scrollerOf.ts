/** What scrolls the node up and down, which may be the page itself. */
export default function scrollerOf(node: Element | null): HTMLElement | null {
  let scroller = node?.parentElement ?? null;
  const isStill = (each: Element) =>
    !/auto|scroll/.test(getComputedStyle(each).overflowY) || each.scrollHeight <= each.clientHeight;
  while (scroller && isStill(scroller)) scroller = scroller.parentElement;
  return scroller ?? (document.scrollingElement as HTMLElement | null);
}
