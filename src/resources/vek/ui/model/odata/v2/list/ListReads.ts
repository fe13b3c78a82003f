import log from "vek.util.log";
import script from "vek.util.script";
import ChangeReason from "../../../ChangeReason";
import CountMode from "../../CountMode";
import type { Handle } from "../../client/records";
import type ODataListBinding from "../ODataListBinding";
import readingBinding from "../readingBinding";
import SectionReads from "../SectionReads";

/** What a list binding asks the service for: entries, and how many there are. The binding takes the answers. */
export default class ListReads extends SectionReads<ODataListBinding> {
  countHandle?: Handle;
  /** That was asked for last. Reads without a range of their own repeat it. */
  range?: { start: number; length: number };

  /** Whether the length is asked for by a request of its own. */
  get countsApart(): boolean {
    const { sCountMode: mode } = this.binding;
    return mode === CountMode.Request || mode === CountMode.Both;
  }

  /** The query options of the range. */
  get rangeParams(): string | undefined {
    return this.range && `$skip=${this.range.start}&$top=${this.range.length}`;
  }

  /** Reads a range, or without one the whole list. A simulated read only fires the events, for a list known to be empty. */
  load(start = 0, length = 0, simulate?: boolean): void {
    const { binding } = this;
    const { sSortParams: sort, sFilterParams: filter, sCustomParams: custom, sCountMode: mode } = binding;
    const path = binding._getResolvedPath();
    if (!path) return;
    if (start || length) this.range = { start, length };
    const mayHoldAll = binding._mayHoldAll();
    const range = mayHoldAll && binding.bLengthFinal ? undefined : this.range;
    const isOpen = !binding.bLengthFinal && (mode === CountMode.Inline || mode === CountMode.Both);
    const withCount = mode === CountMode.InlineRepeat || isOpen;
    const queryFor = (place?: string) => [
      ...[place, sort, mayHoldAll ? undefined : filter, custom],
      withCount ? "$inlinecount=allpages" : undefined,
    ];
    if (simulate) {
      this.simulate(path, queryFor(this.rangeParams));
      return;
    }
    if (!start && !binding._oRows.next) binding.oModel._oHelpers.listsBelow.open(binding);
    this.read({
      ...{ name: script.uid(), path, start: 0, ...range, queryFor, order: [path, sort, filter].join() },
      endFor: (count) => binding._endFor(withCount ? count : undefined),
      take: (entries, first, hasMore, count) => {
        binding.bNeedsUpdate = true;
        // Without the filter, these entries were read for nothing.
        if (withCount && count !== undefined && !binding._takeCount(count)) return;
        const asked = range && range.start + range.length - first;
        binding._takePage(binding._keysOfResults(entries, first), hasMore, first, asked);
      },
      fail: (failure) => binding._takeFailure(failure),
    });
  }

  private simulate(path: string, options: (string | undefined)[]): void {
    const { binding } = this;
    const model = binding.oModel;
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
    const model = binding.oModel;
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
        binding._takeFailure(failure);
        binding.fireDataReceived(readingBinding.failureInfo(failure));
      },
    });
    this.countHandle = handle;
  }

  abort(withCount?: boolean): void {
    this.giveUp();
    if (!withCount) return;
    const { countHandle } = this;
    this.countHandle = undefined;
    countHandle?.abort();
  }
}
