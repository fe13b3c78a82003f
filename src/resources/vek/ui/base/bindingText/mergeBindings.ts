import bindingInfo, { type BindingInfo, type BindingPart, type Formatter } from "../bindingInfo";

/**
 * One binding that hands the values of several to a formatter. Parts cannot have parts, so those of a composite
 * binding join the list, and its value is worked out from them before the formatter runs.
 */
export default function mergeBindings(bindings: BindingInfo[], formatter: Formatter): BindingInfo {
  const parts = bindings.flatMap((binding) => {
    const own = (binding.parts ?? [binding]).map(toPart);
    if (bindingInfo.worksOnValues(binding)) for (const part of own) part.isOperand = true;
    return own;
  });
  if (!bindings.some((binding) => binding.parts)) return { parts, formatter };

  const merged = function (this: { sId: string }, ...values: unknown[]) {
    const own = bindings.map((binding) =>
      binding.parts ? combine(this, binding, values.splice(0, binding.parts.length)) : values.shift(),
    );
    return formatter.apply(this, own);
  };
  return { parts, formatter: Object.assign(merged, formatter), mergedFrom: bindings };
}

function toPart(part: BindingPart | string): BindingPart {
  return bindingInfo.splitPath(typeof part === "string" ? { path: part } : part);
}

function combine(receiver: { sId: string }, binding: BindingInfo, values: unknown[]): unknown {
  if (binding.formatter) return binding.formatter.apply(receiver, values);
  const type = bindingInfo.createType(binding, receiver?.sId);
  return type ? type.formatValue(values, "string") : values.join(" ");
}
