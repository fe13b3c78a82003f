/*
 * Displays a target synchronously, from the outermost parent inwards; the placement that each
 * returns tells the next one where to go. An undefined result means that nothing was placed.
 */
import log from "vek.util.log";
import type Target from "../Target";
import type { Placement } from "../types";

export default {
  display(this: Target, data?: unknown): Placement | undefined {
    return this._place(this._oParent?.display(data), data);
  },

  _place(this: Target, parent: Placement = {}, data?: unknown): Placement | undefined {
    if (!this._isValid(parent, true)) return undefined;
    const control = this._findControl(parent.oTargetParent, parent.oTargetControl);
    if (typeof control === "string") {
      log.error(control);
      return undefined;
    }
    // Requested only once a control is found, so a target with no place to go asks for no view.
    const view = this._requestView();
    this._lendTitleProvider(view);
    this._insert(view, control, data);
    return { oTargetParent: view, oTargetControl: control };
  },

  _isValid(this: Target, parent?: Placement, logsFault?: boolean): boolean {
    const { name, viewName } = this._oOptions;
    // A target without a `viewName` fails here, before its parent's control is looked at.
    const fault = viewName ? this._findFault(parent?.oTargetControl) : `The target ${name} no viewName defined.`;
    if (fault && logsFault) log.error(fault);
    return !fault;
  },
};
