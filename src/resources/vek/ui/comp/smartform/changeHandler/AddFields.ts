import type Control from "vek/ui/core/Control";
import type Element from "vek/ui/core/Element";
import type Change from "vek/ui/fl/Change";
import Base, { type ChangeHandler, type PropertyBag } from "vek/ui/fl/changeHandler/Base";
import type { Selector } from "vek/ui/fl/changeHandler/JsControlTreeModifier";
import type Group from "../Group";
import type GroupElement from "../GroupElement";
import shownFields from "../shownFields";

interface Field {
  jsType: string;
  valueProperty: string;
  path: string;
  /** The row that showed the field when the change was made. */
  formerRow?: Selector;
  formerPosition?: number;
  /** What that row showed in all. */
  formerPaths?: string[];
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
    for (const field of fields) expectKnownRow(field, bag);
    const found = (fields as Field[]).map((field, place) => ({
      ...field,
      place,
      ...findField(field, group as Group, bag),
    }));
    const missing = found.filter(({ isThere }) => !isThere);
    const wanted = missing.length ? missing : found;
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
        if (!former) modifier.setPropertyBinding(field, valueProperty, `{${path}}`);
      }
      modifier.insertAggregation(group, "formElements", row, index);
      if (missing.length) return;
      (row as GroupElement)._bStandsBy = true;
      modifier.setVisible(row, false);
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
      const formerRow = modifier.getSelector(former.rowId, appComponent);
      return { ...field, formerRow, formerPosition: former.position, formerPaths: former.rowPaths };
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

const formerRowOf = ({ formerRow }: Field, { modifier, appComponent }: PropertyBag) =>
  formerRow && (modifier.bySelector(formerRow, appComponent) as GroupElement | undefined);

const showsPath = (control: Control, path: string, names?: string[]) =>
  shownFields.pathsOf(control, names).includes(path);

/** The former row gets hidden. Nobody would see again what it has gained since, or shows under another name. */
function expectKnownRow(field: Field, bag: PropertyBag): void {
  const { formerPaths } = field;
  const isKnown = (control: Control) => !formerPaths || formerPaths.some((path) => showsPath(control, path));
  if (!(formerRowOf(field, bag)?.getFields() ?? []).every(isKnown)) throw new Error("A row has got other fields");
}

/**
 * The former row gets hidden next, so its field is copied. If that row is hidden already, or was none, the form may show
 * the field elsewhere by now: the app brings it by itself, or another change has taken it along.
 */
function findField(field: Field, group: Group, bag: PropertyBag): { former?: Control; isThere?: boolean } {
  const { formerPosition = 0, path, valueProperty } = field;
  const own = formerRowOf(field, bag)?.getFields() ?? [];
  const former = [...own.slice(formerPosition), ...own].find((control) => showsPath(control, path));
  if (former && shownFields.isOnShow(former)) return { former };
  const rows = shownFields.rowsBeside(group);
  const others = rows.flatMap((row) => row.getFields()).filter((control) => showsPath(control, path, [valueProperty]));
  return { former: former ?? others[0], isThere: others.some(shownFields.isOnShow) };
}
