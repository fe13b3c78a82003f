import type ChangeOrder from "./ChangeOrder";
import type Changes from "./Changes";
import is from "./is";
import type { Change, Moment, Part, Records, Request, Save, SaveRequest } from "./types";

/** In which turn, and in which order, changes reach the service. */
export default class Saves {
  /** In the order in which they were asked for. */
  readonly all = new Set<Save>();

  constructor(
    private readonly records: Records,
    private readonly changes: Changes,
    private readonly order: ChangeOrder,
    private readonly underWay: Map<Request, Moment>,
    private readonly tick: () => Moment,
  ) {}

  /** Whether one of them takes the change along. */
  isAsked(change: Change): boolean {
    return [...this.all].some((save) => !save.failure && save.changes.includes(change));
  }

  /** What leaves by itself, and that nobody has asked for. An amount and its currency, entered at once, go together. */
  listLone(): Change[][] {
    const all: Change[][] = [];
    const asked = new Set([...this.all].flatMap(({ changes, failure }) => (failure ? [] : changes)));
    let edited = new Map<string, Change[]>();
    for (const change of this.changes.all) {
      const isDue = change.group === undefined && change.state === "waiting";
      if (!isDue || asked.has(change)) continue;
      const own = edited.get(change.key) ?? [];
      if (!own.length) all.push(own);
      own.push(change);
      edited.set(change.key, own);
      // An action takes along what was entered before it, and nothing that comes after it.
      if (!is.ofRecord(change)) edited = new Map();
    }
    return all;
  }

  openIn({ changes }: Save): Change[] {
    const open = changes.filter(is.open);
    const isTorn = (one: Change) => is.creation(one) && one.state === "waiting" && !changes.includes(one);
    // What has been entered since a new record was sent can't go without it if that was in vain.
    const whole = open.flatMap(({ key }) => (this.changes.of(key).some(isTorn) ? this.changes.of(key) : []));
    return whole.length ? this.changes.all.filter((one) => open.includes(one) || whole.includes(one)) : open;
  }

  /** The keys of the records that these are about, and of those that they belong to. */
  listFamilies(all: readonly Pick<Change, "key">[]): string[] {
    return all.flatMap(({ key }) => [key, ...this.records.ownersOf(key)]);
  }

  /** The same of what is on its way. A read may have told already what has become of the changes. */
  listUnderWay(): string[] {
    return this.listFamilies([...this.underWay.keys()].flatMap((one) => (one.kind === "save" ? one.parts : [])));
  }

  /** In the order in which the service is to carry it out. */
  arrange(open: readonly Change[]): Part[] {
    const deleted = new Set(open.filter(is.deletion).map(({ key }) => key));
    const edited = new Map<string, Part>();
    const parts: Part[] = [];
    for (const change of open) {
      const { key } = change;
      // Its deletion takes all else with it.
      if (deleted.has(key) && !is.deletion(change)) continue;
      // A new record that is on show twice may have been deleted in both rows.
      const own = change.what !== "call" && edited.get(key);
      const part = own || { key, eTag: this.records.eTagOf(key), changes: [] };
      part.changes.push(change);
      if (!own) parts.push(part);
      if (change.what !== "call") edited.set(key, part);
    }
    return this.order.arrange(parts);
  }

  send(save: Save, parts: Part[]): SaveRequest {
    for (const change of parts.flatMap(({ changes }) => changes)) change.state = "sent";
    const request: SaveRequest = { kind: "save", parts, save };
    this.underWay.set(request, this.tick());
    return request;
  }
}
