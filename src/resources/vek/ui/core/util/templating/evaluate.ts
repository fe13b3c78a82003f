import BindingParser from "vek/ui/base/BindingParser";
import bindingInfo, { type BindingInfo, type BindingPart, type Formatter } from "vek/ui/base/bindingInfo";
import JSONModel from "vek/ui/model/json/JSONModel";
import MetaModel from "vek/ui/model/MetaModel";
import strings from "vek.util.strings";
import InterfaceContext from "./InterfaceContext";
import type Scope from "./Scope";

/** For a binding whose model or function is missing. */
const NOT_READY = Symbol("not ready");

/** What a binding may say that only names a value. */
const PLAIN = ["path", "model", "bindingString"];

/** A binding's present value. */
function evaluate(info: BindingInfo, scope: Scope, settings: object): unknown {
  // Most are such: a page has hundreds for its cards, and a real binding takes a hundred times as long.
  if (Object.keys(info).every((key) => PLAIN.includes(key))) {
    const { model: name, path = "" } = bindingInfo.splitPath({ ...info });
    const model = scope.getModel(name);
    if (model instanceof JSONModel) return model.getProperty(path, scope.getBindingContext(name));
  }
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
  info.parts &&= info.parts.map(toRecord);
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

/**
 * The value for an attribute, which will be read once more. What a service says of itself, such as a label in braces, is
 * no binding then. Only an app's formatter may make one of it.
 */
function evaluateAttribute(info: BindingInfo, scope: Scope, settings: object): unknown {
  const isText = findTexts(info, scope);
  if (isText.includes(true)) {
    const format = info.formatter ?? ((...values) => (values.length > 1 ? values.join(" ") : values[0]));
    const escaping: Formatter = (...values) =>
      escapeWithin(
        format(...values),
        values.filter((_, i) => isText[i]),
      );
    info.formatter = Object.assign(escaping, format);
  }
  return evaluate(info, scope, settings);
}

/** For each part, whether it is a metamodel's and reaches the result as it is. */
function findTexts(info: BindingInfo, scope: Scope): boolean[] {
  const { formatter, parts, mergedFrom } = info;
  const isPlain = !formatter || Boolean(formatter.textFragments || formatter.isExpression);
  if (!parts) return [isPlain && scope.getModel(bindingInfo.splitPath(info).model) instanceof MetaModel];
  const inner = mergedFrom ?? (parts.map(toRecord) as BindingInfo[]);
  return inner.flatMap((part) => findTexts(part, scope).map((is) => is && isPlain));
}

/** The rest of the result may well be a binding of the app's own, so that only these texts in it are escaped. */
function escapeWithin(result: unknown, texts: unknown[]): unknown {
  const special = texts.filter((text) => typeof text === "string" && BindingParser.escape(text) !== text) as string[];
  if (typeof result !== "string" || !special.length) return result;
  return result.replace(new RegExp(special.map(strings.escapeRegExp).join("|"), "g"), BindingParser.escape);
}

const toRecord = (part: BindingPart | string): BindingPart => (typeof part === "string" ? { path: part } : part);

export default Object.assign(evaluate, { NOT_READY, attribute: evaluateAttribute });
