import defineClass, { type Declared } from "vek/ui/base/defineClass";
import ManagedObject from "vek/ui/base/ManagedObject";
import family from "vek/ui/base/managed/family";
import stash from "vek/ui/base/stash";
import Element from "./Element";
import ElementRegistry from "./ElementRegistry";

export interface StashSettings {
  stashedAlias?: string | null;
  sParentId?: string;
  sParentAggregationName?: string;
  fnCreate(): Element[];
}

interface _StashedControl extends Declared<typeof _StashedControl> {
  stashedAlias?: string | null;
  sParentId?: string;
  sParentAggregationName: string;
  fnCreate(): Element[];
  /** What cloning has added to the ids that `fnCreate` gives. */
  _sIdSuffix?: string;
}

/** Holds the id of a control that a view declares but has not created. It is in no aggregation. */
const _StashedControl = defineClass("vek.ui.core._StashedControl").extends(
  Element,
  {
    library: "vek.ui.core",
    properties: {
      stashed: { type: "boolean", defaultValue: true },
      visible: { type: "boolean", defaultValue: false },
    },
  },
  {
    init(): void {
      stash.add(this);
    },

    /** False creates the control, adds it to its parent and gives it back; the placeholder is gone then. */
    // biome-ignore lint/suspicious/noExplicitAny: the result is of the class that was stashed.
    setStashed(stashed?: boolean | null): any {
      if (stashed !== false) return this;
      const { sParentId, sParentAggregationName, _sIdSuffix } = this;
      const parent = ElementRegistry.byId(sParentId);
      const adder = parent?.getMetadata().getAggregation(sParentAggregationName)?._sMutator;
      this.destroy();
      const created = ManagedObject.runWithPreprocessors(
        this.fnCreate,
        _sIdSuffix ? { id: (id) => id + _sIdSuffix } : {},
      );
      for (const control of created) {
        if (control.getMetadata().hasProperty("stashed")) control.setProperty("stashed", false);
        if (parent && adder) family.call(parent, adder, control);
      }
      return created[0];
    },

    clone<This>(this: This, suffix?: string): This {
      const original = this as _StashedControl;
      const { stashedAlias, fnCreate, _sIdSuffix = "" } = original;
      const clone = new _StashedControl(`${original.getId()}-${suffix}`);
      return Object.assign(clone, { stashedAlias, fnCreate, _sIdSuffix: `${_sIdSuffix}-${suffix}` }) as This;
    },

    exit(): void {
      stash.remove(this);
    },
  },
);

declare global {
  interface VekTypes {
    "vek.ui.core._StashedControl": _StashedControl;
  }
}

export default _StashedControl;
