import type { Value } from "../../../types";
import Helper from "./_Helper";

/** Stands for a text or a number in a list, which nothing else tells from its equals. */
export default class PlainValue {
  private constructor(readonly value: Value) {}

  static standFor(member: Value): Value {
    return Helper.isObject(member) ? member : new PlainValue(member);
  }

  /** Where in the data object of a list's member a path leads. */
  static pathIn(owner: object, path = ""): string {
    return owner instanceof PlainValue ? "value" : path;
  }
}
