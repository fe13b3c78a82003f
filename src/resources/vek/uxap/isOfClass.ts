import type ManagedObject from "vek/ui/base/ManagedObject";
import type Metadata from "vek/ui/base/Metadata";

/** Like `instanceof`, for a class that need not be loaded. */
export default function isOfClass(object: ManagedObject | null, className: string): boolean {
  let metadata: Metadata | null | undefined = object?.getMetadata();
  while (metadata && metadata.getName() !== className) metadata = metadata.getParent();
  return Boolean(metadata);
}
