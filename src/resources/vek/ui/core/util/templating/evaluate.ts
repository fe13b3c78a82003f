import bindingInfo, { type BindingInfo, type BindingPart } from "vek/ui/base/bindingInfo";
import InterfaceContext from "./InterfaceContext";
import type Scope from "./Scope";

/** For a binding whose model or function is missing. */
const NOT_READY = Symbol("not ready");

/** A binding's present value. */
function evaluate(info: BindingInfo, scope: Scope, settings: object): unknown {
  prepare(info, scope, settings);
  scope._vValue = scope._vFailure = undefined;
  try {
    scope.bindProperty("any", info);
    if (scope._vFailure) throw scope._vFailure;
    return scope._hasModelsFor(scope.mBindingInfos.any) ? scope._vValue : NOT_READY;
  } finally {
    scope.unbindProperty("any", true);
  }
}

function prepare(info: BindingInfo, scope: Scope, settings: object): void {
  info.mode = "OneTime";
  info.parts &&= info.parts.map((part) => (typeof part === "string" ? { path: part } : part));
  const parts = (info.parts ?? [info]) as BindingPart[];
  const { formatter } = info;
  if (formatter?.requiresIContext) {
    const origins = parts
      .map(bindingInfo.splitPath)
      .map((part) => ({ model: scope.getModel(part.model), path: scope.resolve(part) }));
    const context = new InterfaceContext(origins, settings);
    info.formatter = (...values) => formatter.call(scope, context, ...values);
  }
  for (const inner of [...(info.parts ?? []), ...(info.mergedFrom ?? [])])
    prepare(inner as BindingInfo, scope, settings);
}

export default Object.assign(evaluate, { NOT_READY });
