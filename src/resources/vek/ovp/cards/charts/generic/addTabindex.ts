/** Fragments put an element into the tab chain, or take it out, by a style class. */
export default function addTabindex(): void {
  for (const index of [0, -1]) {
    for (const element of document.getElementsByClassName(`tabindex${index}`)) {
      element.setAttribute("tabindex", String(index));
    }
  }
}
