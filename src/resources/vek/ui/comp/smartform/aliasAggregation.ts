import type ManagedObject from "vek/ui/base/ManagedObject";

const ACCESSORS = [
  ...["_sGetter", "_sMutator", "_sInsertMutator", "_sRemoveMutator"],
  ...["_sRemoveAllMutator", "_sIndexGetter", "_sDestructor"],
];

/** Leads the accessors of one multiple aggregation to those of another, which alone holds the children. */
export default function aliasAggregation(prototype: ManagedObject, alias: string, name: string): void {
  const namesOf = (aggregation: string) =>
    prototype.getMetadata().getAllAggregations()[aggregation] as unknown as Record<string, string>;
  const members = prototype as unknown as Record<string, (...args: unknown[]) => unknown>;
  for (const accessor of ACCESSORS) {
    const target = namesOf(name)[accessor];
    members[namesOf(alias)[accessor]] = function (this: typeof members, ...args) {
      return this[target](...args);
    };
  }
}
