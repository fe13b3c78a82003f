import "../library";
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import Form from "vek/ui/layout/form/Form";
import SmartField from "../smartfield/SmartField";
import aliasAggregation from "./aliasAggregation";
import ColumnLayout from "./ColumnLayout";

interface SmartForm extends Declared<typeof SmartForm> {}

/** A form whose groups stand side by side as far as they fit. `editable` switches its smart fields too. */
const SmartForm = defineClass("vek.ui.comp.smartform.SmartForm").extends(
  Form,
  {
    library: "vek.ui.comp",
    designTime: true,
    properties: {
      /** The entity types whose properties a key user may add as fields, separated by commas. */
      entityType: { type: "string" },
      /** The properties that are not offered for that, separated by commas. */
      ignoredFields: { type: "string" },
    },
    defaultAggregation: "groups",
    aggregations: { groups: { type: "vek.ui.comp.smartform.Group", singularName: "group" } },
  },
  {
    renderer: "vek.ui.layout.form.FormRenderer",

    init() {
      this.setLayout(new ColumnLayout()._asOwnPart());
    },

    setEditable<This>(this: This, editable?: boolean | null): This {
      (this as SmartForm).setProperty("editable", editable);
      return this;
    },

    getSmartFields(): SmartField[] {
      const rows = this.getGroups().flatMap((group) => group.getFormElements());
      return rows.flatMap((row) => row.getFields()).filter((field) => field instanceof SmartField);
    },

    _locksFields(): boolean {
      return !this.getEditable();
    },
  },
);

aliasAggregation(SmartForm.prototype, "formContainers", "groups");

declare global {
  interface VekTypes {
    "vek.ui.comp.smartform.SmartForm": SmartForm;
  }
}

export default SmartForm;
