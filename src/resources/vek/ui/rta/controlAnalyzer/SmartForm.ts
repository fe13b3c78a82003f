/*
 * Sorts the OData properties of a form's entity type into available and hidden ones, and turns a
 * chosen one into the data of a change. The rows are read once, on first use, and that reading
 * serves the rules, the labels and the ids of hidden rows. prepare must have run for a listed
 * field to carry the controlId of such a row. createChangeData then tells from the control
 * registry whether to show or hide an existing row or to describe a new field.
 */
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import type GroupElement from "vek/ui/comp/smartform/GroupElement";
import type isMandatory from "vek/ui/comp/smartform/isMandatory";
import type SmartFormControl from "vek/ui/comp/smartform/SmartForm";
import type Element from "vek/ui/core/Element";
import ElementRegistry from "vek/ui/core/ElementRegistry";
import type { ChangeRecord } from "vek/ui/fl/Change";
import type ODataModel from "vek/ui/model/odata/v2/ODataModel";
import ModelConverter, { type FormFields } from "../ModelConverter";
import ElementPreprocessor, { type Field } from "../model/ElementPreprocessor";
import Utils from "../Utils";
import Base, { type ChangeData, type ElementRecord, type ListItem } from "./Base";

interface SmartForm extends Declared<typeof analyzerClass> {
  /** Each is true for a field that must not be offered. */
  _mRules: Record<string, (field: Field) => boolean>;
  /**
   * Filled by _getFormFields on first use and then reused, so that the rules and prepare judge
   * each field by the same reading of the rows.
   */
  _oFormFields: FormFields | undefined;
}

const FORM = "vek.ui.comp.smartform.SmartForm";
const GROUP = "vek.ui.comp.smartform.Group";
const ROW = "vek.ui.comp.smartform.GroupElement";
const RULES = { EXCLUDEVISIBLERULE: "EXCLUDEVISIBLERULE", EXCLUDEIGNOREDFIELDS: "EXCLUDEIGNOREDFIELDS" };
/**
 * Looked up by action, then by kind of element. A pair without an entry, such as Hide on a form,
 * ends as null in getFlexChangeType.
 */
const CHANGE_TYPES: Record<string, Record<string, string | undefined> | undefined> = {
  Add: { [FORM]: "addGroup", [GROUP]: "addFields" },
  Hide: { [GROUP]: "hideControl", [ROW]: "hideControl" },
  Rename: { [FORM]: "renameField", [GROUP]: "renameGroup", [ROW]: "renameField" },
};

const { getBindingPath } = ElementPreprocessor;
const formOf = (control: Element) => Utils.getClosestTypeForControl(control, FORM) as SmartFormControl;
/**
 * Undefined for an element that is none of the three. Callers turn that into an empty name, which
 * matches no kind.
 */
const kindOf = (element: Element) => [FORM, GROUP, ROW].find((name) => element.getMetadata().isKindOf(name));
/**
 * Splits at commas and white space, so "Header, Item" gives Header and Item. An undefined or blank
 * list gives an empty array.
 */
const namesIn = (list: string | undefined): string[] => list?.match(/[^\s,]+/g) ?? [];

const analyzerClass = defineClass("vek.ui.rta.controlAnalyzer.SmartForm").extends(
  Base,
  { library: "vek.ui.rta" },
  {
    init() {
      Base.prototype.init.call(this);
      // The rules are arrow functions, so they keep this analyzer as their this and read the form
      // only when prepare calls them.
      this._mRules = {
        // Only a shown row excludes its field. One that merely has a hidden row passes this rule
        // and can be offered again.
        [RULES.EXCLUDEVISIBLERULE]: (field) =>
          Boolean(this._getFormFields().visibleAndBoundFields[getBindingPath(field)]),
        // The ignore list is compared with dots where binding paths have slashes: Address/City is
        // looked up as Address.City. The match is exact, including case.
        [RULES.EXCLUDEIGNOREDFIELDS]: (field) =>
          namesIn(this._getForm().getIgnoredFields()).includes(getBindingPath(field).replaceAll("/", ".")),
      };
    },

    _getForm(): SmartFormControl {
      return formOf(this.getControl());
    },

    _getFormFields(): FormFields {
      this._oFormFields ??= this.findVisibleAndBoundFieldsAndLabelNames(this._getForm()) as FormFields;
      return this._oFormFields;
    },

    // Goes through the fields of all entity types in one pass, keyed by binding path. Fields of
    // foreign types go to the hidden list, and those of the form's own type go where the rules
    // send them.
    async prepare(): Promise<void> {
      const byEntityType = await Utils.fetchODataPropertiesFor(this._getForm().getModel() as ODataModel);
      // Rejects before either list is touched and before setPrepared(true).
      if (!byEntityType) throw new Error("MetadataModel could not be loaded");
      const ownType = this.getBoundEntityType();
      const live = this._getFormFields();
      for (const field of Object.values(byEntityType).flat()) {
        const path = getBindingPath(field);
        if (field.entityName !== ownType) {
          // The first entry under a path stays, so a foreign field does not replace a hidden field
          // of the own type.
          this._mHiddenElements[path] ??= field;
          continue;
        }
        const isExcluded = Object.values(this._mRules).some((rule) => rule(field));
        // The label in the form wins over that of the service. An empty one falls through to the
        // service's label, which ?? would not allow.
        const fieldLabel = live.fieldsAndLabelNames[path] || field.fieldLabel;
        // A foreign field with the same path may have come earlier. Its entry would otherwise stay
        // hidden beside an own field that is available.
        delete this._mHiddenElements[path];
        const list = isExcluded ? this._mHiddenElements : this._mAvailableElements;
        // The record is copied, so the fetched one stays unchanged. controlId is undefined unless
        // a hidden row holds this field alone.
        list[path] = { ...field, fieldLabel, controlId: live.hiddenRows[path] };
      }
      this.setPrepared(true);
    },

    getBoundEntityType(): string | undefined {
      // Without a bound type, the first name of the form's own list counts: "Header, Item" gives
      // Header.
      return Utils.getBoundEntityType(this._getForm()) ?? namesIn(this._getForm().getEntityType())[0];
    },

    /** The ids of the shown rows, or of the hidden ones that could show the field again, by binding path. */
    findBoundFields(invisible: boolean): Record<string, string | undefined> {
      return this._getFormFields()[invisible ? "hiddenRows" : "visibleAndBoundFields"];
    },

    /** A row of several fields neither names one of them, nor can it bring one back alone. */
    findVisibleAndBoundFieldsAndLabelNames(control: Element): FormFields {
      // Without a prototype, a property named constructor is not mistaken for an entry by the
      // lookups or by the in operator below.
      const byPath = () => Object.create(null);
      const found: FormFields = {
        visibleAndBoundFields: byPath(),
        hiddenRows: byPath(),
        fieldsAndLabelNames: byPath(),
        fieldsAndBoundPropertyName: byPath(),
        boundFieldsId: byPath(),
      };
      for (const row of this.getControlsFieldCollection(formOf(control)) as GroupElement[]) {
        // A visible row in an invisible parent counts as hidden.
        const isShown = row.getVisible() && Utils.isVisible(row.getParent() as Element);
        const fields = row.getFields();
        // Only the first binding path of each field is used, and a field without any adds nothing.
        for (const [path, { valueProperty }] of fields.flatMap((field) =>
          Object.entries(Utils.getElementBindingPaths(field)).slice(0, 1),
        )) {
          found.fieldsAndBoundPropertyName[path] = valueProperty;
          // Keeps a hidden row from renaming a field that is already shown. If Name is shown as
          // Customer and a later hidden row calls it Client, Customer stays. In the reverse order
          // the shown row overwrites the label.
          const isNamed = path in found.visibleAndBoundFields && !isShown;
          if (fields.length === 1 && !isNamed) found.fieldsAndLabelNames[path] = row.getLabelText();
          if (isShown) found.visibleAndBoundFields[path] = row.getId();
          else if (fields.length === 1) found.hiddenRows[path] = row.getId();
          // A shown row goes before a hidden one. The id stays undefined where the field occurs
          // only in hidden rows of several fields.
          found.boundFieldsId[path] = found.visibleAndBoundFields[path] ?? found.hiddenRows[path];
        }
      }
      return found;
    },

    /** The rows of a form or a group. */
    getControlsFieldCollection(control: Element): GroupElement[] {
      // For a group or something inside one, only that group's rows are returned. Otherwise the
      // rows of all the form's groups are joined in order.
      const group = Utils.getClosestTypeForControl(control, GROUP);
      return (group ? [group] : formOf(control).getGroups()).flatMap((own) => own.getGroupElements());
    },

    // Gives null when the user declines, an empty object when there is no group to add to, hide or
    // unhide data when the row exists, and otherwise the data for a new field.
    async createChangeData(
      item: ListItem,
      block: Element | undefined,
      hide: boolean,
      selected: Element,
    ): Promise<ChangeData | null> {
      const field = item.getBindingContext()?.getObject() as Field & ElementRecord;
      const fieldValue = getBindingPath(field);
      // The id noted by prepare goes first. The other is built from block, entity and path, so a
      // row that already exists under it is shown or hidden instead of being added twice.
      const id = field.controlId ?? `${block?.getId()}_${field.entityName}_${Utils.toIdPart(fieldValue)}`;
      const row = ElementRegistry.byId(id);
      if (row) {
        // The dialog opens only for hiding a row that isHideable refuses, such as a mandatory one.
        // Unhiding never asks.
        if (hide && !this.isHideable(row) && !(await Utils.openRemoveElementConfirmationDialog(row))) return null;
        return { controlId: id, changeType: hide ? "hideControl" : "unhideControl" };
      }
      // A block in a group leads to that group, and a form to its first group.
      const group = block && (Utils.getClosestTypeForControl(block, GROUP) ?? formOf(block).getGroups()[0]);
      if (!group) return {};
      // isNamedByService turns false when prepare took a label from the form that differs from the
      // service's.
      return {
        changeType: "addField",
        unhide: false,
        newControlId: id,
        selectorId: group.getId(),
        index: Utils.determineTargetIndex(selected, block, group.getFormElements(), -1),
        jsType: "vek.ui.comp.smartfield.SmartField",
        valueProperty: "value",
        fieldLabel: field.fieldLabel,
        isNamedByService: field.fieldLabel === field["vek:label"],
        fieldValue,
      };
    },

    async getCustomizeControlModel(control: Element, onlyUnchecked?: boolean): Promise<ElementRecord[]> {
      const form = formOf(control);
      const fields = await ModelConverter.getConvertedModelWithBoundAndRenamedLabels(
        form,
        namesIn(form.getEntityType()),
        this,
      );
      return fields.filter((field) => !(onlyUnchecked && field.checked));
    },

    // The module is loaded at the first call, as the import above is for types only. Loading it
    // synchronously lets the answer be a plain boolean.
    isMandatory: (element: Element): boolean =>
      vek.ui.requireSync<typeof isMandatory>("vek/ui/comp/smartform/isMandatory")(element),

    isHideable(element: Element): boolean {
      return [GROUP, ROW].includes(kindOf(element) ?? "") && !this.isMandatory(element);
    },

    getClosestType: (control: Element): Element | undefined => formOf(control),

    getSelectedBlock: (control: Element): Element | undefined => Utils.findSupportedBlock(control, [GROUP, FORM]),

    getFlexChangeType: (action: string, element: Element): string | null =>
      CHANGE_TYPES[action]?.[kindOf(element) ?? ""] ?? null,

    mapSpecificChangeData(action: string, record: ChangeRecord): ChangeRecord {
      return action === "Rename" ? this._mapRenameSpecificChangeData(action, record) : record;
    },

    // Takes element and value out of the record and returns the value under another name. Renaming
    // a group to Address gives groupLabel Address, while a form or row gets fieldLabel with the
    // property title or label.
    _mapRenameSpecificChangeData(_action: string, { element, value, ...rest }: ChangeRecord): ChangeRecord {
      if (kindOf(element) === GROUP) return { ...rest, groupLabel: value };
      return { ...rest, fieldLabel: value, labelProperty: kindOf(element) === FORM ? "title" : "label" };
    },

    isCustomFieldAvailable: (control: Element) => Utils.isCustomFieldAvailable(control),

    getCustomFieldAvailable() {
      return Utils.isCustomFieldAvailable(this._getForm());
    },
  },
);

/** A smart form offers the properties of its entity type that it does not show. They are listed by binding path. */
const SmartForm = Object.assign(analyzerClass, { rules: RULES });

declare global {
  interface VekTypes {
    "vek.ui.rta.controlAnalyzer.SmartForm": SmartForm;
  }
}

export default SmartForm;
