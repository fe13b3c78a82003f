/*
 * Lists the sections of an object page as shown or absent and describes the change that removes
 * one or brings it back. Whatever control is given, the work is done on the layout around it,
 * while the control itself is remembered as the selected one. The visibilityType that prepare
 * notes for a section later decides in createChangeData between stashing and plain hiding.
 */
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import type Element from "vek/ui/core/Element";
import ElementRegistry from "vek/ui/core/ElementRegistry";
import ElementUtil from "vek/ui/dt/ElementUtil";
import type ObjectPageLayout from "vek/uxap/ObjectPageLayout";
import controlTree from "../util/controlTree";
import fieldBindings from "../util/fieldBindings";
import Base, { type ChangeData, type ListItem } from "./Base";

interface ObjectPage extends Declared<typeof ObjectPage> {}

type Section = Element & { getTitle?(): string; getStashed?(): boolean; stashedAlias?: string | null };

const layoutOf = (control?: Element | null) =>
  controlTree.getClosestTypeForControl(control, "vek.uxap.ObjectPageLayout");
const isSection = (element: Element) => ElementUtil.isInstanceOf(element, "vek.uxap.ObjectPageSection");

/** The sections of an object page can be moved, removed and added again. They are listed by their ids. */
const ObjectPage = defineClass("vek.ui.rta.controlAnalyzer.ObjectPage").extends(
  Base,
  { library: "vek.ui.rta" },
  {
    // Both properties are set here, so a separate call of setSelectedControl is not needed.
    setControl<This>(this: This, control?: Element | null): This {
      (this as ObjectPage)
        .setProperty("control", layoutOf(control), true)
        .setProperty("selectedControl", control, true);
      return this;
    },

    async prepare(): Promise<void> {
      // A second call keeps the lists as they are, so they describe the page at the time of the
      // first one.
      if (this.getPrepared()) return;
      for (const section of controlTree.getObjectPageSections(this.getControl() as ObjectPageLayout) as Section[]) {
        const controlId = section.getId();
        const title = section.getTitle?.() || section.stashedAlias || controlId;
        const isAbsent = section.getStashed?.() || !controlTree.isVisible(section);
        // An absent section that has a getStashed method gets "stash", even if it is merely
        // invisible. Shown sections get "hide", and so do absent ones without that method.
        const visibilityType = isAbsent && section.getStashed ? "stash" : "hide";
        const list = isAbsent ? this._mAvailableElements : this._mHiddenElements;
        list[controlId] = { fieldLabel: title, quickInfo: title, entityType: "", controlId, visibilityType };
      }
      this.setPrepared(true);
    },

    async createChangeData(
      item: ListItem,
      block: Element | undefined,
      hide: boolean,
      selected: Element,
    ): Promise<ChangeData> {
      const record = item.getBindingContext()?.getObject();
      // A record without a controlId is looked up by its label, which prepare sets to the id where
      // a section has neither title nor alias.
      const section = ElementRegistry.byId(record?.controlId ?? record?.fieldLabel);
      // Callers get an object without a changeType if the section no longer exists or no block is
      // given.
      if (!section || !block) return {};
      const controlId = section.getId();
      // Hiding and unhiding leave the section in its place, so no index is needed.
      if (record?.visibilityType !== "stash") return { controlId, changeType: hide ? "hideControl" : "unhideControl" };
      // The section is left out of the siblings so that it does not count itself: for B among A, B
      // and C the index is determined from A and C.
      const others = (block as ObjectPageLayout).getSections().filter((other) => other !== section);
      return {
        controlId,
        changeType: hide ? "stashControl" : "unstashControl",
        parentAggregationName: "sections",
        iTargetIndex: controlTree.determineTargetIndex(selected, block, others, 1),
      };
    },

    // Unlike in Form, isEditable is not asked here; callers that need both have to check both.
    isHideable(element: Element): boolean {
      return isSection(element) && !this.isMandatory(element);
    },

    // A section can be moved only within the layout that is its direct parent, and only in the
    // "sections" aggregation.
    checkTargetZone: (parent: Element, aggregation: string, moved: Element): boolean =>
      isSection(moved) && moved.getParent() === parent && layoutOf(parent) === parent && aggregation === "sections",

    getSelectedBlock: (control: Element): Element | undefined => layoutOf(control),

    getClosestType: (control: Element): Element | undefined => layoutOf(control),

    getControlsFieldCollection(): Element[] {
      throw new Error("getControlsFieldCollection not yet implemented in ObjectPage");
    },

    // Attributes for whose text no binding path is found drop out, because the empty array
    // vanishes in flatMap. The two other maps are always empty.
    findVisibleAndBoundFieldsAndLabelNames: (control: Element) => ({
      visibleAndBoundFields: ElementUtil.findAllPublicElements(control)
        .filter((element) => ElementUtil.isInstanceOf(element, "vek.m.ObjectAttribute"))
        .flatMap((attribute) => fieldBindings.getPathFromBindingInfo("text", attribute.mBindingInfos) ?? []),
      fieldsAndLabelNames: {},
      fieldsAndBoundPropertyName: {},
    }),
  },
);

declare global {
  interface VekTypes {
    "vek.ui.rta.controlAnalyzer.ObjectPage": ObjectPage;
  }
}

export default ObjectPage;
