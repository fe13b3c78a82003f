import type Element from "vek/ui/core/Element";

let restorers: (() => unknown)[] | undefined;

/** A changed property loses its binding: that would write the new value into the model, or bring the old one back. */
export default {
  release(control: Element, name: string): void {
    const info = control.getBindingInfo(name);
    if (!info) return;
    control.unbindProperty(name, true);
    restorers?.unshift(() => control.bIsDestroyed || control.bindProperty(name, info));
  },

  /** @returns The function that binds again what the work has released. */
  record(work: () => void): () => void {
    const [outer, own] = [restorers, [] as (() => unknown)[]];
    restorers = own;
    try {
      work();
    } finally {
      restorers = outer;
    }
    return () => {
      for (const restore of own.splice(0)) restore();
    };
  },
};
