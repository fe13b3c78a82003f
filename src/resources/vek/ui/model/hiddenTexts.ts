import type Model from "./Model";
import type PropertyBinding from "./PropertyBinding";

/** By model: the names of properties that fields have entered without showing their text, such as passwords. */
const names = new WeakMap<Model, Set<string>>();

const nameIn = (path: string): string => path.slice(path.lastIndexOf("/") + 1);

/** What is entered where nobody may look on is written out in no message either, whichever field shows it then. */
const hiddenTexts = {
  /** A field that hides its text enters one. */
  note(bindings: readonly PropertyBinding[]): void {
    for (const binding of bindings) {
      const known = names.get(binding.getModel()) ?? new Set();
      names.set(binding.getModel(), known.add(nameIn(binding.getPath())));
    }
  },

  /** @param path Of the property, from its record or from anywhere else. */
  has: (model: Model, path: string): boolean => !!names.get(model)?.has(nameIn(path)),
};

export default hiddenTexts;
