import BindingParser from "vek/ui/base/BindingParser";
import bindingInfo from "vek/ui/base/bindingInfo";
import family from "vek/ui/base/managed/family";
import ComponentContainer from "vek/ui/core/ComponentContainer";
import Element from "vek/ui/core/Element";
import ElementRegistry from "vek/ui/core/ElementRegistry";
import HTML from "vek/ui/core/HTML";
import type UIComponent from "vek/ui/core/UIComponent";
import releasedBindings from "./releasedBindings";

/** Names a control. A local id holds for every start of the app, whichever id its component gets. */
export interface Selector {
  id: string;
  idIsLocal?: boolean;
}

function aggregationOf(parent: Element, name: string) {
  const info = parent.getMetadata().getAggregation(name);
  if (!info) throw new Error(`Aggregation "${name}" does not exist in ${parent}`);
  return info;
}

function propertyOf(control: Element, name: string) {
  const info = control.getMetadata().getPropertyLikeSetting(name);
  if (!info) throw new Error(`Property "${name}" does not exist in ${control}`);
  return info;
}

/** What a component container runs is fetched from there. */
const SOURCES_OF_CODE = ["name", "url", "settings", "jsonConfigurationURL"];

/** Whose code runs in the app, and who gets its users' files, only the app itself says. */
function expectHarmless(control: Element, name: string): void {
  const isSource = control instanceof ComponentContainer && SOURCES_OF_CODE.includes(name);
  if (isSource || name === "uploadUrl") throw new Error(`A change can't set "${name}" of ${control}`);
}

/** What a change puts into a page is no markup of the app's own, whether it is a text or a record's. */
function disarm(control: Element, name: string): void {
  if (control instanceof HTML && /^(content|sanitizeContent)$/.test(name)) control.setSanitizeContent(true);
}

/** Reads and changes live controls for change handlers, always through the classes' own accessors. */
const JsControlTreeModifier = {
  getSelector(control: Element | string, appComponent?: UIComponent): Selector {
    const id = typeof control === "string" ? control : control.getId();
    const localId = appComponent?.getLocalId(id);
    return { id: localId || id, idIsLocal: Boolean(localId) };
  },

  bySelector(selector?: Selector | string, appComponent?: UIComponent, _view?: Element): Element | undefined {
    if (typeof selector !== "object") return ElementRegistry.byId(selector);
    return selector.idIsLocal ? appComponent?.byId<Element>(selector.id) : ElementRegistry.byId(selector.id);
  },

  getControlType: (control: Element): string => control.getMetadata().getName(),

  getProperty: (control: Element, name: string): unknown => family.call(control, propertyOf(control, name)._sGetter),

  setProperty(control: Element, name: string, value: unknown): void {
    const { _sMutator } = propertyOf(control, name);
    expectHarmless(control, name);
    releasedBindings.release(control, name);
    family.call(control, _sMutator, value);
    disarm(control, name);
  },

  /** What spells no binding is set as the value. Whoever can store a change could have any function run, so none is. */
  setPropertyBinding(control: Element, name: string, binding: unknown): void {
    const info =
      typeof binding === "string" ? control.extractBindingInfo(binding, BindingParser.NO_FUNCTIONS) : undefined;
    if (typeof info !== "object") {
      JsControlTreeModifier.setProperty(control, name, binding);
      return;
    }
    expectHarmless(control, name);
    releasedBindings.release(control, name);
    disarm(control, name);
    control.bindProperty(name, info);
  },

  /** Also hides or shows it. @returns The control, which is another object where a placeholder was unstashed. */
  setStashed(given: Element, stashed: boolean): Element {
    const control: Element = family.call(given, propertyOf(given, "stashed")._sMutator, stashed);
    JsControlTreeModifier.setVisible(control, !stashed);
    return control;
  },

  /** The control belongs to the component, as if its view had declared it. */
  createControl(className: string, appComponent: UIComponent | undefined, selector: Selector): Element {
    const Class = bindingInfo.findClass(className);
    if (!(Class?.prototype instanceof Element)) throw new Error(`"${className}" is no class of controls`);
    if (!selector.idIsLocal || !appComponent) return new Class(selector.id);
    return appComponent.runAsOwner(() => new Class(appComponent.createId(selector.id)));
  },

  /** A copy with all that the app has set on the control. */
  cloneControl: (control: Element, appComponent: UIComponent | undefined): Element =>
    appComponent ? appComponent.runAsOwner(() => control.clone()) : control.clone(),

  setVisible(control: Element, visible: boolean): void {
    JsControlTreeModifier.setProperty(control, "visible", visible);
  },

  getAggregation: <Content = Element[]>(parent: Element, name: string): Content =>
    family.call(parent, aggregationOf(parent, name)._sGetter),

  insertAggregation(parent: Element, name: string, child: Element, index: number, _view?: Element): void {
    const info = aggregationOf(parent, name);
    if (info.multiple) family.call(parent, info._sInsertMutator, child, index);
    else family.call(parent, info._sMutator, child);
  },

  removeAggregation(parent: Element, name: string, child: Element, _view?: Element): void {
    const info = aggregationOf(parent, name);
    if (info.multiple) family.call(parent, info._sRemoveMutator, child);
    else if (family.call(parent, info._sGetter) === child) family.call(parent, info._sMutator, null);
  },

  removeAllAggregation(parent: Element, name: string): void {
    const info = aggregationOf(parent, name);
    if (info.multiple) family.call(parent, info._sRemoveAllMutator);
    else family.call(parent, info._sMutator, null);
  },
};

export default JsControlTreeModifier;
