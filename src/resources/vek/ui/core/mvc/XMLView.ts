// biome-ignore-all lint/suspicious/noExplicitAny: a settings record holds whatever its class accepts.
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import ManagedObject from "vek/ui/base/ManagedObject";
import log from "vek.util.log";
import script from "vek.util.script";
import type Control from "../Control";
import placeholders from "../rendering/placeholders";
import XMLTemplateProcessor from "../XMLTemplateProcessor";
import viewNeeds from "../xml/viewNeeds";
import viewXml, { type Container } from "../xml/viewXml";
import addResourceModel from "./addResourceModel";
import type KeptMarkup from "./KeptMarkup";
import loadCached from "./loadCached";
import View, { type ViewSettings } from "./View";
import type { Preprocessor } from "./viewPreprocessors";
import XMLAfterRenderingNotifier from "./XMLAfterRenderingNotifier";

/**
 * Turns an XML source into a view in two steps that must keep their order. initViewSettings finds
 * the root element, runs the preprocessors on it and leaves the result in _xContent.
 * onControllerConnected then parses that into _aParsedContent, the mix of HTML strings and
 * controls that the renderer writes. On a redraw into preserved HTML, the renderer leaves a
 * KeptMarkup here, and the notifier has it put back before the controls hear that the drawing has
 * ended.
 */
interface XMLView extends Declared<typeof viewClass> {
  /** Gives the ids and the controller: the view itself, unless it is a sub-view. */
  _oContainingView: Container;
  _xContent: Element;
  /** Pieces of HTML and the controls between them. */
  _aParsedContent: (string | Control)[] | undefined;
  _controllerName?: string;
  _resourceBundleName?: string;
  _resourceBundleUrl?: string;
  _resourceBundleLocale?: string;
  _resourceBundleAlias?: string;
  /** Only during a drawing. */
  _oKeptMarkup: KeptMarkup | undefined;
  /**
   * The controls of the latest drawing, set by the renderer once it has written them.
   */
  _aDrawnControls: Control[];
  oAfterRenderingNotifier: XMLAfterRenderingNotifier | undefined;
}

/**
 * The "xml" stage works on the source as loaded, "viewxml" on the result after the ids have been
 * completed.
 */
const PreprocessorType = { XML: "xml", VIEWXML: "viewxml", CONTROLS: "controls" } as const;

const viewClass = defineClass("vek.ui.core.mvc.XMLView").extends(
  View,
  {
    library: "vek.ui.core",
    designTime: true,
    specialSettings: { cache: "any", containingView: "any", xmlNode: "any" },
  },
  {
    initViewSettings(settings: ViewSettings): unknown {
      View._checkSource(settings);
      this._oContainingView = settings.containingView ?? this;
      // Without async state everything is done before this method returns, so _xContent is ready
      // for the parsing.
      if (!this.oAsyncState) return apply(this, preprocessNow(this, rootOf(settings)), settings);
      // While this is set, the renderer passes false instead of the view's id as the preserve
      // mark. onControllerConnected lifts it once there is parsed content.
      this.oAsyncState.suppressPreserve = true;
      const load = () => preprocess(this, settings);
      // The cache serves only views with a name. One made from viewContent or xmlNode is
      // preprocessed each time, even if cache settings are given.
      const loading = settings.cache && settings.viewName ? loadCached(this, settings.cache, load) : load();
      return loading.then((root) => apply(this, root, settings));
    },

    getControllerName(): string | undefined {
      return this._controllerName;
    },

    /** A sub-view stands for an HTML element within a control of another view. */
    isSubView(): boolean {
      return this._oContainingView !== this;
    },

    onControllerConnected(): void {
      // A sub-view without a settings preprocessor of its own takes that of its containing view.
      const settings = this._fnSettingsPreprocessor ?? this._oContainingView._fnSettingsPreprocessor;
      const parse = () => XMLTemplateProcessor.parseTemplate(this._xContent, this);
      this._aParsedContent = ManagedObject.runWithPreprocessors(parse, { settings });
      if (this.oAsyncState) delete this.oAsyncState.suppressPreserve;
    },

    _getNotifier(): XMLAfterRenderingNotifier {
      // Made at the first redraw into kept markup, then reused until exit destroys it.
      this.oAfterRenderingNotifier ??= new XMLAfterRenderingNotifier().addDelegate({
        onAfterRendering: () => this.onAfterRenderingBeforeChildren(),
      });
      return this.oAfterRenderingNotifier;
    },

    onAfterRenderingBeforeChildren(): void {
      // Cleared at once, so that no kept markup outlives the drawing it was collected for.
      this._oKeptMarkup?.putBack();
      this._oKeptMarkup = undefined;
    },

    _onChildRerenderedEmpty(child: Control, node: Element): boolean {
      node.replaceWith(placeholders.createStandBy(child.getId()));
      return true;
    },

    _addCloneSettings(settings: Record<string, any>, suffix: string): void {
      View.prototype._addCloneSettings.call(this, settings, suffix);
      const { xmlNode, containingView } = this._mSettings;
      if (!xmlNode) return;
      // A deep copy, because the ids are rewritten below and the original's XML must stay as it
      // is.
      Object.assign(settings, { xmlNode: xmlNode.cloneNode(true), containingView });
      if (!containingView) return;
      // The copy's ids come from the same containing view as the original's.
      for (const element of [settings.xmlNode, ...viewXml.descendants(settings.xmlNode)]) {
        // With the suffix "3", the id "box" becomes "box-3". Elements without an id are left
        // alone.
        if (element.hasAttribute("id")) element.setAttribute("id", `${element.getAttribute("id")}-${suffix}`);
      }
    },

    exit(): void {
      this.oAfterRenderingNotifier?.destroy();
      View.prototype.exit.call(this);
    },
  },
);

/** A view written in XML, which may mix controls with HTML. Its HTML keeps its nodes when the view is drawn anew. */
const XMLView = Object.assign(viewClass, {
  _sType: "XML",
  asyncSupport: true,
  PreprocessorType,

  registerPreprocessor(
    type: string,
    preprocessor: Preprocessor,
    ...rest: [syncSupport?: boolean, onDemand?: boolean | object, settings?: object]
  ): void {
    // Case doesn't matter: "viewXml" becomes the key VIEWXML and is registered as "viewxml". An
    // unknown type is logged and ignored.
    const key = type.toUpperCase();
    const known = PreprocessorType[key as keyof typeof PreprocessorType];
    if (known) View.registerPreprocessor(known, preprocessor, "XML", ...rest);
    else log.error(`Preprocessor could not be registered due to unknown sType "${key}"`, "vek.ui.core.mvc.XMLView");
  },
});

/**
 * If several sources are given, viewName wins over viewContent, and viewContent over xmlNode.
 */
function rootOf({ viewName, viewContent, xmlNode }: ViewSettings): Element {
  if (viewName) return XMLTemplateProcessor.loadTemplate(viewName);
  return viewContent ? viewXml.toRoot(viewContent) : xmlNode;
}

function preprocessNow(view: XMLView, source: Element): Element {
  const root = view.runPreprocessor("xml", source, true);
  // The ids are completed only if a "viewxml" preprocessor is there to see them.
  return view.hasPreprocessor("viewxml") ? view.runPreprocessor("viewxml", withFullIds(view, root), true) : root;
}

async function preprocess(view: XMLView, settings: ViewSettings): Promise<Element> {
  // A named view is fetched asynchronously here, so rootOf only handles the other two sources.
  const name = settings.viewName && vek.util.getResourceName(settings.viewName, ".view.xml");
  const source = name
    ? (await vek.util.loadResource<Document>(name, { async: true })).documentElement
    : rootOf(settings);
  const root = await view.runPreprocessor("xml", source);
  const complete = view.hasPreprocessor("viewxml")
    ? await view.runPreprocessor("viewxml", withFullIds(view, root))
    : root;
  // Comes after the preprocessors, since they may change the XML, and is awaited before the root
  // is handed on for parsing.
  await viewNeeds.ofXml(complete);
  return complete;
}

const withFullIds = (view: XMLView, root: Element): Element => XMLTemplateProcessor.enrichTemplateIds(root, view);

/**
 * Shared end of the synchronous, asynchronous and cached ways.
 */
function apply(view: XMLView, root: Element, settings: ViewSettings): void {
  view._xContent = root;
  View._supportInfo?.({
    context: root,
    env: {
      caller: "view",
      viewinfo: script.deepExtend({}, view),
      settings: script.deepCopy(settings),
      type: "xmlview",
    },
  });
  // A sub-view's root is an HTML element, so no view attributes or resource model are taken from
  // it, and a controller in its settings is dropped.
  if (view.isSubView()) {
    delete settings.controller;
    return;
  }
  XMLTemplateProcessor.parseViewAttributes(root, view, settings);
  // The bundle fields are read only after the root's attributes have been parsed.
  addResourceModel(view, {
    resourceBundleName: view._resourceBundleName,
    resourceBundleUrl: view._resourceBundleUrl,
    resourceBundleLocale: view._resourceBundleLocale,
    resourceBundleAlias: view._resourceBundleAlias,
  });
}

declare global {
  interface VekTypes {
    "vek.ui.core.mvc.XMLView": XMLView;
  }
  interface VekUi {
    xmlview(id: string | ViewSettings, settings?: string | ViewSettings): XMLView;
  }
}

vek.ui.xmlview = (id, settings) => vek.ui.view(id, settings, "XML");
// Registered on demand: it runs only for views whose preprocessors setting has an "xml" entry, and
// a second on-demand registration of this type is refused.
XMLView.registerPreprocessor("xml", "vek.ui.core.util.XMLPreprocessor", true, true);

export default XMLView;
