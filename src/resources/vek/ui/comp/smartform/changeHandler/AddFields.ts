import type Control from "vek/ui/core/Control";
import type Element from "vek/ui/core/Element";
import type Change from "vek/ui/fl/Change";
import Base, { type ChangeHandler, type PropertyBag } from "vek/ui/fl/changeHandler/Base";
import type { Selector } from "vek/ui/fl/changeHandler/JsControlTreeModifier";
import type Group from "../Group";
import type GroupElement from "../GroupElement";
import type SmartForm from "../SmartForm";

interface Field {
  jsType: string;
  valueProperty: string;
  path: string;
  /** The row that showed the field when the change was made. */
  formerRow?: Selector;
  formerPosition?: number;
}

/** Adds a row of one or more bound fields to a group. A field that the form has already, shown or hidden, is copied. */
export default {
  applyChange(change, group, bag): void {
    const { modifier, appComponent } = bag;
    const { rowSelector, index, fields } = change.getContent();
    const nameRow = (row: Element) => setLabel(row, change, bag);
    const existing = modifier.bySelector(rowSelector, appComponent);
    if (existing) {
      nameRow(existing);
      showAgain(existing, group, index, modifier);
      return;
    }
    const wanted = (fields as Field[])
      .map((field, place) => ({ ...field, place, former: findField(field, group as Group, bag) }))
      .filter(({ formerRow, former }) => formerRow || !former || !isOnShow(former));
    if (!wanted.length) return;
    const row = modifier.createControl("vek.ui.comp.smartform.GroupElement", appComponent, rowSelector);
    (row as GroupElement)._bIsAdded = true;
    try {
      nameRow(row);
      for (const [position, { place, former, jsType, valueProperty, path }] of wanted.entries()) {
        const selector = { ...rowSelector, id: `${rowSelector.id}-element${place}` };
        const field = former
          ? modifier.cloneControl(former, appComponent)
          : modifier.createControl(jsType, appComponent, selector);
        modifier.insertAggregation(row, "fields", field, position);
        if (!former) field.bindProperty(valueProperty, path);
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
    const fields: Field[] = record.fieldValues.map((path: string, position: number) => {
      const field = { jsType: record.jsTypes[position], valueProperty: record.valueProperty[position], path };
      const former = record.formerPlaces?.[position];
      if (!former) return field;
      return { ...field, formerRow: modifier.getSelector(former.rowId, appComponent), formerPosition: former.position };
    });
    const rowSelector = modifier.getSelector(record.newControlId, appComponent);
    Object.assign(change.getContent(), { rowSelector, index: record.index, fields });
    if (record.labels.some(Boolean)) {
      Base.setTextInChange(change.getDefinition(), "fieldLabel", record.labels.join("/"), "XFLD");
    }
  },
} satisfies ChangeHandler;

/** Where the change has no text, each user reads the service's own names in his language. */
function setLabel(row: Element, change: Change, { modifier, appComponent }: PropertyBag): void {
  const { rowSelector, fields } = change.getContent();
  if (change.getDefinition().texts?.fieldLabel) {
    modifier.setProperty(row, "label", Base.getTextOfChange(change, "fieldLabel"));
  } else if (fields.length === 1) {
    modifier.setProperty(row, "label", null);
  } else {
    const selector = { ...rowSelector, id: `${rowSelector.id}-names` };
    const names =
      modifier.bySelector(selector, appComponent) ??
      modifier.createControl("vek.ui.comp.smartform.JoinedLabel", appComponent, selector);
    modifier.insertAggregation(row, "label", names, 0);
  }
}

/** Two key users have added the same row, whose id is made from its fields. */
function showAgain(row: Element, group: Element, index: number, modifier: PropertyBag["modifier"]): void {
  modifier.setVisible(row, true);
  modifier.removeAggregation(row.getParent() as Element, "formElements", row);
  modifier.insertAggregation(group, "formElements", row, index);
}

/** A later version of the app may bring by itself what a key user had missed. */
const isOnShow = (field: Control) => field.getVisible() && (field.getParent() as GroupElement).getVisible();

/** The app may have moved the field to another row since, or have another control for it. */
function findField(field: Field, group: Group, { modifier, appComponent }: PropertyBag): Control | undefined {
  const { formerRow, formerPosition = -1, path, valueProperty } = field;
  const showsPath = (control: Element | undefined, name = valueProperty) => {
    const [part] = control?.getBindingInfo(name)?.parts ?? [];
    return part?.path === path && !part.model;
  };
  const row = formerRow && (modifier.bySelector(formerRow, appComponent) as GroupElement | undefined);
  const former = row?.getFields?.()[formerPosition];
  if (former && Object.keys(former.mBindingInfos).some((name) => showsPath(former, name))) return former;
  const groups = (group.getParent() as SmartForm | null)?.getGroups() ?? [group];
  const others = groups.flatMap((own) => own.getFormElements()).flatMap((own) => own.getFields());
  return [...(row?.getFields?.() ?? []), ...others].find((control) => showsPath(control));
}
