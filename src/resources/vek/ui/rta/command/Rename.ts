/*
 * Builds the change that renames an element and takes it back through the hooks of the rename
 * action. One finder, made by simpleForms, supplies the renamed element for the change record, for
 * the saved state and for the undo.
 */
import type { Holding } from "vek/ui/base/classMetadata";
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import type Element from "vek/ui/core/Element";
import type { Action } from "vek/ui/dt/records";
import type { ChangeRecord } from "vek/ui/fl/Change";
import simpleForms from "../util/simpleForms";
import PreparedCommand from "./PreparedCommand";

interface Rename extends Declared<typeof Rename> {
  _fnFindRenamed: (() => Element) | undefined;
}

/** Carries out the rename action of an element's design-time metadata. */
const Rename = defineClass("vek.ui.rta.command.Rename").extends(
  PreparedCommand,
  {
    library: "vek.ui.rta",
    properties: {
      /** May be a part of the element that the change is stored on. */
      renamedElement: { type: "object" as Holding<Element> },
      newValue: { type: "string", defaultValue: "new text" },
      oldValue: { type: "string" },
      /** The rename action. */
      designTimeMetadata: { type: "object" as Holding<Action> },
    },
  },
  {
    // The base record is spread first, so the id and the value set here win over entries of the
    // same name.
    _getSpecificChangeInfo(): ChangeRecord {
      const base = PreparedCommand.prototype._getSpecificChangeInfo.call(this);
      return { ...base, renamedElement: { id: this._findRenamed().getId() }, value: this.getNewValue() };
    },

    // The finder is made at the first call and kept, so setting another renamedElement later has
    // no effect on it. The element itself is asked for anew each time.
    _findRenamed(): Element {
      this._fnFindRenamed ??= simpleForms.follow(this.getRenamedElement());
      return this._fnFindRenamed();
    },

    // Gives undefined if the action has no getState. The hook runs with the command's element as
    // its `this`.
    _getBackwardActionData(element: Element): unknown {
      return this.getDesignTimeMetadata().getState?.call(element, this._findRenamed());
    },

    // Without a restoreState hook nothing happens here.
    _undoWithElement(element: Element): void {
      this.getDesignTimeMetadata().restoreState?.call(element, this._findRenamed(), this._vBackward);
    },
  },
);

declare global {
  interface VekTypes {
    "vek.ui.rta.command.Rename": Rename;
  }
}

export default Rename;
