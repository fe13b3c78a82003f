import type ManagedObject from "vek/ui/base/ManagedObject";
import type Element from "vek/ui/core/Element";
import StashedControlSupport from "vek/ui/core/StashedControlSupport";
import ElementUtil from "vek/ui/dt/ElementUtil";
import modifier from "vek/ui/fl/changeHandler/JsControlTreeModifier";
import type ObjectPageLayout from "vek/uxap/ObjectPageLayout";

type Maybe = ManagedObject | null | undefined;

const controlTree = {
  /** The control itself, or its nearest ancestor of one of the classes. */
  findSupportedBlock(control: Maybe, classNames: string[]): Element | undefined {
    if (!control) return undefined;
    if (classNames.some((name) => ElementUtil.isInstanceOf(control, name))) return control as Element;
    return controlTree.findSupportedBlock(control.getParent(), classNames);
  },

  getClosestTypeForControl: <Name extends keyof VekTypes>(control: Maybe, className: Name) =>
    controlTree.findSupportedBlock(control, [className]) as VekTypes[Name] | undefined,

  /** What has no such property is visible. */
  isVisible: (element: Element & { getVisible?(): boolean }): boolean => element.getVisible?.() ?? true,

  getPropertyValue: modifier.getProperty,

  /** With the placeholders of those that the view has stashed. */
  getObjectPageSections: (layout: ObjectPageLayout): Element[] => [
    ...layout.getSections(),
    ...StashedControlSupport.getStashedControls(layout.getId()).filter(
      (placeholder) => placeholder.sParentAggregationName === "sections",
    ),
  ],

  hasObjectPageLayoutInvisibleSections(control: Element): boolean {
    const layout = controlTree.getClosestTypeForControl(control, "vek.uxap.ObjectPageLayout");
    return Boolean(layout && !controlTree.getObjectPageSections(layout).every(controlTree.isVisible));
  },

  /**
   * A new element goes behind the selected one.
   * @param offset Its index where the block itself is selected; -1 is the end.
   */
  determineTargetIndex(selected: Element | undefined, block: Element, elements: Element[], offset: number): number {
    const index = selected === block ? -1 : elements.findIndex((own) => ElementUtil.hasAncestor(selected, own));
    if (index >= 0) return index + 1;
    return offset < 0 ? elements.length + 1 + offset : Math.min(offset, elements.length);
  },
};

export default controlTree;
