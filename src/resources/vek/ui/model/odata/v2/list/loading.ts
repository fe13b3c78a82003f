import log from "vek.util.log";
import script from "vek.util.script";
import ChangeReason from "../../../ChangeReason";
import type Context from "../../../Context";
import type { ChangedKeys } from "../../../Model";
import type { Values } from "../../../types";
import CountMode from "../../CountMode";
import type { RequestError } from "../../client/records";
import OperationMode from "../../OperationMode";
import type ODataListBinding from "../ODataListBinding";
import readingBinding from "../readingBinding";

export interface Section {
  startIndex: number;
  length: number;
}

/** How a list binding gets its keys and its length from the service. */
const loading = {
  /** What must be read for a window, and for a threshold of entries on either side of it. */
  calculateSection(this: ODataListBinding, start: number, length: number, threshold: number, held: Context[]): Section {
    const end = start + length;
    const missing = length - held.length;
    let gapEnd: number | undefined;
    let gapStart: number | undefined;
    for (let i = start; i >= Math.max(start - threshold, 0) && gapEnd === undefined; i--) {
      if (!this.aKeys[i]) gapEnd = i + 1;
    }
    for (let i = end; i < end + threshold && gapStart === undefined; i++) if (!this.aKeys[i]) gapStart = i;

    const section = { startIndex: start, length: 0 };
    if (gapEnd !== undefined && start > threshold && start - gapEnd < threshold) {
      section.startIndex = Math.max((missing ? start : gapEnd) - threshold, 0);
      section.length = threshold;
    }
    if (section.startIndex === start) section.startIndex += held.length;
    section.length += missing;
    if (gapStart === end) {
      section.length += threshold;
    } else if (gapStart !== undefined && section.startIndex > start) {
      // The read ahead must not take the place of entries that the window itself lacks.
      if (!missing) section.startIndex = gapStart;
      section.length += threshold;
    }
    if (this.bLengthFinal) section.length = Math.min(section.length, this.iLength - section.startIndex);
    return section;
  },

  /** Reads a range, or without one the whole list. A simulated read only fires the events, for a list known to be empty. */
  loadData(this: ODataListBinding, start?: number, length?: number, simulate?: boolean): void {
    const path = this._getResolvedPath();
    if (!path) return;
    if (start || length) {
      this.sRangeParams = `$skip=${start}&$top=${length}`;
      this.iStartIndex = start ?? 0;
    }
    const mayHoldAll = this._mayHoldAll();
    const range = mayHoldAll && this.bLengthFinal ? undefined : this.sRangeParams;
    const inline: string[] = this.bLengthFinal ? [] : [CountMode.Inline, CountMode.Both];
    const withCount = this.sCountMode === CountMode.InlineRepeat || inline.includes(this.sCountMode);
    const options = [
      range,
      this.sSortParams,
      !mayHoldAll && this.sFilterParams,
      this.sCustomParams,
      withCount && "$inlinecount=allpages",
    ].filter((option): option is string => !!option);

    if (simulate) simulateRead(this, path, options);
    else read(this, path, options, range ? this.iStartIndex : 0, range ? length : undefined);
  },

  /** In the mode Auto, until the collection has proved too large to be filtered in the page. */
  _mayHoldAll(this: ODataListBinding): boolean {
    return this.sOperationMode === OperationMode.Auto && !this.bThresholdRejected;
  },

  /** The keys under which the model holds the records that were read from a position on. */
  _keysOfResults(this: ODataListBinding, records: Values[], _start: number): string[] {
    return records.map((record) => this._getModel()._getKey(record) as string);
  },

  /** The entries that have come stay good, and the others can be asked for again. */
  _takeFailure(this: ODataListBinding, { statusCode }: RequestError): void {
    if (this._oFormerRows.giveBack(this)) {
      const { oData } = this._getModel();
      this._dropKeys(Object.fromEntries(this.aKeys.filter((key) => !oData[key]).map((key) => [key, true])));
    } else if (this.bFaultTolerant) {
      Object.assign(this, { iLength: this.aKeys.length, bLengthFinal: true, bDataAvailable: true });
      this.bNeedsUpdate = true;
    } else if (statusCode !== 0 && !this.aKeys.length) {
      this._takeAllKeys([]);
      this._fireChange({ reason: ChangeReason.Change });
    }
  },

  /** The entries behind a removed one move up, and so do the holes between them. */
  _dropKeys(this: ODataListBinding, removed: ChangedKeys): void {
    const { aKeys: keys } = this;
    this.aAllKeys = this.aAllKeys?.filter((key) => !Object.hasOwn(removed, key));
    for (const key of Object.keys(removed)) {
      if (!keys.includes(key)) continue;
      keys.splice(keys.indexOf(key), 1);
      this.iLength--;
      this.bNeedsUpdate = true;
    }
  },

  _countsByRequest(this: ODataListBinding): boolean {
    return this.sCountMode === CountMode.Request || this.sCountMode === CountMode.Both;
  },

  /** The mode Auto first counts the whole collection, for the choice of where to filter it. */
  _getLength(this: ODataListBinding): void {
    const path = this._getResolvedPath();
    if (!path || !this._countsByRequest()) return;
    const model = this._getModel();
    const isDeciding = this._mayHoldAll();
    const options = [!isDeciding && this.sFilterParams, model.createCustomParams({ custom: this.mParameters?.custom })];

    const handle = model.read(`${path}/$count`, {
      groupId: this._getGroupId(),
      urlParameters: options.filter(Boolean),
      success: (count) => {
        this.oCountHandle = undefined;
        // The whole list has come meanwhile, or its read has failed.
        if (this.aAllKeys || this._oFormerRows.areShown) return;
        takeCount(this, count);
        if (isDeciding) this._fireChange({ reason: ChangeReason.Change });
      },
      error: (failure) => {
        const { message, statusCode, statusText, responseText } = failure;
        if (this.oCountHandle !== handle) return;
        this.oCountHandle = undefined;
        const details = statusCode === undefined ? "" : `, ${statusCode}, ${statusText}, ${responseText}`;
        log.warning(`Request for $count failed: ${message}${details}`);
        if (!isDeciding) return;
        this._oFormerRows.giveBack(this);
        this._fireChange({ reason: ChangeReason.Change });
        this.fireDataReceived(readingBinding.failureInfo(failure));
      },
    });
    this.oCountHandle = handle;
  },

  abortPendingRequest(this: ODataListBinding, withCount?: boolean): void {
    const handles = [...Object.values(this.mRequestHandles), withCount ? this.oCountHandle : undefined];
    this.mRequestHandles = {};
    this.bPendingRequest = false;
    if (withCount) this.oCountHandle = undefined;
    for (const handle of handles) handle?.abort();
  },

  getDownloadUrl(this: ODataListBinding, format?: string): string | undefined {
    const path = this._getResolvedPath();
    const options = [format && `$format=${encodeURIComponent(format)}`, this.sSortParams, this.sFilterParams];
    return path && this._getModel()._createRequestUrl(path, null, [...options, this.sCustomParams]);
  },
};

function read(
  binding: ODataListBinding,
  path: string,
  options: string[],
  start: number,
  length?: number,
  earlierKeys: string[] = [],
): void {
  const model = binding._getModel();
  const id = script.uid();
  /** False for a read that the binding has given up: by now another one may be pending. */
  const settle = () => {
    if (!binding.mRequestHandles[id]) return false;
    delete binding.mRequestHandles[id];
    binding.bPendingRequest = false;
    return true;
  };

  const success = (data: Values) => {
    settle();
    binding.bNeedsUpdate = true;
    if (data?.__count !== undefined && options.at(-1) === "$inlinecount=allpages") {
      const wasUndecided = binding._mayHoldAll();
      takeCount(binding, data.__count);
      // These entries were read without the filter, for nothing.
      if (wasUndecided && binding.bThresholdRejected) return;
    }
    const keys = [...earlierKeys, ...binding._keysOfResults(data?.results ?? [], start)];
    if (binding.bClientOperation && data?.__next && keys.length > earlierKeys.length) {
      // Sorting and filtering in the page needs all the pages that the service makes of the list.
      const others = options.filter((option) => !option.startsWith("$skip="));
      binding.bNeedsUpdate = false;
      read(binding, path, [`$skip=${keys.length}`, ...others], 0, undefined, keys);
    } else {
      takePage(binding, keys, !!data?.__next, start, length);
      renewExpandedList(binding);
      binding.bIgnoreSuspend = true;
    }
    model.callAfterUpdate(() => binding.fireDataReceived({ data }));
  };
  const error = (failure: RequestError) => {
    if (settle()) binding._takeFailure(failure);
    binding.fireDataReceived(readingBinding.failureInfo(failure));
  };

  binding.bPendingRequest = true;
  binding.fireDataRequested();
  binding.mRequestHandles[id] = model.read(path, {
    groupId: binding._getGroupId(),
    urlParameters: options,
    success,
    error,
  });
}

function takeCount(binding: ODataListBinding, count: string): void {
  binding.iLength = Number.parseInt(count, 10);
  binding.bLengthFinal = true;
  if (!binding._mayHoldAll()) return;
  binding.bClientOperation = binding.iLength <= binding.mParameters?.threshold;
  binding.bThresholdRejected = !binding.bClientOperation;
  if (binding.bThresholdRejected && binding.sFilterParams) {
    // What the server's filter leaves must be counted anew.
    Object.assign(binding, { iLength: 0, bLengthFinal: false, bLengthRequested: false });
  }
}

function takePage(binding: ODataListBinding, keys: string[], hasMore: boolean, start: number, length?: number): void {
  const end = start + keys.length;
  const endAt = (position: number) => Object.assign(binding, { iLength: position, bLengthFinal: true });
  binding._oFormerRows.forget();
  for (let i = 0; i < keys.length; i++) binding.aKeys[start + i] = keys[i];

  if (keys.length) {
    if (binding.iLength < end) Object.assign(binding, { iLength: end, bLengthFinal: false });
    if (!hasMore && (!length || keys.length < length)) endAt(end);
  } else if (start <= binding.iLength || (binding.bFaultTolerant && hasMore)) {
    // Also where a count promised more: asking for the same entries again would never end.
    endAt(start);
  }
  if (binding.bClientOperation) binding._takeAllKeys(binding.aKeys);
}

/** The parent's expanded list is shown again when the binding comes back to it; a whole list that was read is newer. */
function renewExpandedList(binding: ODataListBinding): void {
  const { aExpandRefs: expanded, aAllKeys, aKeys, iLength } = binding;
  if (!Array.isArray(expanded) || binding.sFilterParams || binding.mParameters?.custom) return;
  const keys = aAllKeys ?? aKeys.filter(Boolean);
  if (aAllKeys || (binding.bLengthFinal && keys.length === iLength)) {
    binding._getModel()._oHelpers.store.renewList(expanded, keys);
  }
}

function simulateRead(binding: ODataListBinding, path: string, options: string[]): void {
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

export default loading;
