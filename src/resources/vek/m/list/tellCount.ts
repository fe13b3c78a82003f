import getText from "../helpers/getText";
import type ListBase from "../ListBase";

/** Tells screen readers how many entries a search or a filter has left. They only read what changes in a known place. */
export default function tellCount(list: ListBase, count: number): void {
  const root = list.getDomRef();
  if (!root) return;
  const id = `${list.getId()}-count`;
  let place = list.getDomRef("count");
  if (!place) {
    place = root.appendChild(document.createElement("span"));
    Object.assign(place, { id, className: "vekUiInvisibleText", role: "status" });
  }
  // Who types on hears only the last count.
  list.lifetime.start("count", 500, () => {
    const shown = list.getDomRef("count");
    if (shown) shown.textContent = getText("LIST_ITEM_COUNTER", [count]);
  });
}
