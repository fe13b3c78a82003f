import script from "vek.util.script";
import type { Value } from "../../../types";
import type { RequestError } from "../../client/records";
import UnseenValue from "../../UnseenValue";
import type ODataModel from "../ODataModel";
import describeEntries from "./describeEntries";
import hasValue from "./hasValue";
import type { Entity } from "./records";

interface Entry {
  /** Of the property, from the entity. */
  steps: string[];
  /** Writes a value as the entry's field would show it. */
  write(value: Value): string | undefined;
  found?: UnseenValue;
}

/** Edits whose user could not see what the entity has there, and what that has turned out to be. */
export default class UnseenEntries {
  /** By the record of an entity's edits, and by the path from there. */
  private readonly entries = new WeakMap<Entity, Map<string, Entry>>();
  /** By the same two: how the field that an edit was made in writes values. */
  private readonly writers = new WeakMap<Entity, Map<string, Entry["write"]>>();
  /** Few models ever have any. */
  areThere = false;

  constructor(private readonly model: ODataModel) {}

  noteWriter(change: Entity, path: string, write: Entry["write"]): void {
    const own = this.writers.get(change) ?? new Map();
    this.writers.set(change, own.set(path, write));
  }

  /** Somebody else has replaced what lay beneath these members of an entity's edits. @returns Those that a user has entered. */
  findReplaced(key: string, names: string[]): string[] {
    const [stored, change]: Entity[] = [this.model.oData[key], this.model.mChangedEntities[key]];
    for (const [path, write] of names.length ? (this.writers.get(change) ?? []) : []) {
      if (!names.includes(path.split("/")[0])) continue;
      this.entries.get(change)?.delete(path);
      this.note(change, path, write);
    }
    return this.find(key, Object.fromEntries(names.map((name) => [name, stored[name]])));
  }

  /** The same after a conflict: the next save is meant to replace them, so its user has to see what they are. */
  markReplaced(key: string, names: string[]): void {
    // What leaves by itself says so already, and waits for its user.
    if (!names.length || this.model._oHelpers.groups.leavesByItself(key)) return;
    this.findReplaced(key, names);
    for (const { found, steps } of this.listPending(key)) if (names.includes(steps[0])) found?.noteTold(0);
  }

  note(change: Entity, path: string, write: Entry["write"]): void {
    const own = this.entries.get(change) ?? new Map<string, Entry>();
    this.entries.set(change, own);
    if (!own.get(path)?.found) own.set(path, { steps: path.split("/"), write });
    this.areThere = true;
  }

  /** The service has taken the member, or the user begins anew, and sees what is there. */
  forget(change: Entity, name: string): void {
    const own = this.entries.get(change);
    for (const [path, { steps }] of own ?? []) if (steps[0] === name) own?.delete(path);
  }

  /** These members of the entity have been read. @returns Those that lie beneath such edits, and are known only now. */
  find(key: string, members: Entity): string[] {
    const [stored, change]: Entity[] = [this.model.oData[key], this.model.mChangedEntities[key]];
    const known: string[] = [];
    const own = this.entries.get(change);
    for (const [path, entry] of own ?? []) {
      const { found, steps, write } = entry;
      if (found || !(steps[0] in members) || !(steps[0] in change)) continue;
      known.push(steps[0]);
      const [value, entered] = [stored, change].map((record) => valueAt(record, steps));
      const { oMetadata: metadata } = this.model;
      const type = metadata._getEntityTypeByName(stored.__metadata?.type);
      const isSame = hasValue(metadata, { __metadata: stored.__metadata, [path]: value }, path, entered);
      if (isSame || UnseenValue.isBlank(value, metadata._getPropertyMetadata(type, path)?.type)) own?.delete(path);
      else this.takeFound(key, entry, new UnseenValue(value, write(value)));
    }
    return known;
  }

  /** Nobody asks for the save of what leaves by itself. So it stays in its field, refused, until it is entered again. */
  private takeFound(key: string, entry: Entry, found: UnseenValue): void {
    entry.found = found;
    const { groups, refusedEntries } = this.model._oHelpers;
    if (groups.leavesByItself(key)) refusedEntries.refuse(`/${key}/${entry.steps[0]}`, found.reason);
  }

  /** Takes out of the edits that are about to leave by themselves what may replace something unseen. @returns Whether none is left. */
  dropKept(key: string, edits: Entity): boolean {
    const isAwaited = this.model._oHelpers.assembled.isReading(`/${key}`) || !!this.failureAt(key);
    for (const { found, steps } of this.listPending(key)) if (found || isAwaited) delete edits[steps[0]];
    return Object.keys(edits).every((name) => name === "__metadata");
  }

  /** What the user is to know of the entry at the address, such as "/Orders(1)/Note". */
  foundAt(address: string): UnseenValue | undefined {
    const [, key, ...steps] = address.split("/");
    return this.listPending(key).find((entry) => script.equal(entry.steps, steps))?.found;
  }

  /**
   * The members that a save must leave to the next one: its user can't have known what they replace when he asked for it, or
   * nobody could read that.
   */
  listHeldBack(key: string, pressedAt?: number): string[] {
    return this.heldBack(key, pressedAt).map(({ steps }) => steps[0]);
  }

  /** Those beneath which nobody could read what is there. */
  listUnread(): [key: string, steps: string[]][] {
    const keys = this.areThere ? Object.keys(this.model.mChangedEntities) : [];
    return keys
      .filter((key) => this.failureAt(key))
      .flatMap((key) => this.listPending(key).flatMap(({ found, steps }) => (found ? [] : [[key, steps]])));
  }

  /** Why a save that has ended has left some of them behind. */
  tell(pressedAt: number | undefined, isOfSave: (key: string) => boolean): RequestError | undefined {
    const keys = this.areThere ? Object.keys(this.model.mChangedEntities).filter(isOfSave) : [];
    const failures = keys.flatMap((key) =>
      this.heldBack(key, pressedAt).map(({ found, steps, write }) => {
        const text = write(valueAt(this.model.mChangedEntities[key], steps));
        const entry = { [steps[0]]: text ?? {} } as Entity;
        return found ? { message: found.tell(describeEntries(this.model, key, entry)) } : this.failureAt(key);
      }),
    );
    return failures.length > 1
      ? { ...failures[0], message: failures.map((one) => one?.message).join("\n") }
      : failures[0];
  }

  private heldBack(key: string, pressedAt?: number): Entry[] {
    if (pressedAt === undefined) return [];
    return this.listPending(key).filter(({ found }) => (found ? !found.wasSeenAt(pressedAt) : !!this.failureAt(key)));
  }

  private listPending(key: string): Entry[] {
    const change: Entity | undefined = this.areThere ? this.model.mChangedEntities[key] : undefined;
    return change ? [...(this.entries.get(change)?.values() ?? [])].filter(({ steps }) => steps[0] in change) : [];
  }

  private failureAt(key: string): RequestError | undefined {
    return this.model._oHelpers.assembled.failureAt(`/${key}`);
  }
}

const valueAt = (record: Entity, steps: string[]): Value => steps.reduce((from: Value, step) => from?.[step], record);
