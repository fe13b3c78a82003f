import defineClass, { type Declared } from "vek/ui/base/defineClass";
import type ManagedObject from "vek/ui/base/ManagedObject";
import type Control from "vek/ui/core/Control";
import ManagedObjectObserver from "./ManagedObjectObserver";

interface ControlObserver extends Declared<typeof ControlObserver> {}

/** Also reports each drawing of a control. */
const ControlObserver = defineClass("vek.ui.dt.ControlObserver").extends(
  ManagedObjectObserver,
  { library: "vek.ui.dt", associations: { target: { type: "vek.ui.core.Control" } }, events: { afterRendering: {} } },
  {
    observe(target: ManagedObject): void {
      ManagedObjectObserver.prototype.observe.call(this, target);
      const delegate = { onAfterRendering: () => this.fireAfterRendering() };
      (target as Control).addDelegate(delegate);
      this._oObservation?.own(() => (target as Control).removeDelegate(delegate));
    },
  },
);

declare global {
  interface VekTypes {
    "vek.ui.dt.ControlObserver": ControlObserver;
  }
}

export default ControlObserver;
