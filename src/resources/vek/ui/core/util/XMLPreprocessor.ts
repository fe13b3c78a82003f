// biome-ignore-all lint/suspicious/noExplicitAny: the settings hold whatever formatters want to read.
import Context from "vek/ui/model/Context";
import log from "vek.util.log";
import script from "vek.util.script";
import type { ViewInfo } from "../mvc/viewPreprocessors";
import viewXml from "../xml/viewXml";
import type { Callbacks, Visitor } from "./templating/createCallbacks";
import RunLog from "./templating/RunLog";
import Scope from "./templating/Scope";
import TemplateRun from "./templating/TemplateRun";

export type { Callbacks, Visitor };

/** By namespace, or by that, a blank and a local name. */
const visitors = new Map<string, Visitor | null>();

/** Templating: works out conditions, loops, variables and bindings in a view's XML before any control is made. */
const XMLPreprocessor = {
  /** @param settings `models` and `bindingContexts` by name, and what formatters want to read. */
  process(root: Element, viewInfo: ViewInfo, settings: Record<string, any> = {}): Element {
    return TemplateRun.timed("process", () => {
      const run = new TemplateRun(viewInfo, settings, ({ namespaceURI, localName }) =>
        find(String(namespaceURI), localName),
      );
      const { models, bindingContexts } = settings;
      run.log.debug(undefined, "Start processing", viewInfo.caller);
      const contexts = bindingContexts instanceof Context ? { undefined: bindingContexts } : bindingContexts;
      for (const name in contexts) run.log.debug(undefined, name, "=", contexts[name]);
      viewInfo._supportInfo?.({
        context: root,
        env: {
          caller: "view",
          viewinfo: script.deepCopy(viewInfo),
          settings: script.deepCopy(settings),
          clone: root.cloneNode(true),
          type: "template",
        },
      });

      run.requireModules(root);
      run.visitNode(root, new Scope().applySettings({ models, bindingContexts }));
      run.log.debug(undefined, "Finished processing", viewInfo.caller);
      return root;
    });
  },

  /** Hands the elements of a namespace, or those of one name in it, to a visitor. @returns The one that had them. */
  plugIn(visitor: Visitor | null, namespace: string, localName?: string): Visitor {
    if ((visitor !== null && typeof visitor !== "function") || visitor === XMLPreprocessor.visitNodeWrapper) {
      throw new Error(`Invalid visitor: ${visitor}`);
    }
    const { Template, Core } = viewXml.Namespace;
    if (!namespace || namespace === Template || namespace === Core || namespace.includes(" ")) {
      throw new Error(`Invalid namespace: ${namespace}`);
    }
    log.debug(`Plug-in visitor for namespace '${namespace}', local name '${localName}'`, null, RunLog.COMPONENT);
    const displaced = find(namespace, localName);
    visitors.set(localName ? `${namespace} ${localName}` : namespace, visitor);
    return displaced ?? XMLPreprocessor.visitNodeWrapper;
  },

  visitNodeWrapper: (element: Element, callbacks: Callbacks): void => callbacks.visitNode(element),
};

function find(namespace: string, localName?: string): Visitor | null | undefined {
  return (localName ? visitors.get(`${namespace} ${localName}`) : undefined) ?? visitors.get(namespace);
}

export default XMLPreprocessor;
