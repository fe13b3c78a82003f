import Helper from "./_Helper";
import type { QueuedRequest } from "./_Requestor";

interface Part {
  entities: readonly string[];
  changes: QueuedRequest[];
}

/** Parts a change set: one order's changes and those of its items stay together, another order's are by themselves. */
export default function unrelatedParts(changeSet: QueuedRequest[]): QueuedRequest[][] {
  let parts: Part[] = [];
  for (const change of changeSet) {
    const entities = change.changed ?? [Helper.dropQuery(change.url)];
    const related = parts.filter((part) => part.entities.some((entity) => entities.includes(entity)));
    const whole = {
      entities: [...related.flatMap((part) => part.entities), ...entities],
      changes: [...related.flatMap((part) => part.changes), change],
    };
    parts = [...parts.filter((part) => !related.includes(part)), whole];
  }
  return parts.map(({ changes }) => changeSet.filter((change) => changes.includes(change)));
}
