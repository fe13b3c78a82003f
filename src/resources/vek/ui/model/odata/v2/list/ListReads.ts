import log from "vek.util.log";
import script from "vek.util.script";
import ChangeReason from "../../../ChangeReason";
import type { Values } from "../../../types";
import CountMode from "../../CountMode";
import queryOfLink from "../../client/queryOfLink";
import type { Handle, RequestError } from "../../client/records";
import type ODataListBinding from "../ODataListBinding";
import readingBinding from "../readingBinding";

const INLINE_COUNT = "$inlinecount=allpages";

/** What a list binding has asked the service for: entries, and how many there are. The binding takes the answers. */
export default class ListReads {
  /** The reads of entries that are under way, each under an id of its own. */
  handles: Record<string, Handle> = {};
  countHandle?: Handle;
  /** Whether entries are awaited. So they are already while "dataRequested" is fired, before there is a handle. */
  isPending = false;
  /** The query options of the range that was asked for last. Reads without a range of their own repeat it. */
  range?: string;
  start = 0;
  /** By position: the query with which the service goes on from there. Many pass over `$skip`, or refuse it. */
  private readonly ways = new Map<number, string>();

  constructor(private readonly binding: ODataListBinding) {}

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
    if (start || length) {
      this.range = `$skip=${start}&$top=${length}`;
      this.start = start ?? 0;
    }
    const mayHoldAll = binding._mayHoldAll();
    const range = mayHoldAll && binding.bLengthFinal ? undefined : this.range;
    const inline: string[] = binding.bLengthFinal ? [] : [CountMode.Inline, CountMode.Both];
    const withCount = binding.sCountMode === CountMode.InlineRepeat || inline.includes(binding.sCountMode);
    const way = range && start ? this.ways.get(start) : undefined;
    if (way && !simulate) {
      this.read(path, [way], this.start, length);
      return;
    }
    const options = [
      range,
      binding.sSortParams,
      !mayHoldAll && binding.sFilterParams,
      binding.sCustomParams,
      withCount && INLINE_COUNT,
    ].filter((option): option is string => !!option);

    if (simulate) this.simulate(path, options);
    else this.read(path, options, range ? this.start : 0, range ? length : undefined);
  }

  private read(path: string, options: string[], start: number, length?: number, earlierKeys: string[] = []): void {
    const { binding } = this;
    const model = binding._getModel();
    const id = script.uid();
    /** False for a read that was given up: by now another one may be pending. */
    const settle = () => {
      if (!this.handles[id]) return false;
      delete this.handles[id];
      this.isPending = false;
      return true;
    };

    const success = (data: Values) => {
      const entities: Values[] = data?.results ?? [];
      if (entities.length && !entities.some((entity) => model._getKey(entity))) {
        const message = `${path} can't be listed: its entities come without "__metadata" and without their whole key`;
        log.error(message);
        error({ message });
        return;
      }
      settle();
      binding.bNeedsUpdate = true;
      if (data?.__count !== undefined && options.at(-1) === INLINE_COUNT) {
        const wasUndecided = binding._mayHoldAll();
        binding._takeCount(data.__count);
        // These entries were read without the filter, for nothing.
        if (wasUndecided && binding.bThresholdRejected) return;
      }
      const page = binding._keysOfResults(data?.results ?? [], start);
      const keys = [...earlierKeys, ...page];
      const next = queryOfLink(data?.__next);
      if (next) this.ways.set(start + keys.length, next);
      const known = new Set(earlierKeys);
      if (binding.bClientOperation && data?.__next && page.some((key) => !known.has(key))) {
        // Sorting and filtering in the page needs all the pages that the service makes of the list.
        const others = options.filter((option) => !option.startsWith("$skip="));
        binding.bNeedsUpdate = false;
        this.read(path, next ? [next] : [`$skip=${keys.length}`, ...others], 0, undefined, keys);
      } else {
        binding._takePage(keys, !!data?.__next, start, length);
      }
      model.callAfterUpdate(() => binding.fireDataReceived({ data }));
    };
    const error = (failure: RequestError) => {
      if (settle()) binding._takeFailure(failure);
      binding.fireDataReceived(readingBinding.failureInfo(failure));
    };

    this.isPending = true;
    binding.fireDataRequested();
    this.handles[id] = model.read(path, { groupId: binding._getGroupId(), urlParameters: options, success, error });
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
        if (binding.aAllKeys || binding._oFormerRows.areShown) return;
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
        binding._oFormerRows.giveBack(binding);
        binding._fireChange({ reason: ChangeReason.Change });
        binding.fireDataReceived(readingBinding.failureInfo(failure));
      },
    });
    this.countHandle = handle;
  }

  /** From now on the entries have another order, or are others. */
  forgetWays(): void {
    this.ways.clear();
  }

  abort(withCount?: boolean): void {
    const handles = [...Object.values(this.handles), withCount ? this.countHandle : undefined];
    this.handles = {};
    this.isPending = false;
    if (withCount) this.countHandle = undefined;
    for (const handle of handles) handle?.abort();
  }
}
