import "../library";
import type InputBase from "vek/m/InputBase";
import outerFieldMembers from "vek/m/input/outerFieldMembers";
import refusals from "vek/m/input/refusals";
import bindingFaults from "vek/ui/base/bindingFaults";
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import heldValues from "vek/ui/base/heldValues";
import leftEntries from "vek/ui/base/leftEntries";
import showing from "vek/ui/base/showing";
import typedText from "vek/ui/base/typedText";
import unfinished from "vek/ui/base/unfinished";
import Control, { type AccessibilityInfo } from "vek/ui/core/Control";
import type Element from "vek/ui/core/Element";
import ElementRegistry from "vek/ui/core/ElementRegistry";
import LabelEnablement from "vek/ui/core/LabelEnablement";
import type Context from "vek/ui/model/Context";
import type DataState from "vek/ui/model/DataState";
import ODataModel from "vek/ui/model/odata/v2/ODataModel";
import type PropertyBinding from "vek/ui/model/PropertyBinding";
import type { Value } from "vek/ui/model/types";
import dom from "vek.util.dom";
import type { ControlEvent } from "vek.util.events";
import script from "vek.util.script";
import type { Description } from "../metadata/describeProperty";
import ValueSource from "../metadata/ValueSource";
import valueHelp from "../metadata/valueHelp";
import createEditor, { type Editor } from "./createEditor";
import FieldDescription from "./FieldDescription";
import Intake from "./Intake";
import Narrowing from "./Narrowing";
import RecordRights from "./RecordRights";
import sideEffectGroups from "./sideEffectGroups";

interface SmartField extends Declared<typeof SmartField> {
  _oDescription: FieldDescription;
  _oEditor?: Editor & { description: Description; isEditable: boolean };
  _oRights: RecordRights;
  _oIntake: Intake;
  _oShownContext?: Context | null;
  _oNarrowing?: Narrowing;
}

/**
 * Shows and edits one value with the control that fits its type. The type comes from the metadata of the property
 * that `value` is bound to, from the custom data "configdata" for an action's parameter, or else from `jsontype`.
 */
const SmartField = defineClass("vek.ui.comp.smartfield.SmartField").extends(
  Control,
  {
    library: "vek.ui.comp",
    properties: {
      /** As the model holds it. */
      value: { type: "any", bindable: "bindable" },
      textLabel: { type: "string", defaultValue: "" },
      mandatory: { type: "boolean", defaultValue: false },
      editable: { type: "boolean", defaultValue: true },
      /** For models without metadata. */
      jsontype: { type: "vek.ui.comp.smartfield.JSONType", defaultValue: "String" },
      maxLength: { type: "int", defaultValue: 0 },
      /** Stands behind the value. Where the metadata name a unit or currency, the field binds it by itself. */
      unit: { type: "string", defaultValue: "" },
      width: { type: "vek.ui.core.CSSSize" },
    },
    aggregations: { _content: { type: "vek.ui.core.Control", multiple: false, visibility: "hidden" } },
    /** A table names the fields in its cells by their columns. */
    associations: { ariaLabelledBy: { multiple: true, singularName: "ariaLabelledBy" } },
    events: {
      /** The user has finished an entry. One that is no value has not reached the model. */
      change: { parameters: { value: { type: "any" }, newValue: { type: "any" }, valid: { type: "boolean" } } },
    },
  },
  {
    ...outerFieldMembers,

    aTextSettings: ["value"] as readonly string[],

    init() {
      this._oDescription = new FieldDescription(this, () => this._redraw());
      this._oRights = new RecordRights(this, () => this._onRightsChange());
      this._oIntake = new Intake(this);
      this.lifetime.own(leftEntries.attend(this));
      this.attachModelContextChange(this._onContextChange, this);
    },

    setValue<This>(this: This, value?: Value): This {
      const field = this as SmartField;
      const isSame = script.equal(value ?? null, field.getValue() ?? null);
      field.setProperty("value", value, true);
      // An answer that only repeats the value must not take away what the user is typing or has just entered.
      const isInUse = field._oIntake.isUnderWay || dom.containsOrEquals(field.getDomRef(), document.activeElement);
      if (!isSame || !isInUse) field._reset();
      if (!showing.covers(field)) refusals.settle(field);
      return this;
    },

    setUnit<This>(this: This, unit?: string | null): This {
      const field = this as SmartField;
      const former = field.getUnit();
      field.setProperty("unit", unit, true)._oEditor?.showUnit?.(field.getUnit());
      if (former !== field.getUnit() && field._oIntake.refusal) field._readInNewUnit();
      return this;
    },

    /** "5 €" can be typed before the record's currency is. */
    _readInNewUnit(): void {
      const context = this._oShownContext;
      const isSameRecord = () => context === this.getBinding("value")?.getContext();
      // The unit may be the next record's, whose value is still to come.
      if (!isSameRecord()) return;
      queueMicrotask(() => {
        const isRefused = !this.bIsDestroyed && isSameRecord() && this._oIntake.refusal && !this._isTyping();
        if (isRefused && this._oEditor) this._oIntake.take(this._oEditor);
      });
    },

    setTextLabel<This>(this: This, text?: string | null): This {
      (this as SmartField).setProperty("textLabel", text, true)._redrawLabels();
      return this;
    },

    setMandatory<This>(this: This, mandatory?: boolean | null): This {
      (this as SmartField).setProperty("mandatory", mandatory)._redrawLabels();
      (this as SmartField)._oIntake.relent();
      return this;
    },

    getMandatory(): boolean {
      return this.getProperty("mandatory") || this._oDescription.current.isMandatory || this._oRights.isMandatory;
    },

    getVisible(): boolean {
      return this.getProperty("visible") && !this._oRights.isHidden;
    },

    /** What labels ask. */
    getRequired(): boolean {
      return this.getMandatory() && this._isEditable();
    },

    getComputedTextLabel(): string {
      return this.getTextLabel() || this._oDescription.current.label;
    },

    getDataType(): string {
      return this._oDescription.current.edmType;
    },

    /** Whether a later version of the service has dropped what the field is bound to. */
    isMissing(): boolean {
      return this._oDescription.isMissing;
    },

    /** In a row of several fields, the row's label is that of the first alone. */
    enhanceAccessibilityState(_control: Element, state: Record<string, unknown>): Record<string, unknown> {
      const row = this.getParent() as { getFields?(): Control[] } | null;
      const isFurther = (row?.getFields?.().indexOf(this) ?? 0) > 0;
      if (isFurther && !state.labelledby) state.label ??= this.getComputedTextLabel();
      return state;
    },

    getValueState(): VekTypes["vek.ui.core.ValueState"] {
      return this._oIntake.valueState;
    },

    checkClientError(): boolean {
      this._oIntake.retry();
      return Boolean(this._oIntake.refusal);
    },

    /** For whoever is about to save: an empty field that needs a value is refused, also if nobody has touched it. */
    _requireValue(): void {
      if (!this._lacksValue()) return;
      this._getEditor();
      this._oIntake.refuseEmpty();
    },

    /** A box that nobody has ticked says "no". */
    _lacksValue(): boolean {
      const isEmpty = heldValues.isNothing(this.getValue()) && this._getTypedText() === "";
      return isEmpty && this.getRequired() && this.getDataType() !== "Edm.Boolean" && this._isValueKnown();
    },

    /** No service has anything to tell of a record that has yet to be created. */
    _isValueKnown(): boolean {
      const binding = this.getBinding<PropertyBinding>("value");
      const model = binding?.getModel();
      const isNew = model instanceof ODataModel && model._isCreatedEntity(binding?.getContext()?.getObject());
      return isNew || (this._hasRecord() && !binding?._isUnread());
    },

    getInnerControls(): Control[] {
      return [this._getEditor().control];
    },

    getIdForLabel(): string {
      return this._getEditor().control.getIdForLabel();
    },

    getFocusDomRef(): HTMLElement | null {
      return this._oEditor?.control.getFocusDomRef() ?? null;
    },

    /** The value is read and shown anew; what is half typed stays. */
    onLocalizationChanged() {
      this._oDescription.current.type._handleLocalizationChange?.();
      if (this._oEditor) this._onTexts(this._oEditor);
    },

    onBeforeRendering() {
      this._oRights.follow();
      const { unboundName } = this._oDescription;
      if (unboundName)
        bindingFaults.tellOfNames(this, `shows the text "${unboundName}"; {${unboundName}} would bind it`);
      const control = this._getEditor().control as Control & Partial<InputBase>;
      control.setRequired?.(this.getRequired());
      control.removeAllAriaLabelledBy?.();
      const labels = new Set([...LabelEnablement.getReferencingLabels(this), ...this.getAriaLabelledBy()]);
      for (const label of labels) control.addAriaLabelledBy?.(label);
      this._joinGroups(control);
    },

    getAccessibilityInfo(): AccessibilityInfo | null {
      return this._getEditor().control.getAccessibilityInfo();
    },

    /** Messages of the service about the value. */
    refreshDataState(name: string, dataState: DataState): void {
      if (name === "value") this._oIntake.takeMessages(dataState);
    },

    /** A smart form decides for all its fields. */
    _isEditable(): boolean {
      const form = this.getParent()?.getParent()?.getParent() as { _locksFields?(): boolean } | null | undefined;
      const { current, isAwaited } = this._oDescription;
      const isOpen = !current.isReadOnly && !isAwaited && !this._oRights.isClosed;
      return this.getEditable() && isOpen && !form?._locksFields?.();
    },

    _getEditor(): Editor {
      const [description, isEditable] = [this._oDescription.current, this._isEditable()];
      if (this._oEditor?.description === description && this._oEditor.isEditable === isEditable) return this._oEditor;

      unfinished.leave(this);
      this._oEditor?.control.destroy(true);
      const editor = createEditor({
        id: `${this.getId()}-input`,
        description,
        isEditable,
        source: this._createSource(description),
        hasRecord: () => this._hasRecord(),
        onChange: () => this._oIntake.take(editor),
        onTexts: () => this._onTexts(editor),
      });
      this._oEditor = { ...editor, description, isEditable };
      this._reset();
      refusals.follow(this);
      this._bindUnit(description.unitPath);
      editor.showUnit?.(this.getUnit());
      this.setAggregation("_content", editor.control, true);
      this._joinGroups(editor.control);
      return editor;
    },

    _hasRecord(): boolean {
      const binding = this.getBinding("value");
      return binding ? !binding.isRelative() || Boolean(binding.getContext()) : !this.isBound("value");
    },

    _createSource(description: Description): ValueSource | undefined {
      const { valueList } = description;
      const binding = this.getBinding<PropertyBinding>("value");
      const model = binding?.getModel();
      this._oNarrowing?.end();
      this._oNarrowing = undefined;
      if (!valueList || !(model instanceof ODataModel)) return undefined;
      if (valueList.links.some(({ narrows }) => narrows))
        this._oNarrowing = new Narrowing(valueList, binding as PropertyBinding, () => this._onListChange());
      return new ValueSource(model, valueList, description, (link) => this._oNarrowing?.filterFor(link));
    },

    /** What the value list offers depends on other values of the record. */
    _onListChange(): void {
      const editor = this._oEditor;
      if (!editor) return;
      valueHelp.close(editor.control);
      editor.reload?.();
      // What the former list did not have, this one may have.
      if (this._oIntake.refusal && !this._isTyping()) this._oIntake.take(editor);
      else this._onTexts(editor);
    },

    _bindUnit(unitPath?: string): void {
      const [{ path = "", model } = {}] = this.getBindingInfo("value")?.parts ?? [];
      if (unitPath) this.bindProperty("unit", { path: path.replace(/[^/]*$/, unitPath), model, mode: "OneWay" });
    },

    _joinGroups(control: Control): void {
      const binding = this.getBinding("value");
      const entity = binding?.getContext();
      const isOfEntity = entity?.getModel() instanceof ODataModel && !this.data("configdata");
      const ofEffects = binding && isOfEntity ? sideEffectGroups(this, entity, binding.getPath()) : [];
      control.setProperty("fieldGroupIds", [...this._getFieldGroupIds(), ...ofEffects], true);
    },

    _getTextField(): Partial<InputBase> | undefined {
      return this._oEditor?.control as Partial<InputBase> | undefined;
    },

    _getTypedText(): string {
      return this._getTextField()?.getValue?.() ?? "";
    },

    _leave(): boolean {
      return this._getTextField()?._leave?.() ?? false;
    },

    _dropText(): void {
      this._reset();
      refusals.follow(this);
    },

    /** Who ends the editing gives up what was refused. */
    _enterAgain(text: string, reason?: string): void {
      const editor = this._oEditor;
      if (!this._isEditable()) {
        refusals.settle(this);
      } else if (editor?.isEditable) {
        this._oIntake.takeAgain(editor, text, reason);
      }
    },

    /** Suggestions take the focus when they open, and the user goes on typing. */
    onvekfocusleave(event: ControlEvent) {
      if (event.isMarked()) return;
      typedText.release(this);
      // The value list may have answered while the user typed on, and has taken that back since.
      const isSettled = !this._oIntake.refusal && !this._oIntake.isUnderWay && !this._isTyping();
      if (isSettled) this._oEditor?.show(this.getValue());
    },

    onvekescape() {
      if (!this._isTyping()) typedText.takeBack(this);
    },

    onfocusin() {
      this._oIntake.retry();
    },

    onvekenter() {
      this._oIntake.retry();
    },

    /** What could not be checked before the value list had come can be now. */
    _onTexts(editor: Editor): void {
      if (this._oIntake.isUnderWay || this._isTyping()) return;
      if (this._oIntake.refusal) this._oIntake.retry();
      else editor.show(this.getValue());
    },

    /** Shows the value in place of whatever was typed. */
    _reset(): void {
      this._oIntake.drop();
      this._oEditor?.show(this.getValue());
    },

    /** What was typed for one record must not stay for the next, even where both have the same value. */
    _onContextChange(): void {
      const context = this.getBinding("value")?.getContext();
      if (context === this._oShownContext) return;
      this._oShownContext = context;
      if (this._oEditor) valueHelp.close(this._oEditor.control);
      if (this._oNarrowing) {
        this._oNarrowing.followRecord();
        this._oEditor?.reload?.();
      }
      this._reset();
      refusals.follow(this);
      this._oRights.follow();
      this._onRightsChange();
    },

    _onRightsChange(): void {
      // The row's form is drawn as a whole. Who was in a field that closes would find himself behind the form.
      if (this.getVisible() !== Boolean(this.getDomRef())) this._redrawRow();
      this._redraw();
      this._oIntake.relent();
    },

    /** A row whose fields are all hidden goes with them. */
    _redrawRow(): void {
      (this.getParent() as Control | null)?.invalidate?.();
    },

    _redraw(): void {
      if (this.bIsDestroyed) return;
      this.invalidate();
      this._redrawLabels();
    },

    _redrawLabels(): void {
      for (const id of LabelEnablement.getReferencingLabels(this)) ElementRegistry.byId(id)?.invalidate();
    },

    exit() {
      this._oNarrowing?.end();
      this._oRights.end();
      this._oIntake.drop();
      refusals.leave(this);
    },
  },
);

declare global {
  interface VekTypes {
    "vek.ui.comp.smartfield.SmartField": SmartField;
  }
}

export default SmartField;
