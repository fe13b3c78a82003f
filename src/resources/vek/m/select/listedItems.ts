// biome-ignore-all lint/suspicious/noExplicitAny: the operations are passed on by name, whatever they take and give.
import ManagedObject from "vek/ui/base/ManagedObject";
import type SelectList from "../SelectList";

type Operation = (this: object, ...args: any[]) => any;

interface Owner {
  _oList?: SelectList;
  _callMethodInControl(name: string, args: ArrayLike<unknown>): any;
}

const forward = (name: string): Operation =>
  function (...args) {
    return (this as Owner)._callMethodInControl(name, args);
  };

/** Keeps a field's aggregation `items` in its select list. A binding stays with the field, and fills the list. */
const listedItems = {
  _callMethodInControl(name: string, args: ArrayLike<unknown>): any {
    const list = (this as Owner)._oList;
    if (args[0] !== "items" || !list) return (ManagedObject.prototype as any)[name].apply(this, args);
    const result = (list as any)[name](...Array.from(args));
    return result === list ? this : result;
  },

  addAggregation: forward("addAggregation"),
  insertAggregation: forward("insertAggregation"),
  removeAggregation: forward("removeAggregation"),
  removeAllAggregation: forward("removeAllAggregation"),
  destroyAggregation: forward("destroyAggregation"),
  indexOfAggregation: forward("indexOfAggregation"),
  getAggregation: forward("getAggregation"),
};

// The operations keep the types that they have in every managed object.
export default listedItems as Pick<typeof listedItems, "_callMethodInControl">;
