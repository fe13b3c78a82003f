import refusals from "vek/m/input/refusals";
import type ManagedObject from "vek/ui/base/ManagedObject";
import unfinished from "vek/ui/base/unfinished";
import type Control from "vek/ui/core/Control";
import isWithinReach from "vek/ui/core/isWithinReach";
import type SmartField from "./smartfield/SmartField";

type Field = Control & Partial<Pick<SmartField, "checkClientError" | "_getCheck">>;

/**
 * For whoever is about to save, to send or to leave: commits what is still being typed below the parent, waits until no
 * entry is being checked any more, and gives the first field whose entry is no value.
 */
export default async function findRefusedField(parent: ManagedObject): Promise<Control | undefined> {
  const active = document.activeElement as HTMLElement | null;
  unfinished.leave(parent);
  if (active !== document.activeElement) active?.focus({ preventScroll: true });
  for (;;) {
    const fields = parent.findAggregatedObjects(true) as Field[];
    // A field that could not ask its value list tries again.
    const refused = fields.filter(
      (field) => (field.checkClientError?.() ?? refusals.isShownBy(field)) && isWithinReach(field, parent),
    );
    const checks = refused.flatMap((field) => field._getCheck?.() ?? []);
    if (!checks.length) return refused[0];
    await Promise.all(checks);
  }
}
