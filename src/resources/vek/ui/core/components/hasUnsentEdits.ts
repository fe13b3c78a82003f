import type ManagedObject from "vek/ui/base/ManagedObject";
import type Component from "../Component";
import type ComponentContainer from "../ComponentContainer";

/** Asks the models that were set in the component or below it, and the components that it shows. */
export default function hasUnsentEdits(component: Component): boolean {
  const isConcerned = (one: ManagedObject) =>
    Object.values(one.oModels).some((model) => model?._hasUnsentChanges()) ||
    Boolean((one as Partial<ComponentContainer>).getComponentInstance?.()?.hasUnsavedWork());
  return [component, ...component.findAggregatedObjects(true)].some(isConcerned);
}
