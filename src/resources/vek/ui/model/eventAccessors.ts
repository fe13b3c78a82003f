import type { Fireable, Listenable, Value, Values } from "./types";

/** Attach, detach and fire operations for classes without event metadata; maps capitalised names to event ids. */
export default function eventAccessors<Name extends string, Parameters = Values>(events: Record<Name, string>) {
  const members: Record<string, unknown> = {};
  for (const [name, id] of Object.entries(events)) {
    for (const verb of ["attach", "detach", "fire"]) {
      const operation = `${verb}Event`;
      members[verb + name] = function (this: Value, ...args: unknown[]) {
        this[operation](id, ...args);
        return this;
      };
    }
  }
  return members as Listenable<Name, Parameters> & Fireable<Name>;
}
