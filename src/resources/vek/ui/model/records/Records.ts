import type ClientModel from "../ClientModel";
import type Context from "../Context";
import type { EntryKey } from "../ListBinding";
import type { Value } from "../types";
import Places from "./Places";
import RecordContext from "./RecordContext";
import RecordList from "./RecordList";

const isEntry = (context: Context) => context instanceof RecordContext && typeof context._vPlace === "number";

const INDEX = /^(0|[1-9]\d*)$/;

/** Hands out the contexts of a model's records, and has them go along when lists change. */
export default class Records {
  private readonly lists = new Map<string, RecordList>();
  private current: Value;
  private readonly reader: RecordContext;

  private readonly places: Places;

  constructor(private readonly model: ClientModel) {
    this.places = new Places(model);
    this.reader = new RecordContext(model, { readAt: () => this.current, pathOf: () => "" }, 0);
  }

  /** The context of what is at the path now. Outside of lists nothing moves, so that is the path's own. */
  contextOf(path: string, start?: RecordContext): Context {
    const { owner, below } = this.locate(path, start);
    if (!owner) return this.model.getContext(path[0] === "/" ? path : `/${path}`);
    if (!below.length) return owner;
    const place = below.join("/");
    owner._mMembers ??= new Map();
    const member = owner._mMembers.get(place) ?? new RecordContext(this.model, owner, place);
    owner._mMembers.set(place, member);
    return member;
  }

  /** Stands for the record at the path. */
  keyOf(path: string, start?: RecordContext): object {
    if (!path && start && isEntry(start)) return start;
    const context = this.contextOf(path, start);
    return isEntry(context) ? context : this.places.keyOf(context);
  }

  /** The same for the record that has the value at the path. An entry of a list is a value of its own. */
  holderOf(path: string, start?: RecordContext): object {
    const { owner, below } = this.locate(path, start);
    return owner && !below.length ? owner : this.keyOf(path.slice(0, Math.max(path.lastIndexOf("/"), 0)), start);
  }

  /** The list at the path; nothing if something else is there. */
  listAt(path: string, start?: RecordContext): RecordList | undefined {
    const { owner, below } = this.locate(path, start);
    return this.listBelow(owner, below);
  }

  follow(): void {
    for (const list of this.lists.values()) list.followAll();
  }

  /** To be called before a plain entry of a list is edited: it has nothing else by which it could be known again. */
  beforeEdit(path: string, value: Value): void {
    const slash = path.lastIndexOf("/");
    this.listAt(path.slice(0, slash))?.replace(Number(path.slice(slash + 1)), value);
  }

  /** Reads a record that needs no context of its own. */
  valueIn(record: Value, key: EntryKey): Value {
    this.current = record;
    return typeof key === "function" ? key(this.reader) : this.reader.getProperty(key);
  }

  private locate(path: string, start?: RecordContext): { owner?: RecordContext; below: string[] } {
    const isMember = typeof start?._vPlace === "string";
    let owner = isMember ? (start._oHolder as RecordContext) : start;
    let below = isMember ? String(start._vPlace).split("/") : [];
    for (const step of path?.split("/") ?? []) {
      if (!step) continue;
      const entry = INDEX.test(step) ? this.listBelow(owner, below)?.contextAt(Number(step)) : undefined;
      if (entry) owner = entry;
      below = entry ? [] : [...below, step];
    }
    return { owner, below };
  }

  private listBelow(owner: RecordContext | undefined, steps: readonly string[]): RecordList | undefined {
    const start = owner ? owner._getRecord() : this.model._getRoot();
    if (!this.model._getEntriesIn(start, steps)) return undefined;
    if (owner) owner._mLists ??= new Map();
    const lists = owner?._mLists ?? this.lists;
    const path = steps.join("/");
    const list = lists.get(path) ?? new RecordList(this.model, owner, steps);
    lists.set(path, list);
    return list;
  }
}
