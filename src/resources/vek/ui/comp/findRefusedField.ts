import type ManagedObject from "vek/ui/base/ManagedObject";
import SmartField from "./smartfield/SmartField";

/**
 * For whoever is about to save: waits until no entry below the parent is being checked any more, and gives the first smart
 * field whose entry is no value.
 */
export default async function findRefusedField(parent: ManagedObject): Promise<SmartField | undefined> {
  const findFields = () =>
    parent.findAggregatedObjects(true).filter((child): child is SmartField => child instanceof SmartField);
  for (;;) {
    // A field that could not ask its value list tries again.
    const refused = findFields().filter((field) => field.checkClientError());
    const checks = refused.flatMap((field) => field._getCheck() ?? []);
    if (!checks.length) return refused[0];
    await Promise.all(checks);
  }
}
