import comparable from "vek/ui/core/format/comparable";
import findNamed from "vek/ui/core/format/findNamed";
import foldName from "vek/ui/core/format/foldName";
import lowerCase from "vek/ui/core/format/lowerCase";
import type Item from "vek/ui/core/Item";
import SeparatorItem from "vek/ui/core/SeparatorItem";
import type { ControlEvent } from "vek.util.events";

/** An item that a filter can hide. */
export type FilteredItem = Item & { bVisible?: boolean };

const PAGE_SIZE = 10;

/** Which items the user can choose, and which one a key leads to. */
const itemSteps = {
  PAGE_SIZE,

  isEnabled: (item: Item): boolean => item.getEnabled() && !((item as object) instanceof SeparatorItem),

  isShown: (item: FilteredItem): boolean => item.bVisible !== false,

  isSelectable: (item: Item): boolean => itemSteps.isEnabled(item) && itemSteps.isShown(item),

  beginsWith: (item: Item | null, text: string): boolean =>
    item !== null && foldName(item.getText()).startsWith(foldName(text)),

  /** The item of this name. Among equal names the selected one wins. */
  findTyped(items: Item[], text: string, selected?: Item | null): Item | null {
    if (selected && !text.trim() && !selected.getText().trim()) return selected;
    const found = findNamed(items.filter(itemSteps.isEnabled), text, (item) => item.getText());
    return found.find((item) => item === selected) ?? found[0] ?? null;
  },

  /** The item that a text becomes while it is typed: that of this name, or else the first that begins so. */
  findMeant(items: Item[], text: string): Item | undefined {
    const findFirst = (plain: (name: string) => string) =>
      items.find((item) => plain(item.getText()).startsWith(plain(text)));
    // The field takes the item's letters for the typed ones: an "ı" in place of an "i" would lead to another word.
    return itemSteps.findTyped(items, text) ?? findFirst(lowerCase) ?? findFirst(comparable) ?? items[0];
  },

  /** How far the beginning of a name reaches in it: "Ost" is "Öst", and "St." the "St" of "Stuttgart". */
  lengthOfBeginning(name: string, beginning: string): number {
    const { length } = foldName(beginning);
    let end = 0;
    while (end < name.length && foldName(name.slice(0, end)).length < length) end++;
    return end;
  },

  /** The selectable item that many steps away, or the last one on the way there. */
  step(items: Item[], from: Item | null, steps: number): Item | null {
    const stops = items.filter((item) => item === from || itemSteps.isSelectable(item));
    const target = stops[Math.min(Math.max(stops.indexOf(from as Item) + steps, 0), stops.length - 1)];
    return target ?? null;
  },

  /** The handlers of the keys that walk through a list; each calls `_step` with its distance. */
  keys: {
    onvekdown: stepBy(1),
    onvekup: stepBy(-1),
    onvekpagedown: stepBy(PAGE_SIZE),
    onvekpageup: stepBy(-PAGE_SIZE),
    onvekend: stepBy(Infinity),
    onvekhome: stepBy(-Infinity),
  },
};

function stepBy(steps: number) {
  return function (this: object, event: ControlEvent): void {
    (this as { _step(event: ControlEvent, steps: number): void })._step(event, steps);
  };
}

export default itemSteps;
