// biome-ignore-all lint/suspicious/noExplicitAny: only its caller knows what a fragment holds.
import defineClass, { type Declared, type ManagedArguments } from "vek/ui/base/defineClass";
import ManagedObject from "vek/ui/base/ManagedObject";
import type Control from "./Control";
import type VekElement from "./Element";
import ElementRegistry from "./ElementRegistry";
import XMLTemplateProcessor from "./XMLTemplateProcessor";
import ControlReader from "./xml/ControlReader";
import viewXml, { type Container } from "./xml/viewXml";

export interface FragmentSettings {
  /** Goes in front of the ids in the fragment. */
  id?: string;
  type?: string;
  /** The file is "NAME.fragment.xml". */
  fragmentName?: string;
  fragmentContent?: unknown;
  containingView?: Container;
  /** Holds the event handlers and formatters; by default the containing view's controller. */
  oController?: object;
}

interface Fragment extends Declared<typeof fragmentClass> {
  _oContainingView: Container;
  _sFragmentName: string | undefined;
  _sExplicitId: string | undefined;
  _aContent: Control[];
  oController: object | undefined;
}

const fragmentClass = defineClass("vek.ui.core.Fragment").extends(
  ManagedObject,
  {
    library: "vek.ui.core",
    properties: { type: { type: "string", defaultValue: "XML" } },
    specialSettings: { fragmentName: "string", fragmentContent: "any", containingView: "any", oController: "any" },
  },
  {
    /** What comes back is not the fragment but its content: one control, or a list of several. */
    constructor: function (this: Fragment, ...args: ManagedArguments): any {
      (ManagedObject as any).apply(this, args);
      return this._aContent.length === 1 ? this._aContent[0] : this._aContent;
    },

    _initCompositeSupport(settings: FragmentSettings = {}): void {
      const { id, type = "XML", fragmentName, fragmentContent, containingView } = settings;
      if (type !== "XML") throw new Error(`Unknown fragment type ${type} specified.`);
      if (!fragmentName && !fragmentContent) throw new Error("Please provide a fragment name or its content.");
      this._sFragmentName = fragmentName;
      this._sExplicitId = id;
      this.oController = settings.oController ?? containingView?.oController;
      this._oContainingView = (!id && containingView) || this;
      const root = fragmentName
        ? XMLTemplateProcessor.loadTemplate(fragmentName, "fragment")
        : viewXml.toRoot(fragmentContent);
      this._aContent = readContent(this, root);
    },

    /** With the name of its file, by which a developer finds it. */
    toString(): string {
      const plain = ManagedObject.prototype.toString.call(this);
      const { _sFragmentName: name } = this;
      return name ? `${plain} (${vek.util.getResourceName(name, ".fragment.xml")})` : plain;
    },

    createId(localId: string): string {
      if (this._oContainingView !== this) return this._oContainingView.createId(localId);
      return this._sExplicitId ? `${this._sExplicitId}--${localId}` : localId;
    },

    /** Its root element is content too. */
    isSubView: (): boolean => true,
  },
);

/** A piece of view XML that can be used in several places. It has no markup and no controller of its own. */
const Fragment = Object.assign(fragmentClass, {
  createId: (fragmentId: string, localId: string): string => `${fragmentId}--${localId}`,

  byId: <Found = VekElement>(fragmentId: string, localId: string) =>
    ElementRegistry.byId(`${fragmentId}--${localId}`) as Found | undefined,
});

/** A fragment can give only controls, so HTML at its top becomes sub-views. */
function readContent(fragment: Fragment, root: Element): Control[] {
  const elements = viewXml.isCore(root, "FragmentDefinition") ? [...root.children] : [root];
  if (!elements.some(viewXml.isMarkup)) return XMLTemplateProcessor.parseTemplate(root, fragment) as Control[];
  const reader = new ControlReader(fragment);
  return elements.flatMap((element) => reader.read(element));
}

/** Creates a fragment's controls: (id?, name, controller?) or (settings, controller?). */
function xmlfragment<Content = any>(
  first: string | FragmentSettings,
  second?: string | object,
  third?: object,
): Content {
  const settings =
    typeof second === "string"
      ? { id: first, fragmentName: second, oController: third }
      : { ...(typeof first === "string" ? { fragmentName: first } : first), ...(second && { oController: second }) };
  return new Fragment(settings as object) as Content;
}

declare global {
  interface VekTypes {
    "vek.ui.core.Fragment": Fragment;
  }
  interface VekUi {
    xmlfragment: typeof xmlfragment;
  }
}

vek.ui.xmlfragment = xmlfragment;

export default Fragment;
