import defineClass, { type Declared } from "vek/ui/base/defineClass";
import Control from "vek/ui/core/Control";

interface PersistencyControl extends Declared<typeof PersistencyControl> {
  /** Gives what is to be stored. */
  fetchVariant(): object | undefined;
  mergeVariant(former: object, own: object): object;
}

/** Stands for the page's arrangement before the variant management. It is never drawn. */
const PersistencyControl = defineClass("vek.ovp.app.PersistencyControl").extends(
  Control,
  { library: "vek.ovp", properties: { persistencyKey: { type: "string", group: "Misc", defaultValue: null } } },
  { renderer: null },
);

declare global {
  interface VekTypes {
    "vek.ovp.app.PersistencyControl": PersistencyControl;
  }
}

export default PersistencyControl;
