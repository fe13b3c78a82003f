import type Control from "vek/ui/core/Control";
import type Group from "./Group";
import type GroupElement from "./GroupElement";
import type SmartForm from "./SmartForm";

/** Which fields of the service the rows of a smart form show. */
const shownFields = {
  /** The same path in a named model is another thing. */
  pathsOf: (control: Control, names = Object.keys(control.mBindingInfos)): string[] =>
    names.flatMap((name) => {
      const [part] = control.getBindingInfo(name)?.parts ?? [];
      return part?.path && !part.model ? [part.path] : [];
    }),

  rowsBeside(group: Group): GroupElement[] {
    const groups = (group.getParent() as SmartForm | null)?.getGroups() ?? [group];
    return groups.flatMap((other) => other.getFormElements() as GroupElement[]);
  },

  isOnShow(field: Control): boolean {
    const row = field.getParent() as GroupElement;
    return [field, row, row.getParent() as Group].every((part) => part.getVisible());
  },

  /** Whether the app itself shows all that a key user has put into the row. */
  areInAppRows(row: GroupElement): boolean {
    const group = row.getParent() as Group | null;
    const fields = row.getFields();
    if (!group || !fields.length) return false;
    const own = shownFields.rowsBeside(group).filter((other) => !other._bIsAdded);
    const shown = new Set(
      own
        .flatMap((other) => other.getFields().filter(shownFields.isOnShow))
        .flatMap((field) => shownFields.pathsOf(field)),
    );
    return fields.every((field) => shown.has(shownFields.pathsOf(field)[0]));
  },
};

export default shownFields;
