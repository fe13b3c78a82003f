import type { Values } from "../../types";
import type Context from "./Context";
import type ODataContextBinding from "./ODataContextBinding";

/**
 * Has a form read all of its record if its fields show more than its "$select" names. The app's author can't know that: a key user
 * shows other fields. They would look empty, as if the record had nothing there.
 * @returns The form's query options.
 */
export default function widenSelect(form: ODataContextBinding, context: Context): Values | undefined {
  const { $select, ...others } = form.mQueryOptions ?? {};
  const names: string[] = [$select ?? "*", Object.keys(others.$expand ?? {})].flat();
  // A part of an address may be selected by itself.
  const isAskedFor = (path: string) => names.some((name) => name === "*" || `${path}/`.startsWith(`${name}/`));
  const fields = form.oModel.getDependentBindings(context);
  const isTooLittle = fields.some(({ oCache, sPath }) => !oCache && sPath && !isAskedFor(sPath));
  if (isTooLittle) form.mQueryOptions = others;
  return form.mQueryOptions;
}
