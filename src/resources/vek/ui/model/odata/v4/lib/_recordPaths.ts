import type { Value, Values } from "../../../types";
import Helper from "./_Helper";

/** Looks at, and copies, plain records along the segments of a path. */
const recordPaths = {
  /** A copy with the value at the end of the path; all that lies beside the path is shared. */
  put(record: Values | null | undefined, [name, ...rest]: string[], value: Value): Values {
    return { ...record, [name]: rest.length ? recordPaths.put(record?.[name], rest, value) : value };
  },

  /** Gives the target the members that only the other record has, without their values. */
  makeRoom(target: Values, other: Values): void {
    for (const [name, value] of Object.entries<Value>(other)) {
      if (!Object.hasOwn(target, name)) target[name] = undefined;
      else if (!Array.isArray(value) && Helper.isObject(value) && Helper.isObject(target[name])) {
        recordPaths.makeRoom(target[name], value);
      }
    }
  },
};

export default recordPaths;
