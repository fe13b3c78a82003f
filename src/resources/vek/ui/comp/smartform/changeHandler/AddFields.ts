import Base, { type ChangeHandler } from "vek/ui/fl/changeHandler/Base";

interface Field {
  jsType: string;
  valueProperty: string;
  path: string;
}

/** Adds a row of one or more bound fields to a group. */
export default {
  applyChange(change, group, { modifier, appComponent }): void {
    const { rowSelector, index, fields } = change.getContent();
    const row = modifier.createControl("vek.ui.comp.smartform.GroupElement", appComponent, rowSelector);
    try {
      modifier.setProperty(row, "label", Base.getTextOfChange(change, "fieldLabel"));
      for (const [position, { jsType, valueProperty, path }] of (fields as Field[]).entries()) {
        const selector = { ...rowSelector, id: `${rowSelector.id}-element${position}` };
        const field = modifier.createControl(jsType, appComponent, selector);
        modifier.insertAggregation(row, "fields", field, position);
        field.bindProperty(valueProperty, path);
      }
      modifier.insertAggregation(group, "formElements", row, index);
    } catch (error) {
      row.destroy();
      throw error;
    }
  },

  completeChangeContent(change, record, { modifier, appComponent }): void {
    for (const name of ["newControlId", "labels", "jsTypes", "fieldValues", "valueProperty"]) {
      if (!record[name]?.length) throw new Error(`oSpecificChangeInfo.${name} attribute required`);
    }
    const fields: Field[] = record.fieldValues.map((path: string, position: number) => ({
      jsType: record.jsTypes[position],
      valueProperty: record.valueProperty[position],
      path,
    }));
    const rowSelector = modifier.getSelector(record.newControlId, appComponent);
    Object.assign(change.getContent(), { rowSelector, index: record.index, fields });
    Base.setTextInChange(change.getDefinition(), "fieldLabel", record.labels.join("/"), "XFLD");
  },
} satisfies ChangeHandler;
