import script from "vek.util.script";
import type ClientModel from "../ClientModel";
import type Context from "../Context";
import type { Values } from "../types";

const NAMES_RECORD = /^(id|key|uuid|guid)$|(Id|ID|Key|_id|_key)$/;

/**
 * What is no entry of a list has the context of its path, in the entry or in the model. Another record can come there,
 * though, such as the one that the user has chosen, or an order's next customer; what was typed for the former is not
 * meant for that.
 */
export default class Places {
  private readonly known = new WeakMap<Context, { record: unknown; key: object }>();

  constructor(private readonly model: ClientModel) {}

  /** Stands for the record at the place, until a different one has come there. */
  keyOf(context: Context): object {
    const record = context.getObject();
    const known = this.known.get(context);
    // A place is often emptied before it is filled anew.
    if (known && (record === known.record || record === undefined || record === null)) return known.key;
    const key = known && !this.isOther(known.record, record) ? known.key : {};
    this.known.set(context, { record, key });
    return key;
  }

  private isOther(former: unknown, present: unknown): boolean {
    const [before, now] = [former, present].map((record) => this.model._getMembersOf(record));
    if (!before || !now) return false;
    const names = Object.keys(before).filter((name) => typeof before[name] !== "object");
    const key = names.find((name) => NAMES_RECORD.test(name) && isSet(before, name) && isSet(now, name));
    if (key) return before[key] !== now[key];
    // Few values say little.
    return names.length > 2 && 2 * names.filter((name) => script.equal(before[name], now[name])).length < names.length;
  }
}

const isSet = (record: Values, name: string): boolean => (record[name] ?? "") !== "";
