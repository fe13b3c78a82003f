/*
 * Hides a row or removes a group in a form whose content is one flat list, and puts it back
 * without an opposite change. The change type selects the path. For a group, building the forward
 * data also records the heading's id and index, the index of the next heading and the visible
 * members, because the undo relies on how the list looked before the change. For a row, the label
 * alone is enough.
 */
import type { Holding } from "vek/ui/base/classMetadata";
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import type Element from "vek/ui/core/Element";
import ElementRegistry from "vek/ui/core/ElementRegistry";
import type { ChangeRecord } from "vek/ui/fl/Change";
import modifier from "vek/ui/fl/changeHandler/JsControlTreeModifier";
import FlatContent from "vek/ui/layout/changeHandler/FlatContent";
import controlTree from "../util/controlTree";
import directions from "./directions";
import Hide from "./Hide";

interface HideForm extends Declared<typeof commandClass> {}

const commandClass = defineClass("vek.ui.rta.command.HideForm").extends(
  Hide,
  {
    library: "vek.ui.rta",
    properties: {
      /** The row's label, or the group's heading. */
      originalElement: { type: "object" as Holding<Element> },
      groupId: { type: "string" },
      groupIndex: { type: "int" },
      /** Of the next group's heading in the content. */
      nextGroupIndex: { type: "int", defaultValue: -1 },
      /** The group's controls that were visible. */
      fields: { type: "any[]" as Holding<Element[]> },
    },
  },
  {
    _getSpecificChangeInfo(): ChangeRecord {
      // The inherited selector names the form, so the label or heading has to be recorded
      // separately.
      const removedElement = { id: this.getOriginalElement()?.getId() };
      return { ...Hide.prototype._getSpecificChangeInfo.call(this), removedElement };
    },

    _getForwardActionData(form: Element) {
      // Runs at preparation and again before each execution, so a redo records the group as it
      // stands then.
      if (this.getChangeType() === "removeSimpleFormGroup") this._setGroupInfo(this.getOriginalElement());
      return Hide.prototype._getForwardActionData.call(this, form);
    },

    _setGroupInfo(heading: Element): void {
      const list = new FlatContent(this._getElement() as Element, { modifier });
      const index = list.indexOf(heading.getId());
      // The stretch begins with the heading, which is skipped here. With a heading at 3 and two
      // members, `next` is 3 + 2 + 1 = 6; in a list of six entries that lies past the end, so -1
      // is stored for "no next group".
      const [, ...members] = list.stretch(index, FlatContent.GROUP_ENDS);
      const next = index + members.length + 1;
      // Only the visible members are kept, so the undo doesn't show controls that were hidden
      // before.
      this.setGroupId(heading.getId()).setGroupIndex(index).setFields(members.filter(controlTree.isVisible));
      this.setNextGroupIndex(next < list.entries.length ? next : -1);
    },

    _undoWithElement(form: Element): void {
      const list = new FlatContent(form, { modifier });
      if (this.getChangeType() === "hideSimpleFormField") {
        list.setRowVisible(list.indexOf(this.getOriginalElement().getId()), true);
      } else if (this.getChangeType() === "removeSimpleFormGroup") {
        // The heading goes back to its old index. The second step is for a first group with
        // another behind it: the -1 of a sole group fails the test.
        list.insert(ElementRegistry.byId(this.getGroupId()) as Element, this.getGroupIndex());
        // The next heading had taken the first place.
        if (this.getGroupIndex() === 0 && this.getNextGroupIndex() > 0) {
          list.remove(list.entries[0]);
          list.insert(list.entries[0], this.getNextGroupIndex());
        }
        for (const field of this.getFields()) modifier.setVisible(field, true);
      }
    },
  },
);

/** Hides a row of a simple form, or removes a group. Its element is the form. */
const HideForm = Object.assign(commandClass, directions);

declare global {
  interface VekTypes {
    "vek.ui.rta.command.HideForm": HideForm;
  }
}

export default HideForm;
