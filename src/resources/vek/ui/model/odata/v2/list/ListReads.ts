import log from "vek.util.log";
import script from "vek.util.script";
import ChangeReason from "../../../ChangeReason";
import type { Values } from "../../../types";
import CountMode from "../../CountMode";
import PageWays from "../../client/PageWays";
import type { Handle, RequestError } from "../../client/records";
import type { Response } from "../model/records";
import type ODataListBinding from "../ODataListBinding";
import readingBinding from "../readingBinding";

const INLINE_COUNT = "$inlinecount=allpages";
const SKIP = "$skip=";

/** A request for some of a list's entries. */
interface PageRead {
  path: string;
  options: string[];
  start: number;
  /** Without it, all behind the start are meant. */
  length?: number;
  /** The position for which they are read; it may lie behind the start. */
  goal: number;
  /** Of the pages from the start on that have come already. */
  earlierKeys: string[];
}

/** What a list binding has asked the service for: entries, and how many there are. The binding takes the answers. */
export default class ListReads {
  /** The reads of entries that are under way, each under an id of its own. They are so already while "dataRequested" is fired. */
  handles: Record<string, Handle | undefined> = {};
  countHandle?: Handle;
  /** The query options of the range that was asked for last. Reads without a range of their own repeat it. */
  range?: string;
  start = 0;
  private ways = new PageWays();

  constructor(private readonly binding: ODataListBinding) {}

  /** Whether entries are awaited. */
  get isPending(): boolean {
    return Object.keys(this.handles).length > 0;
  }

  get areUnderWay(): boolean {
    return this.isPending || !!this.countHandle;
  }

  /** Whether the length is asked for by a request of its own. */
  get countsApart(): boolean {
    const { sCountMode: mode } = this.binding;
    return mode === CountMode.Request || mode === CountMode.Both;
  }

  /** Reads a range, or without one the whole list. A simulated read only fires the events, for a list known to be empty. */
  load(start?: number, length?: number, simulate?: boolean): void {
    const { binding } = this;
    const path = binding._getResolvedPath();
    if (!path) return;
    const goal = start ?? 0;
    if (goal || length) {
      this.start = simulate ? goal : this.ways.startFor(goal);
      this.range = `${SKIP}${this.start}&$top=${goal + (length ?? 0) - this.start}`;
    }
    const mayHoldAll = binding._mayHoldAll();
    const range = mayHoldAll && binding.bLengthFinal ? undefined : this.range;
    const inline: string[] = binding.bLengthFinal ? [] : [CountMode.Inline, CountMode.Both];
    const withCount = binding.sCountMode === CountMode.InlineRepeat || inline.includes(binding.sCountMode);
    const options = [
      range,
      binding.sSortParams,
      !mayHoldAll && binding.sFilterParams,
      binding.sCustomParams,
      withCount && INLINE_COUNT,
    ].filter((option): option is string => !!option);

    if (!simulate && !goal && !binding._oRows.next) binding._getModel()._oHelpers.listsBelow.open(binding);
    if (simulate) this.simulate(path, options);
    else if (!range) this.read({ path, options, start: 0, goal: 0, earlierKeys: [] });
    else {
      const link = this.ways.linkAt(this.start);
      const ahead = goal - this.start;
      this.read({
        ...{ path, options: link ? [link] : options, earlierKeys: [] },
        ...{ start: this.start, length: length && ahead + length, goal },
      });
    }
  }

  private read(asked: PageRead): void {
    const { binding } = this;
    const { path, options } = asked;
    const model = binding._getModel();
    const id = script.uid();
    /** False for a read that was given up: by now another one may be pending. */
    const settle = () => {
      if (!this.handles[id]) return false;
      delete this.handles[id];
      return true;
    };

    const noteCome = model._oHelpers.chronicle.awaitEntries(binding);
    const success = (data: Values, { _journey: journey }: Response) => {
      const entities: Values[] = data?.results ?? [];
      if (entities.length && !entities.some((entity) => model._getKey(entity))) {
        const message = `${path} can't be listed: its entities come without "__metadata" and without their whole key`;
        log.error(message);
        error({ message });
        // Once more it would be the same.
        model._oHelpers.unanswered.forget(binding);
        return;
      }
      settle();
      noteCome(journey);
      binding.bNeedsUpdate = true;
      if (data?.__count !== undefined && options.at(-1) === INLINE_COUNT) {
        const wasUndecided = binding._mayHoldAll();
        binding._takeCount(data.__count);
        // These entries were read without the filter, for nothing. Who counts the reads that are open waits for their end.
        if (wasUndecided && binding.bThresholdRejected) {
          binding.fireDataReceived({ data: {} });
          return;
        }
      }
      this.take(asked, binding._keysOfResults(entities, asked.start), data?.__next);
      model.callAfterUpdate(() => binding.fireDataReceived({ data }));
    };
    const error = (failure: RequestError) => {
      const isCurrent = settle();
      if (isCurrent && asked.start && isRange(asked) && this.ways.refuseSkip(failure.statusCode)) {
        this.loadAgain(asked);
        binding.fireDataReceived({ data: {} });
        return;
      }
      if (isCurrent) binding._takeFailure(failure);
      binding.fireDataReceived(isCurrent ? readingBinding.failureInfo(failure) : undefined);
    };

    this.handles[id] = undefined;
    binding.fireDataRequested();
    this.handles[id] = model.read(path, { groupId: binding._getGroupId(), urlParameters: options, success, error });
  }

  /** Hands a page to the binding, unless more must be read before. */
  private take(asked: PageRead, page: string[], next?: string): void {
    const { binding, ways } = this;
    const { start, length, goal, options, earlierKeys } = asked;
    const list = [asked.path, binding.sSortParams, binding.sFilterParams].join();
    const answer = { position: start, records: page, list, goal, isCut: !!next };
    if (isRange(asked) && !binding.bClientOperation && !ways.accept(answer)) {
      this.loadAgain(asked);
      return;
    }
    const keys = [...earlierKeys, ...page];
    const end = start + keys.length;
    ways.note(end, next);
    // Sorting and filtering in the page needs all the pages that the service makes of the list. And rows that are read anew
    // change all at once, so that nobody finds another record where they were typing.
    const { iLastStartIndex: first, iLastLength: count } = binding;
    const needed = binding._oRows.next ? (first || 0) + (count || binding.oModel.iSizeLimit) : 0;
    const needsMore = binding.bClientOperation || end < needed || (ways.mustFollow && end <= goal);
    const known = new Set(earlierKeys);
    if (!needsMore || !next || page.every((key) => known.has(key))) {
      binding._takePage(keys, !!next, start, length);
      return;
    }
    const link = ways.linkAt(end);
    const others = options.filter((option) => !option.startsWith(SKIP));
    binding.bNeedsUpdate = false;
    this.read({ ...asked, options: link ? [link] : [`${SKIP}${end}`, ...others], earlierKeys: keys });
  }

  private loadAgain({ start, length, goal }: PageRead): void {
    this.binding.bNeedsUpdate = false;
    this.load(goal, length && start + length - goal);
  }

  private simulate(path: string, options: string[]): void {
    const { binding } = this;
    const model = binding._getModel();
    const info = { url: model._createRequestUrl(path, null, options), method: "GET", async: true };
    binding.fireDataRequested();
    model.fireRequestSent(info);
    setTimeout(() => {
      binding.bNeedsUpdate = true;
      binding.checkUpdate();
      model.fireRequestCompleted({ ...info, success: true });
      binding.fireDataReceived({ data: {} });
    });
  }

  /** The mode Auto first counts the whole collection, for the choice of where to filter it. */
  count(): void {
    const { binding } = this;
    const path = binding._getResolvedPath();
    if (!path || !this.countsApart) return;
    const model = binding._getModel();
    const isDeciding = binding._mayHoldAll();
    const custom = model.createCustomParams({ custom: binding.mParameters?.custom });

    const handle = model.read(`${path}/$count`, {
      groupId: binding._getGroupId(),
      urlParameters: [!isDeciding && binding.sFilterParams, custom].filter(Boolean),
      success: (count) => {
        this.countHandle = undefined;
        // The whole list has come meanwhile, or its read has failed.
        if (binding.aAllKeys || binding._oRows.isFormer) return;
        binding._takeCount(count);
        if (isDeciding) binding._fireChange({ reason: ChangeReason.Change });
      },
      error: (failure) => {
        const { message, statusCode, statusText, responseText } = failure;
        if (this.countHandle !== handle) return;
        this.countHandle = undefined;
        const details = statusCode === undefined ? "" : `, ${statusCode}, ${statusText}, ${responseText}`;
        log.warning(`Request for $count failed: ${message}${details}`);
        if (!isDeciding) return;
        binding._goBack();
        binding._fireChange({ reason: ChangeReason.Change });
        binding.fireDataReceived(readingBinding.failureInfo(failure));
      },
    });
    this.countHandle = handle;
  }

  /** From now on the entries have another order, or are others. */
  forgetWays(): void {
    this.binding._getModel()._oHelpers.chronicle.forgetEntries(this.binding);
    this.ways = new PageWays(this.ways);
  }

  dropAt(position: number): void {
    this.ways.dropAt(position);
  }

  abort(withCount?: boolean): void {
    const handles = [...Object.values(this.handles), withCount ? this.countHandle : undefined];
    this.handles = {};
    if (withCount) this.countHandle = undefined;
    for (const handle of handles) handle?.abort();
  }
}

/** Whether the entries' place was named by its number. */
const isRange = ({ options, earlierKeys }: PageRead) => !!options[0]?.startsWith(SKIP) && !earlierKeys.length;
