import ClientTreeBinding from "./ClientTreeBinding";
import ClientTreeBindingAdapter from "./ClientTreeBindingAdapter";
import type TreeBinding from "./TreeBinding";

/** Lets a tree binding be read as the list of its visible nodes. @returns False for a kind that cannot be. */
export default function readAsRows(binding: TreeBinding & { applyAdapterInterface?(): void }): boolean {
  if ("getLength" in binding) return true;
  if (binding instanceof ClientTreeBinding) ClientTreeBindingAdapter.apply(binding);
  else binding.applyAdapterInterface?.();
  return "getLength" in binding;
}
