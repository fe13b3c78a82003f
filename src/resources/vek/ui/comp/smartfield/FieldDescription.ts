import type { Property } from "vek/ui/model/odata/metadata/schema";
import type ODataModel from "vek/ui/model/odata/v2/ODataModel";
import describeProperty, { type Description } from "../metadata/describeProperty";
import isDescribed from "../metadata/isDescribed";
import type SmartField from "./SmartField";

const JSON_TYPES: Record<string, string | undefined> = { Boolean: "Edm.Boolean", Integer: "Edm.Int32" };

/** What a field knows of its value: from the metadata of the bound property, or else from the field's own settings. */
export default class FieldDescription {
  /** With the record that it was made from (or a text for the field's own settings). */
  private made?: { origin: Property | string; description: Description };
  private awaitedModel?: ODataModel;
  private incompleteModel?: ODataModel;

  /** @param onMetadata Metadata that were asked for in vain have come. */
  constructor(
    private readonly field: SmartField,
    private readonly onMetadata: () => void,
  ) {}

  get current(): Description {
    const { field } = this;
    const origin = this.findProperty() ?? `${field.getJsontype()} ${field.getMaxLength()}`;
    if (this.made?.origin !== origin) {
      const own = { name: "", type: JSON_TYPES[field.getJsontype()] ?? "Edm.String", maxLength: field.getMaxLength() };
      this.made = { origin, description: describeProperty(typeof origin === "string" ? own : origin) };
    }
    return this.made.description;
  }

  /** Whether something that may close the field could not be loaded yet. */
  get isAwaited(): boolean {
    const model = this.field.getBinding("value")?.getModel();
    if (!isDescribed(model) || !model.oAnnotations.isIncomplete()) return false;
    if (this.incompleteModel !== model) {
      this.incompleteModel = model;
      model.attachEventOnce("annotationsLoaded", () => {
        this.incompleteModel = undefined;
        // The meta model hears of it, too.
        queueMicrotask(this.onMetadata);
      });
    }
    return true;
  }

  /** Whether the service has the record, and no such property. */
  get isMissing(): boolean {
    const binding = this.field.getBinding("value");
    const model = binding?.getModel();
    if (this.findProperty() || !binding || !isDescribed(model)) return false;
    const path = model.resolve(binding.getPath(), binding.getContext());
    return Boolean(path && model.getMetaModel().getMetaContext(path.replace(/\/[^/]*$/, "")));
  }

  /** A property's name where a binding was meant, as in `value="Due"`. */
  get unboundName(): string | undefined {
    const { field } = this;
    const name = field.getValue();
    const record = field.getBindingContext();
    if (typeof name !== "string" || !/^\w+$/.test(name) || field.isBound("value") || !record) return undefined;
    const model = record.getModel();
    return isDescribed(model) && model.getMetaModel().getMetaContext(`${record.getPath()}/${name}`) ? name : undefined;
  }

  private findProperty(): Property | undefined {
    const given = this.field.data("configdata")?.configdata?.property?.property;
    const binding = this.field.getBinding("value");
    const model = binding?.getModel();
    if (given || !binding || !isDescribed(model)) return given;
    const meta = model.getMetaModel();
    if (!meta.getODataEntityContainer() && this.awaitedModel !== model) {
      this.awaitedModel = model;
      // The model itself tells of metadata that can't be loaded.
      meta._pArrived.then(this.onMetadata, () => {});
    }
    const path = model.resolve(binding.getPath(), binding.getContext());
    const record = path ? meta.getMetaContext(path)?.getObject() : undefined;
    return record?.type ? record : undefined;
  }
}
