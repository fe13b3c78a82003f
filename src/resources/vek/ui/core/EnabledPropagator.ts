import type ManagedObject from "vek/ui/base/ManagedObject";
import Control from "./Control";

interface Switchable extends ManagedObject {
  getEnabled?(): boolean;
  setEnabled?(enabled?: boolean | null): unknown;
}

/**
 * `EnabledPropagator.call(Link.prototype)` makes the class's controls count as disabled while an ancestor is.
 * A class without the property `enabled` gets it.
 */
export default function EnabledPropagator(this: Control): void {
  if (!(this instanceof Control)) throw new Error("EnabledPropagator only supports subclasses of Control");
  if (!(this as Switchable).getEnabled) {
    this.getMetadata().addProperty("enabled", { type: "boolean", group: "Behavior", defaultValue: true });
  }
  const getOwnEnabled = (this as Switchable).getEnabled as () => boolean;
  (this as Switchable).getEnabled = function () {
    return getOwnEnabled.call(this) && isAncestryEnabled(this);
  };
}

function isAncestryEnabled(control: Switchable): boolean {
  // A dialog stays usable while the button that keeps it is disabled.
  if (control.sParentAggregationName === "dependents") return true;
  const parent: Switchable | null | undefined = control.getParent();
  return !parent || (parent.getEnabled?.() !== false && isAncestryEnabled(parent));
}
