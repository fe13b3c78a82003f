import type { Value, Values } from "../../../types";
import entities, { type Place } from "./_entities";
import Helper, { type ODataError } from "./_Helper";
import type Requestor from "./_Requestor";

/** An edit as it was sent. */
interface Sent {
  entity: Place;
  property: string;
  value: Value;
  url: string;
  owners?: readonly string[];
}

/** An entity of which nobody knows whether the service has changed it. */
interface Doubt<Edit> {
  entity: Place;
  url: string;
  /** By the failure that they shared: the edits that travelled together; none of an action. */
  attempts: Map<unknown, Edit[]>;
  /** Why the last attempt to find out has failed. */
  failure?: ODataError;
}

/**
 * Edits and actions that have ended without the service's word. It may have carried them out all the same; their entity has a
 * new ETag then, with which the next change would pass for somebody else's conflict. So the entity is read before.
 */
export default class LostSaves<Edit extends Sent> {
  /** By address. */
  private readonly lost = new Map<string, Doubt<Edit>>();
  private readonly reads = new Map<string, Promise<void>>();
  /** Those of the reads. What has ended with one of them was never sent. */
  private readonly failures = new WeakSet<Error>();
  /** Told of a doubt that stays though somebody waits for its end, and how to look once more. */
  onUnread?: (doubt: object, failure: ODataError, repeat: () => void) => void;

  /**
   * @param onFound The service has these edits, and the entity as it is now.
   * @param onActed The same for the entity of an action.
   */
  constructor(
    private readonly requestor: Requestor,
    private readonly onFound: (edits: Edit[], fresh: Values) => void,
    private readonly onActed: (entity: Place, url: string, fresh: Values) => void,
  ) {}

  /** After a save has failed. */
  note(edit: Edit, error: ODataError): void {
    const attempts = this.doubt(edit, error);
    attempts?.set(error, [...(attempts.get(error) ?? []), edit]);
  }

  /** After an action has failed. */
  noteAction(entity: Place, url: string, error: ODataError): void {
    this.doubt({ entity, url }, error)?.set(error, []);
  }

  private doubt({ entity, url }: Pick<Sent, "entity" | "url">, error: ODataError): Map<unknown, Edit[]> | undefined {
    // Without ETags nothing stands in the way of the next change.
    if (!Helper.isWithoutWord(error) || !eTagOf(entity) || this.failures.has(Helper.firstOf(error))) return undefined;
    const address = Helper.dropQuery(url);
    const doubt = this.lost.get(address) ?? { entity, url, attempts: new Map() };
    this.lost.set(address, doubt);
    return doubt.attempts;
  }

  /** For what is about to be sent to that address, or to any. Nothing if there is no doubt. */
  settle(url?: string): Promise<unknown> | undefined {
    const doubtful = this.find(url);
    return doubtful.length ? Promise.all(doubtful.map(([address]) => this.read(address))) : undefined;
  }

  /** The same for what leaves by itself: rejected if the doubt stays. */
  ensure(url: string): Promise<unknown> | undefined {
    return this.settle(url)?.then(() => {
      const failure = this.findFailure(url);
      if (failure) throw failure;
    });
  }

  /** Shows what is stored as soon as that can be read: the user has given up what he had entered there. */
  reveal(url: string): void {
    this.settle(url)?.then(() => {
      for (const [address, doubt] of this.find(url)) {
        if (doubt.failure) this.onUnread?.(doubt, doubt.failure, () => this.reveal(address));
      }
    });
  }

  /** Why a change at that address must not be sent: its ETag may be an old one, and nobody could find out. */
  findFailure(url: string): ODataError | undefined {
    return this.find(url).find(([, { failure }]) => failure)?.[1].failure;
  }

  private find(url?: string): [address: string, doubt: Doubt<Edit>][] {
    const wanted = url === undefined ? undefined : Helper.dropQuery(url);
    return [...this.lost].filter(([address, doubt]) => !wanted || wanted === address || mayChange(doubt, wanted));
  }

  private read(address: string): Promise<void> {
    const read = this.reads.get(address) ?? this.ask(address).finally(() => this.reads.delete(address));
    this.reads.set(address, read);
    return read;
  }

  private async ask(address: string): Promise<void> {
    const doubt = this.lost.get(address) as Doubt<Edit>;
    const { entity, url, attempts } = doubt;
    const sent = [...attempts.values()];
    let fresh: Values;
    try {
      fresh = await this.requestor.request("GET", url);
    } catch (error) {
      // If the service itself has refused it, the change that follows tells what is wrong.
      doubt.failure = isOnTheWay(error as ODataError) ? (error as ODataError) : undefined;
      this.failures.add(error as ODataError);
      return;
    }
    this.lost.delete(address);
    if (fresh["@odata.etag"] === eTagOf(entity)) return;
    const stored = sent.findLast((edits) => edits.length && edits.every((edit) => isStored(edit, fresh)));
    if (stored) this.onFound(stored, fresh);
    else if (sent.some((edits) => !edits.length)) this.onActed(entity, url, fresh);
  }
}

const eTagOf = (entity: Place): unknown => entities.valueAt(entity)?.["@odata.etag"];

/** An order has a new ETag if its item's edit was carried out. */
const mayChange = ({ attempts }: Doubt<Sent>, address: string) =>
  [...attempts.values()].flat().some(({ owners }) => owners?.includes(address));

/** Whether the service has not heard of the request, or not of its user. One that can't read the entity never will. */
const isOnTheWay = ({ status = 0 }: ODataError) => [0, 401, 502, 503, 504].includes(status);

function isStored({ property, value }: Sent, fresh: Values): boolean {
  return isSame(value, entities.valueAt({ owner: fresh, path: property }));
}

/** The service may write a number or a time with more digits. */
function isSame(sent: Value, stored: Value): boolean {
  if (sent === stored) return true;
  if (Helper.isObject(sent) && Helper.isObject(stored)) {
    return Object.keys(sent).every((name) => isSame(sent[name], stored[name]));
  }
  const [one, other] = [sent, stored].map(toNumber);
  return one !== undefined && one === other;
}

function toNumber(value: Value): number | undefined {
  if (/^-?(0|[1-9]\d*)(\.\d+)?$/.test(value)) return Number(value);
  return /^\d{4}-\d\d-\d\dT/.test(value) ? Date.parse(value) : undefined;
}
