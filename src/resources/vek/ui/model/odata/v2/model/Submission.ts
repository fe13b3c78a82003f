import script from "vek.util.script";
import type { Deletion } from "./Deletions";
import type RequestQueue from "./RequestQueue";
import type { Entity, Place, QueuedRequest } from "./records";

/** What a save is asked for. What is edited or queued while it has to wait goes with the next one. */
export default class Submission {
  private readonly copies: Record<string, Entity>;
  /** The requests that waited with it, if it had to wait. */
  private queued?: Set<QueuedRequest>;
  private readonly sentKeys = new Set<string>();
  /** Of entities that stay for the next one. */
  private readonly leftKeys = new Set<string>();

  constructor(
    private readonly records: Record<string, Entity>,
    readonly deletions: readonly Deletion[],
    private readonly queue: RequestQueue,
    /** Whether it takes an entity's edits along. */
    private readonly isMeant: (key: string) => boolean,
    /** The members of an entity that it leaves to the next one. */
    private readonly listHeldBack: (key: string) => string[],
  ) {
    const meant = Object.entries(records).filter(([key]) => isMeant(key));
    this.copies = script.deepCopy(Object.fromEntries(meant));
  }

  get keys(): string[] {
    return Object.keys(this.copies);
  }

  /** Of these, the entities whose edits have been neither stored nor discarded since. */
  get openKeys(): string[] {
    return this.keys.filter((key) => key in this.records);
  }

  get hasWaited(): boolean {
    return this.queued !== undefined;
  }

  /** Whether it has asked for all that the entity's change holds now. */
  holds(key: string, change: Entity): boolean {
    const copy = this.copies[key];
    return (
      !!copy && Object.keys(change).every((name) => name === "__metadata" || script.equal(change[name], copy[name]))
    );
  }

  /** Whatever the running script has asked for is queued by now. */
  close(): void {
    this.queued = new Set(this.queue.listDeferred());
  }

  /** For an edit whose value has only been found out now. */
  add({ key = "", propertyPath = "" }: Place): void {
    const change = this.records[key];
    const [name] = propertyPath.split("/");
    if (!change || !(name in change) || !this.isMeant(key)) return;
    this.copies[key] ??= {};
    this.copies[key][name] = script.deepCopy(change[name]);
  }

  /** For edits that a later save has taken along. */
  renew(key: string, change: Entity): void {
    const copy = this.copies[key] ?? {};
    for (const name of Object.keys(copy))
      if (name !== "__metadata" && name in change) copy[name] = script.deepCopy(change[name]);
  }

  /** For a new entity that has proved to be stored: what was edited since is asked for under its own key. */
  move(key: string, storedKey?: string): void {
    if (!storedKey) return;
    this.copies[storedKey] = { ...this.copies[storedKey], ...this.copies[key] };
    delete this.copies[key];
  }

  /** The edits, without what has been discarded or stored while they waited. */
  takeChanges(): [key: string, change: Entity][] {
    const all = Object.entries(this.copies).flatMap(([key, copy]) => this.withoutHeldBack(key, copy));
    const changes = this.queued ? all.flatMap(([key, copy]) => this.withoutEnded(key, copy)) : all;
    for (const [key] of changes) this.sentKeys.add(key);
    return changes;
  }

  takes(key?: string): key is string {
    return key !== undefined && this.sentKeys.has(key);
  }

  /** For the requests in the queue, those of the changes among them. */
  isLater(entry: QueuedRequest): boolean {
    const { key } = entry.request;
    if (key && ((key in this.records && !this.isMeant(key)) || this.leftKeys.has(key))) return true;
    if (!this.queued || this.deletions.some(({ request }) => request === entry.request)) return false;
    return key && key in this.copies ? !this.sentKeys.has(key) : !this.queued.has(entry);
  }

  private withoutHeldBack(key: string, copy: Entity): [string, Entity][] {
    const held = this.listHeldBack(key);
    if (!held.length) return [[key, copy]];
    const taken = Object.fromEntries(Object.entries(copy).filter(([name]) => !held.includes(name)));
    if (Object.keys(taken).some((name) => name !== "__metadata")) return [[key, taken]];
    this.leftKeys.add(key);
    return [];
  }

  private withoutEnded(key: string, copy: Entity): [string, Entity][] {
    const change = this.records[key];
    if (!change) return [];
    const left = Object.keys(copy).filter((name) => name !== "__metadata" && name in change);
    const values = Object.fromEntries(left.map((name) => [name, copy[name]]));
    return left.length || change.__metadata.created ? [[key, { ...values, __metadata: change.__metadata }]] : [];
  }
}
