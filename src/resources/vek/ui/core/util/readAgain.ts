import type Binding from "vek/ui/model/Binding";
import type Model from "vek/ui/model/Model";

/**
 * For a binding whose data has failed to come, or a model that could not even be bound.
 * @returns What asks for it again; nothing if only the app can do that.
 */
export default function readAgain(
  binding?: Binding,
  model: Model | null | undefined = binding?.getModel(),
): (() => void) | undefined {
  const service = model as { _requireMetadata?(): boolean; loadData?: unknown } | null | undefined;
  if (!service || service.loadData) return undefined;
  return () => {
    // Without the service's description it starts by itself, once that has come.
    if (service._requireMetadata?.() ?? true) binding?.refresh();
  };
}
