/*
 * Replaces the template elements `if`, `repeat`, `with` and `alias` in view XML by the content
 * they yield. A method works out what is to stay and in which scope, hands that to `run.lift`, and
 * then removes the instruction element. `repeat` and `with` pass on a child scope that names a
 * binding context, while `alias` changes `run.aliases`, which `lookUp` reads for names that start
 * with a dot. Input that can't be used is thrown as an error made by `run.log`.
 */
import bindingInfo, { type BindingPart } from "vek/ui/base/bindingInfo";
import Context from "vek/ui/model/Context";
import objects from "vek.util.objects";
import viewXml from "../../xml/viewXml";
import evaluate from "./evaluate";
import type Scope from "./Scope";
import type TemplateRun from "./TemplateRun";

/** The elements of the template namespace. Each puts what it yields in its own place. */
const instructions = {
  if(run: TemplateRun, element: Element, scope: Scope): void {
    run.log.within(element, () => {
      // The search stops at the first branch that holds, so the tests of later branches are not
      // evaluated. A `then` has no test of its own: the one on the `if` is read for it.
      const chosen = branchesOf(run, element).find(
        (branch) => branch.localName === "else" || holds(run, branch.localName === "then" ? element : branch, scope),
      );
      if (chosen) run.lift(chosen, scope, element);
      element.remove();
    });
  },

  repeat(run: TemplateRun, element: Element, scope: Scope): void {
    const variable = variableOf(run, element);
    const list = run.parse(element.getAttribute("list") ?? "");
    if (typeof list === "string") throw run.log.error("Missing binding for ", element);
    run.warnOfFunctions(list, element);
    const {
      model: modelName,
      path = "",
      sorter,
      filters,
      parameters,
      startIndex,
      length,
    } = bindingInfo.splitPath(list);
    const model = scope.getModel(modelName);
    if (!model) throw run.log.error(`Missing model '${modelName}' in `, element);
    // The list binding serves just to fetch the contexts. They are copied into an array first,
    // because the loop needs them after the binding is destroyed.
    const binding = model.bindList(path, scope.getBindingContext(modelName), sorter, filters, parameters);
    const contexts = [...binding.getContexts(startIndex, length)] as Context[];
    binding.destroy();

    // Without a `var`, the row takes the name of the list's own model, so inside the loop that
    // name leads to the row.
    const name = variable ?? modelName;
    const inner = scope.createChild();
    run.log.within(element, () => {
      run.log.debug(element, "Starting");
      for (const [index, context] of contexts.entries()) {
        // The element itself serves the last row, so clones are taken while its content has not
        // been lifted yet. With three contexts, rows 0 and 1 get clones and row 2 the original.
        const copy = index === contexts.length - 1 ? element : (element.cloneNode(true) as Element);
        run.log.debug(element, name, "=", context.getPath());
        run.lift(copy, inner.define(name, context), element);
      }
    });
    // For an empty list the loop does nothing, and the element goes with all its content.
    element.remove();
  },

  with(run: TemplateRun, element: Element, scope: Scope): void {
    const target = bindingInfo.splitPath<BindingPart>({ path: element.getAttribute("path") ?? "" });
    const name = variableOf(run, element) ?? target.model;
    // A `var`, a model name in the path or a `helper` makes the context compulsory. A `with` that
    // has none of these may lead nowhere.
    const context = contextOf(run, element, scope, target, Boolean(name) || element.hasAttribute("helper"));
    run.log.within(element, () => {
      const path = context?.getPath() ?? target.path;
      run.log.debug(element, name, "=", path);
      const isUnchanged = !context || context === scope.getBindingContext(name);
      if (isUnchanged) run.log.warn(element, "Set unchanged path:", path);
      run.lift(element, isUnchanged ? scope : scope.createChild().define(name, context));
      element.remove();
    });
  },

  alias(run: TemplateRun, element: Element, scope: Scope): void {
    // One dot and then a name without dots: ".f" gives "f", while "f" and ".a.b" are refused.
    const name = /^\.([^.]+)$/.exec(element.getAttribute("name") ?? "")?.[1];
    if (!name) throw run.log.error("Missing proper relative name in ", element);
    const value = lookUp(run, element.getAttribute("value"));
    if (!value) throw run.log.error("Invalid value in ", element);
    // The value is looked up before this, so it may go through an outer alias of the same name.
    // That outer one is put back once the content has been lifted.
    const outer = run.aliases[name];
    run.aliases[name] = value;
    run.lift(element, scope);
    element.remove();
    run.aliases[name] = outer;
  },
};

/** Without a `then`, the `if` itself is the only branch. */
function branchesOf(run: TemplateRun, element: Element): Element[] {
  // Text and comments between the branches don't count here, since `children` holds elements
  // alone.
  const children = [...element.children];
  const is = (child: Element | undefined, name: string) =>
    child?.namespaceURI === viewXml.Namespace.Template && child.localName === name;
  if (!is(children[0], "then")) return [element];
  const { prefix } = element;
  // The slice shifts the positions by one, so `before` is the index of the child's predecessor. In
  // then, else, elseif, the last has `before` 1, finds the `else` there and is refused.
  for (const [before, child] of children.slice(1).entries()) {
    if (is(children[before], "else")) throw run.log.error(`Expected </${prefix}:if>, but instead saw `, child);
    if (!is(child, "elseif") && !is(child, "else")) {
      throw run.log.error(`Expected <${prefix}:elseif> or <${prefix}:else>, but instead saw `, child);
    }
  }
  return children;
}

function holds(run: TemplateRun, element: Element, scope: Scope): boolean {
  const result = run.attempt(element, "test", scope, () => run.log.warn(element, "Constant test condition"));
  const value = result === evaluate.NOT_READY ? false : result;
  // The text "false" fails like the boolean, but other texts hold unless empty, even "0". So does
  // an empty array.
  const outcome = Boolean(value) && value !== "false";
  const shown = typeof value === "string" ? JSON.stringify(value) : Array.isArray(value) ? "[object Array]" : value;
  run.log.debug(element, "test ==", shown, "-->", outcome);
  return outcome;
}

function variableOf(run: TemplateRun, element: Element): string | undefined {
  const variable = element.getAttribute("var");
  if (variable === "") throw run.log.error("Missing variable name for ", element);
  return variable ?? undefined;
}

/** Where a `with` leads, by way of its helper. @param mustExist Otherwise a path that leads nowhere gives nothing. */
function contextOf(
  run: TemplateRun,
  element: Element,
  scope: Scope,
  target: BindingPart,
  mustExist: boolean,
): Context | undefined {
  const model = scope.getModel(target.model);
  const path = scope.resolve(target);
  if (!model || !path) {
    if (!mustExist) return undefined;
    throw run.log.error(model ? "Cannot resolve path for " : `Missing model '${target.model}' in `, element);
  }
  const context = model.createBindingContext(path) as Context;
  if (!element.hasAttribute("helper")) return context;

  const helper = lookUp(run, element.getAttribute("helper"));
  if (typeof helper !== "function") throw run.log.error("Cannot resolve helper for ", element);
  const result = helper(context);
  // A helper that returns undefined keeps the context it was given. A text is taken as a path,
  // with the scope's context as its base and not the one given to the helper. Other results, such
  // as null or an empty text, are errors.
  if (result === undefined || result instanceof Context) return result ?? context;
  if (typeof result !== "string" || !result) throw run.log.error(`Illegal helper result '${result}' in `, element);
  return model.createBindingContext(result, scope.getBindingContext(target.model)) as Context;
}

function lookUp(run: TemplateRun, name: string | null): unknown {
  if (!name) return undefined;
  // ".f.g" is looked up as "f.g" among the aliases of this run; a name without the leading dot is
  // looked up globally.
  return name.startsWith(".") ? objects.getObject(name.slice(1), undefined, run.aliases) : objects.getObject(name);
}

export default instructions;
