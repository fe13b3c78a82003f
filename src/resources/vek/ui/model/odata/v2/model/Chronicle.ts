import userPress from "vek/ui/base/userPress";
import Helper from "./Helper";
import type { Journey } from "./records";

/** For how long an entity that was read, for a list say, is as good as read anew. In milliseconds. */
const FRESH = 30_000;

/**
 * In which order requests have left, and changes were confirmed. So it tells which of several answers about an entity or a
 * list is the latest: the service carries out requests in any order, and answers come in any.
 */
export default class Chronicle extends Helper {
  /** By type: when an entity was created last. */
  private readonly createdAt = new Map<string, number>();
  /** By key, or by a link's path, such as "Orders(1)/Items": the latest read that has told of it. */
  readonly reads = new Map<string, Journey>();
  /** When the latest of all requests that have been answered had left. */
  private latest = 0;

  depart(): Journey {
    const turn = this.heart.tick();
    return { left: turn, turn, readTurn: turn, answered: Number.POSITIVE_INFINITY, at: 0 };
  }

  /** @param hasChanges The service has carried out changes that were among these requests. */
  arrive(journey: Journey | undefined, hasChanges: boolean): void {
    const [answered, now] = [this.heart.tick(), this.heart.tick()];
    if (!journey) return;
    const turn = hasChanges ? now : journey.turn;
    const readTurn = journey.left < this.latest ? journey.left : turn;
    this.latest = Math.max(this.latest, journey.left);
    Object.assign(journey, { answered, at: Date.now(), turn, readTurn });
  }

  noteCreation(type: string, { turn } = this.depart()): void {
    this.createdAt.set(type, turn);
  }

  /** Whether a list that has come by this request may lack an entity of its type. */
  missesCreation(type = "", journey?: Journey): boolean {
    return !journey || !knows(journey, this.createdAt.get(type) ?? 0);
  }

  /**
   * An answer tells of an entity, or of where its link leads.
   * @returns False if one has done so that had been asked for later.
   */
  noteRead(path: string, journey: Journey): boolean {
    if ((this.reads.get(path)?.turn ?? 0) > journey.turn) return false;
    this.reads.set(path, journey);
    return true;
  }

  /**
   * Whether the entity, or whom its links lead to, has been changed since it was read, or others have had time to do so.
   * @param links Read with it, or later. Without `expand`, an answer says nothing of them.
   * @param age How much, in milliseconds.
   */
  isOld(key: string, links: readonly string[] = [], age = FRESH): boolean {
    const own = this.reads.get(key);
    if (!own) return false;
    const since = Date.now() - age;
    const turn = Math.max(own.turn, this.heart.readings.renewedAt(key));
    const reads = [own, ...links.map((link) => this.reads.get(`${key}/${link}`))];
    return !reads.every((read) => read && read.at >= since && read.turn >= turn);
  }

  /** Whether some of these reads were under way while the changes were, and may have brought what was there before. */
  mayMiss(reads: readonly Journey[], { left, turn }: Journey): boolean {
    return reads.some((read) => read.answered >= left && !knows(read, turn));
  }

  /**
   * Whether the user has pressed something since these reads, or others have had time to change what they tell of. Also those
   * count that have failed.
   */
  arePast = (reads: readonly Journey[]): boolean => {
    const since = Math.max(userPress.beganAt, this.heart.tick() - FRESH);
    return reads.some(({ left }) => left < since);
  };

  /**
   * Whether the entity has been read since the entries of a list of what belongs to it.
   * @param reads Of these. None if they have come with the entity, by the link.
   */
  isBehind(reads: readonly Journey[], key: string, link: string): boolean {
    const latest = this.reads.get(key)?.left ?? 0;
    const own = reads.length ? reads : [this.reads.get(`${key}/${link}`) ?? []].flat();
    return own.some(({ left }) => left < latest);
  }
}

/** What was read knows of a change that had been confirmed before, or has travelled with it. Of others nobody can tell. */
const knows = ({ left, turn }: Journey, changed: number) => changed <= left || changed === turn;
