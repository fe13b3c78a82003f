/*
 * Judges from a record's values and its entity set's annotations whether a field is hidden,
 * mandatory or closed. The getters work this out afresh at each read, while follow() binds the
 * properties concerned so that a change calls onChange. It must run again once the record or
 * description changes. Without an OData binding, or with "configdata", there is no place, and only
 * the description can still hide the field.
 */
import ODataModel from "vek/ui/model/odata/v2/ODataModel";
import type PropertyBinding from "vek/ui/model/PropertyBinding";
import type { MaybeContext, Value, Values } from "vek/ui/model/types";
import isSet from "../metadata/isSet";
import type SmartField from "./SmartField";
import siblings from "./siblings";

const RESTRICTIONS = "Org.OData.Capabilities.V1.UpdateRestrictions";
/** The values of a record's field control. Any other leaves the field open. */
const [HIDDEN, READ_ONLY, MANDATORY] = [0, 1, 7];

/** What a record allows with a field: an approved order closes some, and a new one opens more. */
export default class RecordRights {
  /** They tell of changes. */
  private bindings: PropertyBinding[] = [];
  private followed?: { context?: MaybeContext; names: string };

  constructor(
    private readonly field: SmartField,
    private readonly onChange: () => void,
  ) {}

  get isHidden(): boolean {
    const { isHidden, hiddenPath } = this.description;
    return isHidden || this.control === HIDDEN || this.read(hiddenPath) === true;
  }

  get isMandatory(): boolean {
    return this.control === MANDATORY;
  }

  get isClosed(): boolean {
    if (this.control === READ_ONLY) return true;
    const record: Values | undefined = this.recordPath && this.place?.model._getObject(this.recordPath);
    const isDraft = record?.IsActiveEntity === false;
    // A record not found counts as new and stays open. So does a draft without an active version;
    // a draft of an active one still closes fixed fields, but escapes the update restrictions.
    const isNew = !record || !!record.__metadata?.created || (isDraft && record.HasActiveEntity === false);
    return !isNew && (this.description.isFixed || (!isDraft && this.isWithoutUpdates));
  }

  /** Whether the service takes no changes of the record, or none of this value. */
  private get isWithoutUpdates(): boolean {
    const { name } = this.description;
    const { Updatable, NonUpdatableProperties = [] } = this.restrictions;
    // With a path, only a value of exactly false closes the record, so one not yet read leaves it
    // open.
    if (Updatable && (Updatable.Path ? this.read(Updatable.Path) === false : !isSet(Updatable))) return true;
    return (NonUpdatableProperties as Values[]).some(({ PropertyPath }) => PropertyPath === name);
  }

  private get restrictions(): Values {
    const { model } = this.place ?? {};
    const set = this.recordPath && model?.oMetadata._getEntitySetByPath(this.recordPath);
    return (set && model?.getMetaModel().getODataEntitySet(set.name)?.[RESTRICTIONS]) ?? {};
  }

  /** The record that the field shows now. */
  follow(): void {
    const { controlPath, hiddenPath } = this.description;
    const names = [controlPath, hiddenPath, this.restrictions.Updatable?.Path].filter(Boolean) as string[];
    const { place } = this;
    // Rendering and context changes both call this, so unchanged bindings are kept.
    if (this.followed?.context === place?.context && this.followed?.names === names.join()) return;
    this.end();
    this.followed = { context: place?.context, names: names.join() };
    if (!place) return;
    this.bindings = names.map((name) => place.model.bindProperty(siblings.pathOf(place.path, name), place.context));
    for (const binding of this.bindings) binding.attachChange(this.onChange);
  }

  end(): void {
    // Emptying the list here makes a second call harmless.
    for (const binding of this.bindings.splice(0)) binding.detachChange(this.onChange);
  }

  private get description() {
    return this.field._oDescription.current;
  }

  private get place() {
    const binding = this.field.getBinding<PropertyBinding>("value");
    const isOfRecord = binding?.getModel() instanceof ODataModel && !this.field.data("configdata");
    return isOfRecord ? siblings.placeOf(binding) : undefined;
  }

  private get recordPath(): string | undefined {
    const { model, path = "", context } = this.place ?? {};
    // Cuts the last segment: "/Orders('1')/Note" gives "/Orders('1')".
    return model?.resolve(path, context)?.replace(/\/[^/]*$/, "");
  }

  /** Nothing while it has yet to be read. */
  private get control(): number | undefined {
    const value = this.read(this.description.controlPath);
    // Number(null) and Number("") are both 0, which would hide the field, so empty values are
    // sorted out first.
    return value == null || value === "" ? undefined : Number(value);
  }

  private read(name?: string): Value {
    return name && this.place ? siblings.read(this.place, name) : undefined;
  }
}
