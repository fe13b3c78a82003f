import type ManagedObject from "vek/ui/base/ManagedObject";
import type Control from "vek/ui/core/Control";
import ElementRegistry from "vek/ui/core/ElementRegistry";

/** Takes the focus out of a field, to the cell or row around it if there is one, so that no letter follows. */
export default function leaveFocus(field: Control): void {
  const active = document.activeElement as HTMLElement | null;
  let owner: ManagedObject | null | undefined = ElementRegistry.closest(active);
  while (owner && owner !== field) owner = owner.getParent();
  if (!active || !owner) return;
  field.getDomRef()?.parentElement?.closest<HTMLElement>("[tabindex]")?.focus({ preventScroll: true });
  if (document.activeElement === active) active.blur();
}
