/*
 * Carries out a command by applying a change through a change handler, in small steps that
 * subclasses override. Preparation builds the forward and the backward data; for the forward data,
 * a plain record from `_getSpecificChangeInfo` is made into a change and paired with its element.
 * Execution asks for the forward data again, applies it and keeps a function that restores the
 * bindings it released. Undoing lets the base class do its part first and calls that function
 * afterwards. The change type and the handler must be set before any of this.
 */
import type { Holding } from "vek/ui/base/classMetadata";
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import type Element from "vek/ui/core/Element";
import type Change from "vek/ui/fl/Change";
import type { ChangeRecord } from "vek/ui/fl/Change";
import type { ChangeHandler } from "vek/ui/fl/changeHandler/Base";
import modifier from "vek/ui/fl/changeHandler/JsControlTreeModifier";
import releasedBindings from "vek/ui/fl/changeHandler/releasedBindings";
import FlexControllerFactory from "vek/ui/fl/FlexControllerFactory";
import FlexUtils from "vek/ui/fl/Utils";
import log from "vek.util.log";
import BaseCommand from "./BaseCommand";
import directions from "./directions";

export type ActionData = Change | { change: Change; selectorElement: Element };

interface FlexCommand extends Declared<typeof commandClass> {
  _vForward: ActionData | undefined;
  /** Action data too, or whatever a subclass's own undo needs. */
  _vBackward: unknown;
  /** Binds the properties again that the change has given fixed values. */
  _fnRebind: (() => void) | undefined;
}

/**
 * Action data comes in two shapes, told apart by the `change` member: the pair has one, a bare
 * change doesn't.
 */
const changeOf = (data: ActionData): Change => ("change" in data ? data.change : data);

const commandClass = defineClass("vek.ui.rta.command.FlexCommand").extends(
  BaseCommand,
  {
    library: "vek.ui.rta",
    properties: { changeHandler: { type: "object" as Holding<ChangeHandler> }, changeType: { type: "string" } },
  },
  {
    // Has to run while the element is still in its old state. The forward data comes first:
    // Property reads the old value while building it, and the backward data then uses that value.
    prepareActionData(): void {
      this._withElement((element) => {
        this._vForward = this._getForwardActionData(element);
        this._vBackward = this._getBackwardActionData(element);
      });
    },

    // Anything but BACKWARD, even no direction at all, gives the forward data. `Data` is only a
    // cast, so the caller must know what the subclass keeps.
    getPreparedActionData<Data = ActionData>(direction?: boolean): Data | undefined {
      return (direction === directions.BACKWARD ? this._vBackward : this._vForward) as Data | undefined;
    },

    _getForwardActionData(_element: Element): ActionData {
      return this._getFlexChange(directions.FORWARD);
    },

    _getBackwardActionData: (_element: Element): unknown => undefined,

    _getFlexChange(direction: boolean): ActionData {
      const change = this._completeChangeContent(this._getSpecificChangeInfo(direction));
      return { change, selectorElement: this._getElement() as Element };
    },

    _getSpecificChangeInfo(_direction?: boolean): ChangeRecord {
      // The stored id steps in where the element itself can't be found.
      return { changeType: this.getChangeType(), selector: { id: this._getElement()?.getId() ?? this.getElementId() } };
    },

    _completeChangeContent(record: ChangeRecord): Change {
      const element = this._getElement() as Element;
      return FlexControllerFactory.createForControl(element).createChange(record, element);
    },

    // Lets the handler rewrite the record. Without a handler, or where it lacks this function, the
    // record passes through as it is.
    _makeStable(record: ChangeRecord): ChangeRecord {
      return this.getChangeHandler()?.buildStableChangeInfo?.(record) ?? record;
    },

    /** What was applied is also what gets saved. */
    _executeWithElement(element: Element): void {
      const data = this._getForwardActionData(element);
      this._vForward = data;
      this._fnRebind = releasedBindings.record(() => this._applyChange(data));
    },

    // The bindings come back last, so a bound property ends up with its binding and not with a
    // fixed value that the undo has set. Before the first execution there is nothing to bind
    // again.
    undo(): void {
      BaseCommand.prototype.undo.call(this);
      this._fnRebind?.();
    },

    // The default backward data is undefined, which leads to the warning and reverts nothing. A
    // subclass that can be undone supplies action data or overrides this method.
    _undoWithElement(element: Element): void {
      if (this._vBackward) this._applyChange(this._vBackward as ActionData);
      else log.warning(`Undo functionality not supported for element with id ${element.getId()}`);
    },

    _applyChange(data: ActionData): void {
      const change = changeOf(data);
      const appComponent = FlexUtils.getAppComponentForControl(this._getElement());
      // The change's selector decides which control is changed, and it needn't be the command's
      // element: a move back selects the parent that the elements had gone to.
      const control = modifier.bySelector(change.getSelector(), appComponent) as Element;
      this.getChangeHandler().applyChange(change, control, { modifier, appComponent });
    },

    serialize(): ChangeRecord {
      return this._getSpecificChangeInfo(directions.FORWARD);
    },
  },
);

/** A command whose effect is one change of the flexibility layer. */
const FlexCommand = Object.assign(commandClass, directions, { changeOf });

declare global {
  interface VekTypes {
    "vek.ui.rta.command.FlexCommand": FlexCommand;
  }
}

export default FlexCommand;
