import "../library";
import type { Holding } from "vek/ui/base/classMetadata";
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import ManagedObject from "vek/ui/base/ManagedObject";
import type Element from "vek/ui/core/Element";
import type ElementOverlay from "vek/ui/dt/ElementOverlay";
import ElementUtil from "vek/ui/dt/ElementUtil";
import type { ChangeRecord } from "vek/ui/fl/Change";
import FlexUtils from "vek/ui/fl/Utils";
import log from "vek.util.log";
import type { ConvertedField } from "../ModelConverter";
import controlTree from "../util/controlTree";
import type { FieldExtension } from "../util/services";

/** A field or a section, as the list of what can be added shows it. */
export interface ElementRecord extends Partial<ConvertedField> {
  entityType?: string;
  visibilityType?: "stash" | "hide";
}

/** What has to happen for an element to come or to go. */
export interface ChangeData {
  changeType?: string;
  controlId?: string;
  controlType?: "SimpleForm";
  parentAggregationName?: string;
  iTargetIndex?: number;
  unhide?: boolean;
  newControlId?: string;
  selectorId?: string;
  index?: number;
  jsType?: string;
  valueProperty?: string;
  fieldLabel?: string;
  /** The field asks the service for its label, in each user's language. */
  isNamedByService?: boolean;
  fieldValue?: string;
}

export interface ListItem {
  getBindingContext(): { getObject(): ElementRecord } | null | undefined;
}

interface Base extends Declared<typeof Base> {
  _mAvailableElements: Record<string, ElementRecord>;
  /** Those that are not offered, because they are shown already or excluded. */
  _mHiddenElements: Record<string, ElementRecord>;
  getCustomFieldAvailable?(): Promise<FieldExtension | false | undefined>;
  getCustomizeControlModel?(control: Element, onlyUnchecked?: boolean): Promise<ElementRecord[]>;
}

const EDITABLE_TYPES = [
  ...["SmartForm", "Group", "GroupElement"].map((name) => `vek.ui.comp.smartform.${name}`),
  "vek.uxap.ObjectPageSection",
  "vek.uxap.ObjectPageLayout",
];
const VENDOR_TYPES = [
  "vek.ui.comp.smartfilterbar.SmartFilterBar",
  "vek.ui.comp.smarttable.SmartTable",
  "vek.uxap.ObjectPageHeader",
  "vek.uxap.ObjectPageHeaderActionButton",
  "vek.ui.table.Column",
];
const COMMANDS: Record<string, string | undefined> = {
  Rename: "Rename",
  Hide: "Hide",
  Unhide: "Unhide",
  Add: "AddSmart",
};

/** Knows what a key user may do with a kind of control, and by which commands. */
const Base = defineClass("vek.ui.rta.controlAnalyzer.Base").extends(
  ManagedObject,
  {
    library: "vek.ui.rta",
    properties: {
      control: { type: "object" as Holding<Element> },
      selectedControl: { type: "object" as Holding<Element | null> },
      prepared: { type: "boolean", defaultValue: false },
    },
  },
  {
    init() {
      this._mAvailableElements = {};
      this._mHiddenElements = {};
    },

    /** Fills the two lists of elements. */
    async prepare(): Promise<void> {
      this.setPrepared(true);
    },

    getAvailableElements(): Record<string, ElementRecord> {
      this._expectPrepared();
      return this._mAvailableElements;
    },

    getHiddenElements(): Record<string, ElementRecord> {
      this._expectPrepared();
      return this._mHiddenElements;
    },

    _expectPrepared(): void {
      if (!this.getPrepared()) log.error("Illegal state, analyzer is not prepared");
    },

    isEditable(element: Element): boolean {
      const types = FlexUtils.isVendorLayer() ? [...EDITABLE_TYPES, ...VENDOR_TYPES] : EDITABLE_TYPES;
      const isOfType = types.some((type) => ElementUtil.isInstanceOf(element, type));
      return isOfType && controlTree.isVisible(element) && FlexUtils.checkControlId(element);
    },

    isRenamable(element: Element): boolean {
      return this.isEditable(element) && Boolean(this.getRenamableControl(element));
    },

    getRenamableControl: (_element: Element): Element | null => null,

    isMandatory: (_element: Element): boolean => false,

    isHideable: (_element: Element): boolean => false,

    hasParentStableId: (overlay: ElementOverlay): boolean =>
      FlexUtils.checkControlId(overlay.getParentElementOverlay()?.getElementInstance()),

    checkTargetZone: (_parent: Element, _aggregation: string, _moved: Element): boolean => true,

    /** The form or page that the control belongs to. */
    getClosestType: (_control: Element): Element | undefined => undefined,

    /** What elements are added to while the control is selected. */
    getSelectedBlock: (_control: Element): Element | undefined => undefined,

    /** The index for a new group: behind the selected one, or last. */
    _determineGroupIndex(control: Element): number {
      const form = controlTree.getClosestTypeForControl(control, "vek.ui.layout.form.Form");
      return form ? controlTree.determineTargetIndex(control, form, form.getFormContainers(), -1) : 0;
    },

    createChangeData(
      _item: ListItem,
      _block: Element | undefined,
      _hide: boolean,
      _selected: Element,
    ): Promise<ChangeData | null> | null {
      return null;
    },

    getCommandClass: (action: string): string | undefined =>
      COMMANDS[action] && `vek.ui.rta.command.${COMMANDS[action]}`,

    /** The element that a command for the given one works on. */
    getConfiguredElement: (element: Element & { context?: Element }): Element => element.context ?? element,

    /** What stands for the element in a change, where the command works on another. */
    _getStableElementForCommand: (element: Element): Element | undefined => element,

    getFlexChangeType: (_action: string, _element: Element): string | null => null,

    mapSpecificChangeData: (_action: string, record: ChangeRecord): ChangeRecord => record,

    getControlsFieldCollection: (_control: Element): Element[] | undefined => undefined,

    findVisibleAndBoundFieldsAndLabelNames: (_control: Element): object | undefined => undefined,

    isCustomFieldAvailable: async (_control: Element): Promise<FieldExtension | false | undefined> => false,
  },
);

declare global {
  interface VekTypes {
    "vek.ui.rta.controlAnalyzer.Base": Base;
  }
}

export default Base;
