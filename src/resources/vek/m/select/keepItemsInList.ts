import type ManagedObject from "vek/ui/base/ManagedObject";
import type SelectList from "../SelectList";

type Operations = Record<string, (...args: unknown[]) => unknown>;

export interface ListKeeper {
  _oList: SelectList;
  /** Carries out an operation on an aggregation: on `items` in the list, on any other in the field. */
  _callMethodInControl(name: string, args: ArrayLike<unknown>): unknown;
}

const OPERATIONS = ["add", "insert", "remove", "removeAll", "destroy", "indexOf", "get"];

/** Keeps the `items` of a class of fields in their select list. A binding stays with the field, and fills the list. */
export default function keepItemsInList(prototype: ManagedObject & ListKeeper): void {
  const inherited: Operations = Object.getPrototypeOf(prototype);

  prototype._callMethodInControl = function (name, given) {
    const args = Array.from(given);
    const list = this._oList;
    if (args[0] !== "items" || !list) return inherited[name].apply(this, args);
    const result = Reflect.get(list, name).apply(list, args);
    return result === list ? this : result;
  };

  for (const name of OPERATIONS.map((verb) => `${verb}Aggregation`)) {
    Reflect.set(prototype, name, function (this: ListKeeper, ...args: unknown[]) {
      return this._callMethodInControl(name, args);
    });
  }
}
