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
    item?.getText().toLowerCase().startsWith(text.toLowerCase()) ?? false,

  /** The item of this name. Blanks around it and case don't count, and among equal names the selected one wins. */
  findTyped(items: Item[], text: string, selected: Item | null): Item | null {
    const plain = (name: string) => name.trim().toLowerCase();
    const typed = plain(text);
    const isTyped = (item: Item) => itemSteps.isEnabled(item) && plain(item.getText()) === typed;
    if (selected && isTyped(selected)) return selected;
    return (typed && items.find(isTyped)) || null;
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
