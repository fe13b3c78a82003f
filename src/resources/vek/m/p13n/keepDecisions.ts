import type ManagedObject from "vek/ui/base/ManagedObject";
import JSONModel from "vek/ui/model/json/JSONModel";
import script from "vek.util.script";

type Decision = ManagedObject & { getColumnKey(): string };

/**
 * Notes the items that say what the user has decided about columns or fields.
 * @returns Puts them back: their list, its order and their values. What has come since goes if `isUndone` says so.
 */
export default function keepDecisions(
  panel: ManagedObject,
  name: string,
): (isUndone: (key: string) => boolean) => void {
  const decisions = (): Decision[] => panel.getAggregation(name, []) as Decision[];
  const kept = decisions().map((item) => ({
    item,
    key: item.getColumnKey(),
    settings: Object.keys(item.getMetadata().getAllProperties()).map((one) => [one, item.getProperty(one)] as const),
  }));
  const restoreModel = keepList(panel, name);

  return (isUndone) => {
    restoreModel();
    for (const item of decisions()) {
      const key = item.getColumnKey();
      if (!isUndone(key) || kept.some((one) => one.key === key)) continue;
      // What stands in a model that can't be put back says nothing any more.
      if (!panel.isBound(name)) item.destroy();
      else for (const one of Object.keys(item.getMetadata().getAllProperties())) clear(item, one);
    }
    for (const [index, { item, key, settings }] of kept.entries()) {
      const present = decisions().find((one) => one.getColumnKey() === key);
      const Decided = item.getMetadata().getClass() as new () => Decision;
      const decision = present ?? (item.bIsDestroyed ? new Decided() : item);
      for (const [one, value] of settings) decision.setProperty(one, value);
      if (decisions()[index] !== decision) panel.insertAggregation(name, decision, index);
    }
  };
}

function clear(item: Decision, name: string): void {
  if (name !== "columnKey") item.setProperty(name, null);
}

/** For a list that the app holds in a model: a reset, or a first decision, has changed it there. */
function keepList(panel: ManagedObject, name: string): () => void {
  const binding = panel.getBinding(name);
  const model = binding?.getModel();
  const read = () => model?.getProperty(binding?.getPath() ?? "", binding?.getContext());
  const list = read();
  if (!(model instanceof JSONModel) || !Array.isArray(list)) return () => {};
  const entries = list.map((entry) => (script.isPlainObject(entry) ? { ...entry } : entry));
  return () => {
    if (!script.equal(read(), entries)) model.setProperty(binding?.getPath() ?? "", entries, binding?.getContext());
  };
}
