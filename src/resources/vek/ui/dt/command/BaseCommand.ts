import type { Holding } from "vek/ui/base/classMetadata";
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import ManagedObject from "vek/ui/base/ManagedObject";
import type Element from "vek/ui/core/Element";
import ElementRegistry from "vek/ui/core/ElementRegistry";
import log from "vek.util.log";

interface BaseCommand extends Declared<typeof commandClass> {}

const ERROR_UNKNOWN_ID = "no element for id: ";

const commandClass = defineClass("vek.ui.dt.command.BaseCommand").extends(
  ManagedObject,
  {
    library: "vek.ui.dt",
    properties: {
      element: { type: "object" as Holding<Element | null> },
      /** Names the element where that is not given. */
      elementId: { type: "string" },
      name: { type: "string" },
    },
  },
  {
    execute(): void {
      this._withElement((element) => this._executeWithElement(element));
    },

    undo(): void {
      this._withElement((element) => this._undoWithElement(element));
    },

    _executeWithElement(_element: Element): void {},

    _undoWithElement(_element: Element): void {},

    serialize: (): object | undefined => undefined,

    isEnabled: (): boolean => true,

    _getElement(): Element | null {
      return this.getElement() ?? this.setElement(ElementRegistry.byId(this.getElementId())).getElement();
    },

    _withElement(run: (element: Element) => void): void {
      const element = this._getElement();
      if (element) run(element);
      else log.error(this.getMetadata().getName(), ERROR_UNKNOWN_ID + this.getElementId());
    },
  },
);

/** A change of the tree of elements that can apply itself. */
const BaseCommand = Object.assign(commandClass, { ERROR_UNKNOWN_ID });

declare global {
  interface VekTypes {
    "vek.ui.dt.command.BaseCommand": BaseCommand;
  }
}

export default BaseCommand;
