// biome-ignore-all lint/suspicious/noExplicitAny: the settings hold whatever formatters want to read.
import BindingParser from "vek/ui/base/BindingParser";
import type { BindingInfo } from "vek/ui/base/bindingInfo";
import measure from "vek.util.measure";
import CustomizingConfiguration from "../../CustomizingConfiguration";
import type { ViewInfo } from "../../mvc/viewPreprocessors";
import XMLTemplateProcessor from "../../XMLTemplateProcessor";
import viewXml from "../../xml/viewXml";
import createCallbacks, { type Visitor } from "./createCallbacks";
import evaluate from "./evaluate";
import instructions from "./instructions";
import RunLog from "./RunLog";
import type Scope from "./Scope";

const { NOT_READY } = evaluate;

/** One walk through a template, which changes it in place. */
export default class TemplateRun {
  readonly log: RunLog;
  /** What names with a leading "." mean. */
  readonly aliases: Record<string, unknown> = Object.create(null);
  /**
   * Fragments as they were loaded, by name, so that one inserted repeatedly in a run is loaded
   * once. The walk must not touch these elements, only copies of them.
   */
  private readonly fragments = new Map<string, Element>();
  /** Of the view or fragment that is being walked. */
  private currentName: string | undefined;

  constructor(
    readonly viewInfo: ViewInfo,
    readonly settings: Record<string, any>,
    private readonly findVisitor: (element: Element) => Visitor | null | undefined,
  ) {
    this.log = new RunLog(viewInfo.caller);
    // Starts with the view's name and changes while a fragment is inserted.
    this.currentName = viewInfo.name;
  }

  requireModules(root: Element): void {
    // Splits at white space, so " a.B  a.C " gives two names; without the attribute the list is
    // empty. Callers do this before they visit the root, so that the modules have been asked for
    // when its bindings are evaluated.
    const names = root.getAttribute("template:require")?.match(/\S+/g) ?? [];
    vek.util.require(...names);
  }

  visitNode(node: Node, scope: Scope): void {
    if (!(node instanceof Element)) return;
    const report = (moment: string) =>
      this.viewInfo._supportInfo?.({ context: node, env: { caller: "visitNode", [moment]: { name: node.tagName } } });
    report("before");
    // An element that has been dealt with may be gone from the tree or already walked by its
    // visitor, so its attributes and children are left alone here.
    if (this.visitSpecial(node, scope)) return;
    this.visitAttributes(node, scope);
    this.visitChildNodes(node, scope);
    report("after");
  }

  /** @returns Whether the element has been dealt with. */
  private visitSpecial(element: Element, scope: Scope): boolean {
    if (element.namespaceURI === viewXml.Namespace.Template) {
      // Looks at own keys only, so that a tag named like an inherited member, such as toString, is
      // refused too.
      if (!Object.hasOwn(instructions, element.localName)) throw this.log.error("Unexpected tag ", element);
      instructions[element.localName as keyof typeof instructions](this, element, scope);
      return true;
    }
    // When no extension applies this gives false, and the extension point is walked like an
    // ordinary element, which keeps and processes its default content.
    if (viewXml.isCore(element, "ExtensionPoint")) return this.extend(element, scope);
    if (viewXml.isCore(element, "Fragment") && element.getAttribute("type") === "XML") {
      const name = this.attempt(element, "fragmentName", scope);
      // If the name is not ready, the element stays in the tree with its attributes and children
      // unvisited.
      if (name !== NOT_READY) this.insertFragment(String(name), element, scope);
      return true;
    }
    const visitor = this.findVisitor(element);
    if (!visitor) return false;
    this.log.within(element, () => {
      this.log.debug(element, "Calling visitor");
      const result = visitor(element, createCallbacks(this, scope));
      // The walk goes on at once and cannot wait, so even the promise of an async visitor ends the
      // run.
      if (result !== undefined) throw this.log.error("Unexpected return value from visitor for ", element);
    });
    return true;
  }

  visitAttributes(element: Element, scope: Scope): void {
    // The attributes form a live list; without the copy, removing one during the loop would shift
    // the others.
    for (const attribute of [...element.attributes].reverse()) {
      const report = (moment: string) =>
        this.viewInfo._supportInfo?.({
          context: undefined,
          env: { caller: "visitAttributes", [moment]: { name: attribute.name, value: attribute.value } },
        });
      report("before");
      // Caught for each attribute, so that a throwing formatter leaves its own attribute as it was
      // and the others are still worked out.
      try {
        this.visitAttribute(element, attribute, scope);
      } catch (error) {
        this.log.debug(element, "Error in formatter:", error);
      }
      report("after");
    }
  }

  /** A binding that is not ready stays, for the control to bind. */
  private visitAttribute(element: Element, attribute: Attr, scope: Scope): void {
    const value = this.valueOf(this.parse(attribute.value), scope, evaluate.attribute);
    if (value === NOT_READY) {
      this.log.debug(element, "Binding not ready for attribute", attribute.name);
    } else if (value === undefined || value === null) {
      this.log.debug(element, "Removed attribute", attribute.name);
      element.removeAttributeNode(attribute);
    } else if (value !== attribute.value) {
      this.log.debug(element, attribute.name, "=", value);
      // Other values are written as text: false becomes "false", and an empty string stays as an
      // empty attribute.
      attribute.value = String(value);
    }
  }

  visitChildNodes(element: Element, scope: Scope): void {
    for (const child of viewXml.childNodes(element)) this.visitNode(child, scope);
  }

  /** Visits an element's children and moves them in front of the target. */
  lift(element: Element, scope: Scope, target = element): void {
    // Visiting comes first because it can replace or remove children; what is moved afterwards is
    // the finished content, in its order.
    this.visitChildNodes(element, scope);
    target.before(...element.childNodes);
  }

  parse(text: string, unescaping?: boolean): BindingInfo | string {
    // The type of the result tells the callers what they have: a string is a constant, an object
    // is a binding.
    return BindingParser.complexParser(text, this.aliases, unescaping, true) ?? text;
  }

  /** The value of a text that the run cannot do without; warns where it is not ready. */
  demand(text: string, element: Element | undefined, scope: Scope, onConstant?: () => void): unknown {
    const parsed = this.parse(text, true);
    const value = this.valueOf(parsed, scope);
    // Missing functions also make the value NOT_READY, so they are tested first to get the warning
    // that names them.
    if (typeof parsed === "string") onConstant?.();
    else if (parsed.functionsNotFound) this.warnOfFunctions(parsed, element);
    else if (value === NOT_READY) this.log.warn(element, "Binding not ready");
    return value;
  }

  /** Demands an attribute's value. A formatter that throws counts as not ready. */
  attempt(element: Element, attribute: string, scope: Scope, onConstant?: () => void): unknown {
    try {
      // A missing attribute is treated as an empty text, which goes through the same parsing.
      return this.demand(element.getAttribute(attribute) ?? "", element, scope, onConstant);
    } catch (error) {
      this.log.warn(element, "Error in formatter:", error);
      return NOT_READY;
    }
  }

  warnOfFunctions({ functionsNotFound }: BindingInfo, element?: Element): void {
    if (functionsNotFound) this.log.warn(element, "Function name(s)", functionsNotFound.join(", "), "not found");
  }

  private valueOf(parsed: BindingInfo | string, scope: Scope, read: typeof evaluate.attribute = evaluate): unknown {
    if (typeof parsed === "string") return parsed;
    return parsed.functionsNotFound ? NOT_READY : timed("evaluate", () => read(parsed, scope, this.settings));
  }

  /** A fragment may include itself only within a `with` or `repeat`, which bring a new scope. */
  insertFragment(name: string, element: Element, scope: Scope): void {
    // A name is in the set only while its fragment is being inserted, so the same fragment twice
    // in a row is allowed. If A includes B and B includes A in one scope, A is still there and the
    // run ends.
    if (scope.$mFragmentContexts.has(name)) throw this.log.error(`Cyclic reference to fragment '${name}' `, element);
    this.log.within(element, () => {
      this.log.debug(element, "fragmentName =", name);
      const outerName = this.currentName;
      this.currentName = name;
      scope.$mFragmentContexts.add(name);

      const loaded =
        this.fragments.get(name) ?? timed("load", () => XMLTemplateProcessor.loadTemplate(name, "fragment"));
      this.fragments.set(name, loaded);
      // The walk changes what it visits, so each insertion works on its own deep copy, made for
      // the template's document.
      const root = element.ownerDocument.importNode(loaded, true);
      this.requireModules(root);
      if (viewXml.isCore(root, "FragmentDefinition")) {
        this.lift(root, scope, element);
      } else {
        // The root goes into the tree before it is visited: if it is itself a fragment reference,
        // its content is put in with before(), which does nothing on a node without a parent.
        element.before(root);
        this.visitNode(root, scope);
      }
      element.remove();

      // Extension points are looked up under the name of the fragment around them, so those after
      // this one need the outer name again.
      this.currentName = outerName;
      scope.$mFragmentContexts.delete(name);
    });
  }

  /** @returns Whether customizing has put an XML fragment in the extension point's place. */
  private extend(element: Element, scope: Scope): boolean {
    const name = this.attempt(element, "name", scope);
    if (name === NOT_READY) return false;
    if (name !== element.getAttribute("name")) this.log.debug(element, "name =", name);
    const extension = CustomizingConfiguration.getViewExtension(
      this.currentName ?? "",
      String(name),
      this.viewInfo.componentId,
    );
    // Other kinds of extension, and no extension at all, leave the element to the ordinary walk.
    if (extension?.className !== "vek.ui.core.Fragment" || extension.type !== "XML") return false;
    this.insertFragment(extension.fragmentName, element, scope);
    return true;
  }

  static timed = timed;
}

function timed<Result>(step: string, work: () => Result): Result {
  const id = `${RunLog.COMPONENT}/${step}`;
  measure.average(id, "", RunLog.COMPONENT);
  try {
    return work();
  } finally {
    // Also closes the measurement when the work throws, and the error still reaches the caller.
    measure.end(id);
  }
}
