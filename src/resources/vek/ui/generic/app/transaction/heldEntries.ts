import leftEntries, { type LeftEntry } from "vek/ui/base/leftEntries";
import unfinished from "vek/ui/base/unfinished";
import Control from "vek/ui/core/Control";
import isWithinReach from "vek/ui/core/isWithinReach";
import type Context from "vek/ui/model/Context";
import describeEntries from "vek/ui/model/odata/v2/model/describeEntries";
import type ODataModel from "vek/ui/model/odata/v2/ODataModel";
import getText from "../getText";
import MessageUtil from "../util/MessageUtil";
import Documents from "./Documents";

interface Place {
  key: string;
  property: string;
  text?: unknown;
}

/** What fields hold of a document since it is no value, or not yet: whatever is done with the document would go without it. */
const heldEntries = {
  /**
   * Commits what is being typed.
   * @param onChecked Called once nothing is being checked any more.
   * @param requireValues For who needs the document complete: has its fields refuse the want of a value.
   * @returns Nothing if the document has all; else a promise, which fails, once the user has been told, if something is left.
   */
  check(
    context: Context,
    onChecked: () => void,
    requireValues?: typeof leftEntries.requireValues,
  ): Promise<void> | undefined {
    const model = context.getModel() as ODataModel;
    const documents = Documents.of(model);
    const root = rootAt(documents, context.getPath());
    const active = document.activeElement;
    unfinished.leaveAll();
    if (active instanceof HTMLElement && active !== document.activeElement) active.focus({ preventScroll: true });

    const isMeant = (entry: LeftEntry) =>
      isWithinSight(entry) && placesOf(entry, model).some(({ key }) => documents.rootOf(key) === root);
    const find = () => leftEntries.find((entry): entry is LeftEntry => isMeant(entry));
    const complete = () =>
      requireValues?.((field) => isMeant({ field, bindings: [field.getBinding("value") ?? []].flat() }));
    if (!root) return undefined;
    // A name that is being checked may bring values along.
    if (!find().length) complete();
    if (!find().length) return undefined;
    return leftEntries.settle(isMeant).then(() => {
      onChecked();
      complete();
      const left = find();
      if (!left.length) return;
      const texts = left.map((entry) => {
        const [{ key, property, text }] = placesOf(entry, model);
        const described = describeEntries(model, key, { [property]: text || {} });
        return getText("ENTRY_HELD", [`${documents.nameOf(key)}: ${described}`]);
      });
      for (const text of texts) MessageUtil.addTransientErrorMessage(text);
      MessageUtil.handleTransientMessages({});
      throw new Error(texts[0]);
    });
  },
};

function rootAt(documents: Documents, path: string): string | undefined {
  const key = documents.keyAt(path);
  return key && documents.rootOf(key);
}

/** On whatever page: but in a closed dialog, what was refused has been given up. */
function isWithinSight({ field }: LeftEntry): boolean {
  return !(field instanceof Control) || isWithinReach(field, field.getUIArea() ?? undefined);
}

function placesOf({ bindings, record, ...more }: LeftEntry, model: ODataModel): Place[] {
  const known = more as { path?: string; text?: unknown };
  const paths = bindings
    .filter((binding) => binding.getModel() === model)
    .map((binding) => ({ path: binding._getResolvedPath(), text: binding.oDataState?.getInvalidValue() }));
  if (!paths.length && record?.context?.getModel() === model)
    paths.push({ path: model.resolve(known.path, record.context), text: known.text });
  return paths.flatMap(({ path, text }) => {
    const [, key, property] = /^\/(.*)\/([^/]+)$/.exec(model.resolve(path, undefined, true) ?? "") ?? [];
    return key ? { key, property, text: text ?? known.text } : [];
  });
}

export default heldEntries;
