import type ManagedObject from "vek/ui/base/ManagedObject";
import family from "vek/ui/base/managed/family";

/** Sets a property by its name, through the class's own setter. */
export default function setByMutator(target: ManagedObject, name: string, value: unknown): void {
  family.call(target, target.getMetadata().getProperty(name)?._sMutator, value);
}
