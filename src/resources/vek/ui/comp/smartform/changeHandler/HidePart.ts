import type Element from "vek/ui/core/Element";
import type { ChangeHandler } from "vek/ui/fl/changeHandler/Base";
import Group from "../Group";
import type GroupElement from "../GroupElement";
import shownFields from "../shownFields";

/**
 * Hides a row or a group. A key user may have added a field that the app shows by itself now. If it was in the part when
 * she hid that, it stays away altogether. If a later version has put it there, her own row shows it again.
 */
export default {
  applyChange(change, part, { modifier }): void {
    modifier.setVisible(part, false);
    const { paths } = change.getContent();
    if (!paths) return;
    const present = new Set(pathsIn(part));
    const group = (part instanceof Group ? part : part.getParent()) as Group;
    for (const row of shownFields.rowsBeside(group)) {
      const own = row.getFields().map((field) => shownFields.pathsOf(field)[0]);
      if (row === part || !row._bStandsBy || !own.some((path) => present.has(path))) continue;
      modifier.setVisible(
        row,
        own.some((path) => present.has(path) && !paths.includes(path)),
      );
    }
  },

  completeChangeContent(change, _record, { modifier, appComponent }): void {
    const part = modifier.bySelector(change.getSelector(), appComponent);
    if (part) change.getContent().paths = pathsIn(part);
  },
} satisfies ChangeHandler;

function pathsIn(part: Element): string[] {
  const rows = part instanceof Group ? part.getFormElements() : [part as GroupElement];
  return rows.flatMap((row) => row.getFields()).flatMap((field) => shownFields.pathsOf(field));
}
