import modules from "vek/ui/loader/modules";
import objects from "vek.util.objects";
import classNameOf from "./classNameOf";
import viewXml from "./viewXml";

type Kind = "view" | "fragment";

/**
 * Fetches side by side what a view would else fetch while it is read, which holds up the page and fails where a policy
 * forbids `eval`. What can't be fetched is left for the reader to report.
 */
const viewNeeds = {
  /** The file of a view or fragment, and all that it names. */
  async ofFile(name: string, kind: Kind = "view", seen = new Set<string>()): Promise<void> {
    const file = vek.util.getResourceName(name, `.${kind}.xml`);
    if (seen.has(file)) return;
    seen.add(file);
    const content = await vek.util.loadResource<Document | null>(file, { async: true, failOnError: false });
    if (content) await viewNeeds.ofXml(content.documentElement, seen);
  },

  async ofXml(root: Element, seen = new Set<string>()): Promise<void> {
    const elements = [root, ...viewXml.descendants(root)].filter((element) => !viewXml.isMarkup(element));
    const controller = root.getAttribute("controllerName");
    const classes = [
      ...missing(controller ? [controller] : [], ".controller"),
      ...missing(elements.filter(isClass).map(classNameOf), ""),
    ];
    const files = elements.map(fileOf).filter((file) => file !== undefined);
    if (!classes.length && !files.length) return;
    await Promise.allSettled([
      ...classes.map((name) => vek.ui.requireAsync(name)),
      ...files.map(([name, kind]) => viewNeeds.ofFile(name, kind, seen)),
    ]);
  },
};

/** Elements with small letters are places for children. */
const isClass = (element: Element): boolean =>
  /^[\w.]+$/.test(element.namespaceURI ?? "") &&
  /^[A-Z]/.test(element.localName) &&
  !viewXml.isCore(element, "FragmentDefinition");

/** The modules of the classes that aren't there yet. One that a bundle has brought may need others that are in none. */
const missing = (classNames: string[], ending: string): string[] =>
  [...new Set(classNames)].flatMap((name) => {
    const module = vek.util.getResourceName(name, ending);
    const known = modules.get(module);
    return known?.state === "loaded" || (!known && objects.getObject(name)) ? [] : [module];
  });

/** Names with braces are known only once the view is templated. */
function fileOf(element: Element): [name: string, kind: Kind] | undefined {
  const isFragment = viewXml.isCore(element, "Fragment") && (element.getAttribute("type") ?? "XML") === "XML";
  const isView = element.namespaceURI === viewXml.Namespace.Mvc && element.localName === "XMLView";
  const name = element.getAttribute(isFragment ? "fragmentName" : "viewName");
  if (!name || name.includes("{") || !(isFragment || isView)) return undefined;
  return [name, isFragment ? "fragment" : "view"];
}

export default viewNeeds;
