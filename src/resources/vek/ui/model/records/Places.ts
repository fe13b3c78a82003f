import script from "vek.util.script";
import type ClientModel from "../ClientModel";
import type { Values } from "../types";

const NAMES_RECORD = /^(id|key|uuid|guid)$|(Id|ID|Key|_id|_key)$/;

/**
 * Outside of lists a context is its path's own. An application can put another record there, though, such as the one
 * that the user has chosen; what was typed for the former is not meant for that.
 */
export default class Places {
  private readonly known = new Map<string, { record: unknown; key: object }>();

  constructor(private readonly model: ClientModel) {}

  /** Stands for the record at the path: the context, until a different record has come there. */
  keyOf(path: string): object {
    const record = this.model.getObject(path);
    const known = this.known.get(path);
    // A place is often emptied before it is filled anew.
    if (known && (record === known.record || record === undefined || record === null)) return known.key;
    const isOther = known !== undefined && this.isOther(known.record, record);
    const key = isOther ? {} : (known?.key ?? this.model.getContext(path));
    this.known.set(path, { record, key });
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
