import type { Values } from "../../types";
import type Context from "./Context";
import type ODataContextBinding from "./ODataContextBinding";

/**
 * Has a form read all of its record if its fields show more than its "$select" names. The app's author can't know that: a key user
 * shows other fields. They would look empty, as if the record had nothing there.
 * @returns The form's query options.
 */
export default function widenSelect(form: ODataContextBinding, context: Context): Values | undefined {
  const { $select = "*", ...others } = form.mQueryOptions ?? {};
  const selected: string[] = [$select].flat();
  const type = form.oModel.oMetaModel._kindAt(context.getPath())?.type ?? {};
  // A part of an address may be selected by itself.
  const isMissing = (path: string) =>
    type[path.split("/")[0]]?.$kind === "Property" &&
    !selected.some((name) => name === "*" || `${path}/`.startsWith(`${name}/`));
  if (form.oModel.getDependentBindings(context).some(({ sPath }) => isMissing(sPath))) form.mQueryOptions = others;
  return form.mQueryOptions;
}
