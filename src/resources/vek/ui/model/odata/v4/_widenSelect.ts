import type Context from "./Context";
import SyncPromise from "./lib/_SyncPromise";
import type ODataContextBinding from "./ODataContextBinding";

/**
 * Has the "$select" of a form name all that its fields show. The app's author can't know that: a key user shows other fields.
 * They would look empty, as if the record had nothing there.
 * @returns Whether it lacked something.
 */
export default function widenSelect(form: ODataContextBinding, context: Context): SyncPromise<boolean> {
  const { oModel: model } = form;
  const { oMetaModel: metaModel } = model;
  const findMissing = () => {
    const select: string[] = [form.mQueryOptions?.$select].flat();
    if (select.includes("*")) return [];
    // A part of an address may be selected by itself.
    const isSelected = (path: string) => select.some((selected) => `${path}/`.startsWith(`${selected}/`));
    const fields = model.getDependentBindings(context).filter(({ oCache, sPath }) => !oCache && !isSelected(sPath));
    return [...new Set(fields.map(({ sPath }) => sPath.split("/")[0]))];
  };
  const widen = () => {
    const type = metaModel.getMetaContext(context.getPath()).getPath();
    const missing = findMissing().filter((name) => metaModel.getObject(`${type}/${name}`)?.$kind === "Property");
    if (missing.length)
      form.mQueryOptions = { ...form.mQueryOptions, $select: [form.mQueryOptions?.$select, missing].flat(2) };
    return missing.length > 0;
  };
  // The field that asks for the read is the first of the form to get the context.
  return SyncPromise.resolve(Promise.resolve()).then(
    () => findMissing().length > 0 && metaModel.fetchEntityContainer().then(widen, () => false),
  );
}
