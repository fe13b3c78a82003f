import type ManagedObject from "vek/ui/base/ManagedObject";

/** By name, so that no class is loaded only to be asked for. */
export default function isA(node: unknown, ...classNames: string[]): boolean {
  return classNames.some((name) => (node as ManagedObject | null)?.getMetadata?.().isKindOf(name));
}
