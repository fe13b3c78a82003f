import type Element from "vek/ui/core/Element";
import VariantLayoutData from "vek/ui/core/VariantLayoutData";

/** The element's layout data of one class, be it set directly or as one of several variants. */
export default function findLayoutData<Data>(
  element: Element | null | undefined,
  Class: { prototype: Data },
): Data | undefined {
  const data = element?.getLayoutData();
  const candidates: unknown[] = data instanceof VariantLayoutData ? [data, ...data.getMultipleLayoutData()] : [data];
  return candidates.find((candidate): candidate is Data => candidate instanceof (Class as never as () => void));
}
