import type ManagedObject from "vek/ui/base/ManagedObject";
import family from "vek/ui/base/managed/family";
import type { AggregationInfo } from "vek/ui/base/settingInfo";
import type ComponentContainer from "vek/ui/core/ComponentContainer";
import Element from "vek/ui/core/Element";
import ElementMetadata from "vek/ui/core/ElementMetadata";
import ElementRegistry from "vek/ui/core/ElementRegistry";
import type UIComponent from "vek/ui/core/UIComponent";
import type { ElementRecord } from "./records";

type Maybe<Value> = Value | null | undefined;

const COMPONENT = "vek.ui.core.UIComponent";

/** Reads and changes the tree of elements, always through the accessors that a class may have made its own. */
const ElementUtil = {
  getElementInstance: (given: Maybe<Element | string>): Element | undefined =>
    typeof given === "string" ? ElementRegistry.byId(given) : (given ?? undefined),

  isInstanceOf(element: Maybe<ManagedObject>, name: string): boolean {
    const metadata = element?.getMetadata?.();
    return Boolean(metadata && (metadata.isKindOf(name) || metadata.isInstanceOf(name)));
  },

  /** A component container stands for the root control of its component. */
  fixComponentContainerElement(element: Maybe<Element>): Element | undefined {
    if (!ElementUtil.isInstanceOf(element, "vek.ui.core.ComponentContainer")) return element ?? undefined;
    return ElementUtil.fixComponentParent((element as ComponentContainer).getComponentInstance());
  },

  /** So does a component. */
  fixComponentParent(element: Maybe<ManagedObject>): Element | undefined {
    if (!ElementUtil.isInstanceOf(element, COMPONENT)) return (element as Maybe<Element>) ?? undefined;
    return ElementUtil.fixComponentContainerElement((element as UIComponent).getRootControl());
  },

  /** Above a component comes its container. */
  getParent: (element: ManagedObject): ManagedObject | undefined =>
    element.getParent() ?? (element as Partial<UIComponent>).oContainer,

  hasAncestor(element: Maybe<ManagedObject>, ancestor: Maybe<ManagedObject>): boolean {
    return Boolean(
      element && (element === ancestor || ElementUtil.hasAncestor(ElementUtil.getParent(element), ancestor)),
    );
  },

  getClosestElementForNode: (node: Maybe<EventTarget>): Element | undefined => ElementRegistry.closest(node),

  /** A form's groups and rows are drawn by its layout, under ids of the layout's choice. */
  getDomRef(element: Maybe<Element & { getRenderedDomRef?(): HTMLElement | null }>): HTMLElement | undefined {
    return element?.getDomRef() ?? element?.getRenderedDomRef?.() ?? undefined;
  },

  /** A text that stands in place of an element does not count. */
  getAggregation(element: Element, name: string): Element[] {
    const info = element.getMetadata().getAggregation(name);
    const content: unknown = info ? family.call(element, info._sGetter) : element.getAggregation(name);
    return [content].flat().filter((entry) => entry instanceof Element);
  },

  /** The names of the methods; a single aggregation has `add`, which sets, and none to insert or remove. */
  getAggregationAccessors(element: Element, name: string) {
    const info = element.getMetadata().getAggregation(name);
    return {
      get: info?._sGetter,
      add: info?._sMutator,
      insert: info?._sInsertMutator,
      remove: info?._sRemoveMutator,
      removeAll: info?._sRemoveAllMutator,
    };
  },

  addAggregation(parent: Element, name: string, element: Element | null): void {
    const { add } = ElementUtil.getAggregationAccessors(parent, name);
    if (add) family.call(parent, add, element);
    else if (isMultiple(parent, name)) parent.addAggregation(name, element);
    else parent.setAggregation(name, element);
  },

  insertAggregation(parent: Element, name: string, element: Element, index: number): void {
    // Not every class's own method expects a child that it holds already.
    ElementUtil.removeAggregation(parent, name, element);
    const { insert } = ElementUtil.getAggregationAccessors(parent, name);
    if (insert) family.call(parent, insert, element, index);
    else if (isMultiple(parent, name)) parent.insertAggregation(name, element, index);
    else ElementUtil.addAggregation(parent, name, element);
  },

  removeAggregation(parent: Element, name: string, element: Element): void {
    if (!ElementUtil.getAggregation(parent, name).includes(element)) return;
    const { remove } = ElementUtil.getAggregationAccessors(parent, name);
    if (remove) family.call(parent, remove, element);
    else if (isMultiple(parent, name)) parent.removeAggregation(name, element);
    else ElementUtil.addAggregation(parent, name, null);
  },

  /** Nothing fits into itself. */
  isValidForAggregation(parent: Element, name: string, element: Element): boolean {
    const info = parent.getMetadata().getManagedAggregation(name);
    return Boolean(info && ElementUtil.isInstanceOf(element, info.type) && !ElementUtil.hasAncestor(parent, element));
  },

  iterateOverElements<One>(elements: Maybe<One | One[]>, visit: (element: One) => void): void {
    for (const element of [elements ?? []].flat()) visit(element as One);
  },

  iterateOverAllPublicAggregations(element: Element, visit: (aggregation: AggregationInfo) => void): void {
    for (const info of Object.values(element.getMetadata().getAllAggregations())) visit(info);
  },

  findAllPublicElements(element: Element): Element[] {
    return Object.keys(element.getMetadata().getAllAggregations())
      .flatMap((name) => ElementUtil.getAggregation(element, name))
      .flatMap((child) => ElementUtil.fixComponentContainerElement(child) ?? [])
      .flatMap((child) => [child, ...ElementUtil.findAllPublicElements(child)]);
  },

  /** A class without a record has that of its nearest base class. All its elements share it: do not change it. */
  async loadDesignTimeMetadata(element: Element): Promise<ElementRecord | undefined> {
    let metadata: unknown = element.getMetadata();
    while (metadata instanceof ElementMetadata && !metadata._bHasDesignTime) metadata = metadata.getParent();
    return metadata instanceof ElementMetadata ? metadata.loadDesignTime() : undefined;
  },
};

function isMultiple(parent: Element, name: string): boolean {
  return parent.getMetadata().getManagedAggregation(name)?.multiple ?? false;
}

export default ElementUtil;
