/*
 * Removes an element through the change handler of its remove action, but restores it with that
 * action's own functions. `getState` is called before the removal, and the undo passes its result
 * to `restoreState`. If one of them is missing, an error is logged and that step does nothing.
 */
import type { Holding } from "vek/ui/base/classMetadata";
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import type Element from "vek/ui/core/Element";
import type { Action } from "vek/ui/dt/records";
import type { ChangeRecord } from "vek/ui/fl/Change";
import log from "vek.util.log";
import simpleForms from "../util/simpleForms";
import PreparedCommand from "./PreparedCommand";

interface Remove extends Declared<typeof Remove> {
  _fnFindRemoved: (() => Element) | undefined;
  _bUndone: boolean | undefined;
}

/** Carries out the remove action of an element's design-time metadata. */
const Remove = defineClass("vek.ui.rta.command.Remove").extends(
  PreparedCommand,
  {
    library: "vek.ui.rta",
    properties: {
      removedElement: { type: "object" as Holding<Element> },
      removeMetadata: { type: "object" as Holding<Action> },
    },
  },
  {
    _getSpecificChangeInfo(): ChangeRecord {
      return this._makeStable({
        changeType: this.getChangeType(),
        removedElement: { id: this.getRemovedElement().getId() },
      });
    },

    // The lookup function is made once and then kept. Where the action has a `getState`, this
    // happens during preparation, before the removal; otherwise the first undo with a
    // `restoreState` makes it.
    _findRemoved(): Element {
      this._fnFindRemoved ??= simpleForms.follow(this.getRemovedElement());
      return this._fnFindRemoved();
    },

    _getBackwardActionData(element: Element): unknown {
      const { getState } = this.getRemoveMetadata();
      if (!getState) logLack("getState", element);
      // The action's function runs with the command's element as `this` and gets the removed
      // element as its argument.
      return getState?.call(element, this._findRemoved());
    },

    /** The state holds controls, and those may have been made anew before a redo. */
    _executeWithElement(element: Element): void {
      // Must come before the change is applied, while the element can still give its state. The
      // first execution uses the state from the preparation; once there has been an undo, each
      // redo reads it anew.
      if (this._bUndone) this._vBackward = this._getBackwardActionData(element);
      PreparedCommand.prototype._executeWithElement.call(this, element);
    },

    _undoWithElement(element: Element): void {
      const { restoreState } = this.getRemoveMetadata();
      if (!restoreState) logLack("restoreState", element);
      restoreState?.call(element, this._findRemoved(), this._vBackward);
      this._bUndone = true;
    },
  },
);

function logLack(name: string, element: Element): void {
  log.error(`No ${name} implementation found for remove action `, `${element.getMetadata().getName()}.designtime`);
}

declare global {
  interface VekTypes {
    "vek.ui.rta.command.Remove": Remove;
  }
}

export default Remove;
