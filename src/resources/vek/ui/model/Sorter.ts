import defineClass, { type Declared } from "vek/ui/base/defineClass";
import BaseObject from "vek/ui/base/Object";
import type Context from "./Context";
import type { Value } from "./types";

export type Comparator = (a: Value, b: Value) => number;
/** Gives an entry's group, or just its key. */
export type Grouper = (context: Context) => Value;

export interface Group {
  key: Value;
  text?: string;
  [more: string]: Value;
}

export interface SorterInfo {
  path: string;
  descending?: boolean;
  group?: boolean | Grouper;
  comparator?: Comparator;
}

interface Sorter extends Declared<typeof Sorter> {
  sPath: string;
  bDescending?: boolean;
  vGroup?: boolean | Grouper;
  fnGroup?: Grouper;
  fnCompare?: Comparator;
}

/** Orders a list by the value at a path, and can group it. `group: true` groups by that value. */
const Sorter = defineClass("vek.ui.model.Sorter").extends(
  BaseObject,
  {},
  {
    constructor: function (
      this: Sorter,
      path: string | SorterInfo,
      descending?: boolean,
      group?: boolean | Grouper,
      comparator?: Comparator,
    ) {
      BaseObject.call(this);
      const info = typeof path === "object" ? path : { path, descending, group, comparator };
      // The list's binding decides on the model, so a model's name in front of the path says nothing.
      this.sPath = info.path?.replace(/^[^>]+>/, "");
      this.bDescending = info.descending;
      this.vGroup = info.group;
      this.fnGroup = info.group === true ? (context) => context.getProperty(this.sPath) : info.group || undefined;
      this.fnCompare = info.comparator;
    },

    getGroup(context: Context): Group {
      const group = this.fnGroup?.(context);
      return typeof group === "object" && group !== null && !(group instanceof Date) ? group : { key: group };
    },
  },
);

declare global {
  interface VekTypes {
    "vek.ui.model.Sorter": Sorter;
  }
}

export default Sorter;
