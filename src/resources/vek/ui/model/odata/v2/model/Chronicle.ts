import type { Entity, Journey } from "./records";

interface Read {
  journey: Journey;
  names: string[];
  at: number;
}

interface ListRead extends Journey {
  answered: number;
}

/** For how long an entity that was read, for a list say, is as good as read anew. */
const FRESH = 30_000;

/**
 * In which order requests have left, and changes were confirmed. So it tells which of several answers about an entity or a
 * list is the latest: the service carries out requests in any order, and answers come in any.
 */
export default class Chronicle {
  /** By type: when an entity was created last. */
  private readonly creations = new Map<string, number>();
  /** By key: the reads that were answered, and which members each has brought. One whose members came anew is left out. */
  private readonly reads = new Map<string, Read[]>();
  /** By binding: the reads that have brought its entries, or are to bring them. */
  private readonly listReads = new WeakMap<object, ListRead[]>();

  /** @param tick Gives a moment later than all before. */
  constructor(private readonly tick: () => number) {}

  depart(): Journey {
    const turn = this.tick();
    return { left: turn, turn };
  }

  /** The service has carried out changes that were among these requests. */
  confirm(journey?: Journey): void {
    if (journey) journey.turn = this.tick();
  }

  noteCreation(typeName: string, journey?: Journey): void {
    if (journey) this.creations.set(typeName, journey.turn);
  }

  /** The types of which an entity was created that what has come by these requests may lack. */
  typesMissedBy(journey: Journey): string[] {
    return [...this.creations].flatMap(([type, created]) => (knows(journey, created) ? [] : type));
  }

  /**
   * Whether the entity, or whom its links lead to, has been changed since it was read, or others have had time to do so.
   * @param age How much, in milliseconds.
   */
  isOld(key: string, links: readonly string[] = [], age = FRESH): boolean {
    const reads = this.reads.get(key);
    const since = Date.now() - age;
    // Otherwise it has only told where a path leads.
    const isFresh = ({ at, names }: Read) => at >= since && names.includes("__metadata");
    const fresh = reads?.filter(isFresh);
    // A read without `expand` says nothing of the links, which stay as they were.
    return !!fresh && !(fresh.length && links.every((link) => fresh.some(({ names }) => names.includes(link))));
  }

  /** When the service had been asked for the entity. */
  readAtOf(key: string): number | undefined {
    const own = this.reads.get(key)?.filter(({ names }) => names.includes("__metadata"));
    return own?.length ? Math.max(...own.map(({ journey }) => journey.turn)) : undefined;
  }

  /** Whether the user has changed it since. */
  isChangedSinceRead(key: string): boolean {
    return !!this.reads.get(key)?.every(({ at, names }) => !at || !names.includes("__metadata"));
  }

  /** @param isLatest Otherwise the user has changed the entity meanwhile. @returns The members that have been read later. */
  noteRead(key: string, journey: Journey, members: Entity, isLatest = true): string[] {
    const names = Object.keys(members).filter((name) => !members[name]?.__deferred);
    const reads = this.reads.get(key) ?? [];
    const isLater = (read: Read) => read.journey.turn > journey.turn;
    const isStillNewest = (read: Read) => isLater(read) || !read.names.every((name) => names.includes(name));
    const read = { journey, names, at: isLatest ? Date.now() : 0 };
    this.reads.set(key, [...(reads.length ? reads.filter(isStillNewest) : reads), read]);
    return reads.filter(isLater).flatMap((read) => read.names);
  }

  /** Whether the entity has been read since the entries of a list of what belongs to it, which its link leads to. */
  isBehind(binding: object, key: string, link: string): boolean {
    const reads = this.reads.get(key) ?? [];
    const latest = Math.max(...reads.map(({ journey }) => journey.left));
    const own = this.listReads.get(binding);
    const withEntity = reads.filter(({ names }) => names.includes(link)).map(({ journey }) => journey);
    return (own?.length ? own : withEntity).some(({ left }) => left < latest);
  }

  /**
   * The entity has been changed, so what was read before is not as good as read anew.
   * @param journey That of the user's own change. Without it, somebody else has changed it, as its last read has told.
   */
  outdate(key: string, journey = this.reads.get(key)?.at(-1)?.journey): void {
    for (const read of this.reads.get(key) ?? []) if (journey && !knows(read.journey, journey.turn)) read.at = 0;
  }

  forget(key: string): void {
    this.reads.delete(key);
  }

  /** A binding asks for entries. @returns To be called when they have come. */
  awaitEntries(binding: object): (journey?: Journey) => void {
    const now = this.tick();
    const read: ListRead = { left: now, turn: now, answered: Infinity };
    const reads = this.listReads.get(binding) ?? [];
    this.listReads.set(binding, reads);
    reads.push(read);
    return (journey) => Object.assign(read, journey, { answered: this.tick() });
  }

  forgetEntries(binding: object): void {
    this.listReads.delete(binding);
  }

  /** Whether some of the binding's entries were read while these changes were under way, and may be from before. */
  mayMiss(binding: object, { left, turn }: Journey): boolean {
    return !!this.listReads.get(binding)?.some((read) => read.answered >= left && !knows(read, turn));
  }
}

/** What was read knows of a change that had been confirmed before, or has travelled with it. Of others nobody can tell. */
const knows = ({ left, turn }: Journey, changed: number) => changed <= left || changed === turn;
