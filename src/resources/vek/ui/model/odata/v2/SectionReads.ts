import log from "vek.util.log";
import type { Values } from "../../types";
import PageWays from "../client/PageWays";
import type { Handle, RequestError } from "../client/records";
import type { Journey, Response } from "./model/records";
import readingBinding, { type Reading } from "./readingBinding";

/** Neighbouring entries of a service's list. */
export interface Section {
  /** While one with this name is under way, no second one begins. */
  name: string;
  path: string;
  /** Tells apart the lists that a binding reads, such as the levels of a tree. */
  list?: string;
  start: number;
  /** Without it, all behind the start are read. */
  length?: number;
  /** The query. @param place What names the entries there, if it isn't the whole list. */
  queryFor(place?: string): (string | undefined)[];
  /** Names the order in which they come. */
  order?: string;
  /**
   * Up to where they are to be taken at once, however many pages the service makes of them.
   * @param count Of the whole list, if the service has told.
   */
  endFor?(count?: string): number;
  /** @param start May lie ahead of what was asked for. */
  take(entries: Values[], start: number, hasMore: boolean, count?: string): void;
  /** Not called for what was given up. */
  fail(failure: RequestError): void;
}

/** What a binding has asked its service for. The service may cut its answers, pass over `$skip`, or refuse that. */
export default class SectionReads<Owner extends Reading = Reading> {
  /** Those that are under way, by name. They are so already while "dataRequested" is fired. */
  handles: Record<string, Handle | undefined> = {};
  /** The reads that have brought the present entries, or are to bring them. */
  journeys: Journey[] = [];
  /** By list. */
  private readonly ways = new Map<string | undefined, PageWays>();

  constructor(protected readonly binding: Owner) {}

  get isPending(): boolean {
    return Object.keys(this.handles).length > 0;
  }

  read(section: Section): void {
    const { list, length, name, start } = section;
    if (name in this.handles) return;
    const ways = this.ways.get(list) ?? new PageWays();
    this.ways.set(list, ways);
    this.readFrom(length === undefined ? start : ways.startFor(start), section);
  }

  /** @param earlier The pages that have come already. */
  private readFrom(first: number, section: Section, earlier: Values[] = [], total?: string): void {
    const { binding } = this;
    const { length, name, path, start: goal } = section;
    const model = binding.oModel;
    const ways = this.ways.get(section.list) as PageWays;
    const start = first + earlier.length;
    const link = ways.linkAt(start);
    const isNamed = length !== undefined && !link && !earlier.length;
    const top = length === undefined ? "" : `&$top=${goal + length - start}`;
    const keysOf = (entries: Values[]) => entries.map((entry) => model._getKey(entry));

    /** False for a read that was given up: by now another one may be pending. */
    const settle = () => this.handles[name] === handle && delete this.handles[name];
    const fail = (failure: RequestError) => {
      const isCurrent = settle();
      if (isCurrent && isNamed && start && ways.refuseSkip(failure.statusCode)) {
        this.read(section);
        binding.fireDataReceived({ data: {} });
        return;
      }
      if (isCurrent && failure.statusCode !== 0) section.fail(failure);
      binding.fireDataReceived(isCurrent ? readingBinding.failureInfo(failure) : undefined);
    };
    const succeed = (data: Values | undefined, { _journey: journey }: Response) => {
      const page: Values[] = data?.results ?? [data ?? []].flat();
      const keys = keysOf(page);
      if (page.length && !keys.some(Boolean)) {
        const message = `${path} can't be listed: its entities come without "__metadata" and without their whole key`;
        log.error(message);
        fail({ message });
        // Once more it would be the same.
        model._oHelpers.unanswered.forget(binding);
        return;
      }
      settle();
      Object.assign(own, journey);
      const { __next: next, __count: count = total } = data ?? {};
      const answer = { position: start, records: keys, list: section.order ?? "", goal, isCut: !!next };
      const entries = [...earlier, ...page];
      const end = first + entries.length;
      if (isNamed && !ways.accept(answer)) this.read(section);
      else {
        ways.note(end, next);
        const known = new Set(keysOf(earlier));
        // A service that passes over the position gives its first page again, for ever.
        const hasMore = !!next && !keys.every((key) => known.has(key));
        const isEnough = end >= Math.max(section.endFor?.(count) ?? 0, ways.mustFollow ? goal + 1 : 0);
        if (hasMore && (!isEnough || length === undefined)) this.readFrom(first, section, entries, count);
        if (!hasMore || isEnough) section.take(entries, first, !!next, count);
      }
      model.callAfterUpdate(() => binding.fireDataReceived({ data }));
    };

    const query = section.queryFor(start || top ? `$skip=${start}${top}` : undefined);
    this.handles[name] = undefined;
    binding.fireDataRequested();
    const own = model._oHelpers.chronicle.depart();
    this.journeys.push(own);
    const handle = model.read(path, {
      groupId: binding._getGroupId(),
      urlParameters: link ? [link] : query.filter(Boolean),
      success: succeed,
      error: fail,
    });
    this.handles[name] = handle;
  }

  /** From now on the entries have other places, or are others. */
  forgetWays(): void {
    this.journeys = [];
    for (const [list, ways] of this.ways) this.ways.set(list, new PageWays(ways));
  }

  /** An entry has gone, and those behind it have moved up. */
  dropAt(position: number, list?: string): void {
    this.ways.get(list)?.dropAt(position);
  }

  /** @param names Of some of those that are under way. */
  giveUp(names = Object.keys(this.handles)): void {
    const handles = names.map((name) => this.handles[name]);
    for (const name of names) delete this.handles[name];
    for (const handle of handles) handle?.abort();
  }
}
