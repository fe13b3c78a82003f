import type ManagedObject from "vek/ui/base/ManagedObject";

/**
 * Gives a matcher for the controls below the ancestor; without one, all match.
 * @param direct Only its children match.
 */
export default function Ancestor(
  ancestor?: ManagedObject | null,
  direct?: boolean,
): (control: ManagedObject) => boolean {
  return (control) => {
    if (!ancestor) return true;
    let parent = control.getParent();
    while (!direct && parent && parent !== ancestor) parent = parent.getParent();
    return parent === ancestor;
  };
}
