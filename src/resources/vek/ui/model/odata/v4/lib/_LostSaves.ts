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
}

/**
 * Edits whose save has ended without the service's word. It may have stored them all the same; their entity has a new
 * ETag then, with which the next save would pass for somebody else's conflict. So the entity is read before.
 */
export default class LostSaves<Edit extends Sent> {
  /** By address: the edits that travelled together, by the failure that they shared. */
  private readonly lost = new Map<string, Map<unknown, Edit[]>>();
  private readonly reads = new Map<string, Promise<void>>();

  /** @param onFound The service has these edits, and the entity as it is now. */
  constructor(
    private readonly requestor: Requestor,
    private readonly onFound: (edits: Edit[], fresh: Values) => void,
  ) {}

  /** After a save has failed. */
  note(edit: Edit, error: ODataError): void {
    // Without ETags nothing stands in the way of the next save.
    if (!isWithoutWord(error) || !eTagOf(edit)) return;
    const address = Helper.dropQuery(edit.url);
    const attempts = this.lost.get(address) ?? new Map<unknown, Edit[]>();
    this.lost.set(address, attempts.set(error, [...(attempts.get(error) ?? []), edit]));
  }

  /** For what is about to be sent to that address, or to any. Nothing if there is no doubt. */
  settle(url?: string): Promise<unknown> | undefined {
    const addresses = url === undefined ? [...this.lost.keys()] : [Helper.dropQuery(url)];
    const doubtful = addresses.filter((address) => this.lost.has(address));
    return doubtful.length ? Promise.all(doubtful.map((address) => this.read(address))) : undefined;
  }

  private read(address: string): Promise<void> {
    const read = this.reads.get(address) ?? this.ask(address).finally(() => this.reads.delete(address));
    this.reads.set(address, read);
    return read;
  }

  private async ask(address: string): Promise<void> {
    const attempts = [...(this.lost.get(address)?.values() ?? [])];
    const [[first]] = attempts;
    let fresh: Values;
    try {
      fresh = await this.requestor.request("GET", first.url);
    } catch {
      // The save that follows tells what is wrong.
      return;
    }
    this.lost.delete(address);
    if (fresh["@odata.etag"] === eTagOf(first)) return;
    const stored = attempts.findLast((edits) => edits.every((edit) => isStored(edit, fresh)));
    if (stored) this.onFound(stored, fresh);
  }
}

const eTagOf = ({ entity }: Sent): unknown => entities.valueAt(entity)?.["@odata.etag"];

/** Whether the service, or somebody on the way to it, has not said what has become of the request. */
function isWithoutWord(error: ODataError): boolean {
  const { status = 0 } = (error.cause as ODataError | undefined) ?? error;
  return !error.canceled && (status < 400 || status >= 500);
}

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
