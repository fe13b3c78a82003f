/*
 * Takes requests from the queue's entries to the HTTP client and distributes the answers to the
 * callers. The single and the batch variant build the handlers for the outcome, then share one
 * path that waits for earlier work and the token, sends, and repeats once after a refused token.
 * Below it, pending handles are listed until their request ends. On the way back the answers are
 * processed first, and the keys collected in `read`, `changed` and `types` then drive the update
 * of the bindings.
 */
import type { ChangedKeys } from "../../../Model";
import type { Value } from "../../../types";
import failures from "../../client/failures";
import headerOf from "../../client/headerOf";
import OData, { type OnFailure } from "../../client/OData";
import type { Answer, BatchAnswer, Failure, Handle, HttpClient, PayloadHandler } from "../../client/records";
import type { ServiceMetadata } from "../../metadata/schema";
import type ODataModel from "../ODataModel";
import type { Entry, OnError, OnSuccess, Request, Response, Travelling } from "./records";

export interface PendingHandle extends Handle {
  /**
   * When set, the end of the request is reported to nobody: success callbacks are held back as
   * well as error callbacks.
   */
  bSuppressErrorHandlerCall?: boolean;
}

const NO_RESULT = "Response did not contain a valid OData result";
const NO_BATCH_RESULT = "Response did not contain a valid OData batch result";

/** Sends requests, alone or as a `$batch`, and sees to it that each caller hears of exactly one outcome. */
const sending = {
  // Several callers can share one request. `parts` holds them, and each gets the same data or the
  // same failure.
  _submitSingleRequest(this: ODataModel, entry: Entry): Handle {
    const { request, parts } = entry;
    const [read, changed, types]: ChangedKeys[] = [{}, {}, {}];

    const deliver: OnSuccess = (data, response) => {
      for (const { request: own, fnSuccess, fnError } of parts) {
        // One caller may have aborted while others still wait, so the abort is checked per part
        // and not for the request as a whole.
        isolate(() => (own._aborted ? this._processAborted(own, response, fnError) : fnSuccess?.(data, response)));
      }
      if (request.requestUri.includes("$count")) return;
      // Changed entities are either caught up with before the bindings are checked, or refreshed
      // afterwards, depending on `bRefreshAfterChange`. A GET does not trigger the refresh.
      if (!this.bRefreshAfterChange) this._catchUp(changed, types);
      this.checkUpdate(false, false, { ...read, ...changed });
      if (this.bRefreshAfterChange && request.method !== "GET") this._refresh(false, undefined, changed, types);
    };
    const fail = (failure: Failure) => failEntries(this, [entry], failure);
    const succeed: OnSuccess = (data, response) => {
      if (isEmptyResult(data, response)) return fail({ message: NO_RESULT, response });
      if (!this._processSuccess(request, response, deliver, read, changed, types)) {
        for (const { fnError } of parts) fnError?.(failures.toError({ message: NO_RESULT, response }));
      }
      this._setSessionContextIdHeader(headerOf("vek-contextid", response.headers));
    };

    request.eventInfo = { requests: parts, batch: false };
    return this._submitRequest(request, succeed, fail);
  },

  _submitBatchRequest(
    this: ODataModel,
    request: Request,
    elements: Travelling[],
    success?: OnSuccess,
    error?: OnError,
  ): Handle {
    // The callers of the contained requests hear of the failure before the caller of the batch
    // does. An element may be a change set, hence the flattening.
    const fail = (failure: Failure) => {
      failEntries(this, elements.flat(), failure);
      if (failure.message === failures.ABORTED) this._processAborted(request, failure, error, true, elements);
      else this._processError(request, failure, error, true, elements);
    };
    const succeed: OnSuccess = (data, response) => {
      if (isEmptyResult(data, response)) return fail({ message: NO_BATCH_RESULT, response });
      const [read, changed, types]: ChangedKeys[] = [{}, {}, {}];
      for (const [entry, answer] of matchAnswers(elements, data?.__batchResponses ?? [])) {
        entry.response = answer;
        for (const { request: own, fnSuccess, fnError } of entry.parts) {
          isolate(() => {
            if (own._aborted) this._processAborted(own, answer, fnError);
            else if (failures.isFailure(answer)) this._processError(own, answer, fnError);
            else if (!this._processSuccess(own, answer, fnSuccess, read, changed, types)) {
              fnError?.(failures.toError({ message: NO_RESULT, response: answer }));
            }
          });
        }
      }
      // Runs once, after the answers have been dealt out, so that the bindings are checked against
      // the combined result and not after each part.
      this._catchUp(changed, types);
      this.checkUpdate(false, false, { ...read, ...changed });
      this._processSuccess(request, response, success, read, changed, types, true, elements);
      this._setSessionContextIdHeader(headerOf("vek-contextid", response.headers));
    };

    request.eventInfo = { requests: elements, batch: true };
    return this._submitRequest(request, succeed, fail);
  },

  /** Waits for the request's turn and for the token, and sends once more if the token proves stale. */
  _submitRequest(this: ODataModel, request: Request, success: OnSuccess, error: OnFailure): Handle {
    const handler = this._getODataHandler(request.requestUri);
    let running: Handle | undefined;
    let isAborted = false;
    let complete: () => void;
    // Settles with the final outcome, good or bad, and does not reject. A refused attempt that is
    // about to be repeated leaves it open, so requests that wait for this one stay behind it.
    const completed = new Promise<void>((resolve) => {
      complete = resolve;
    });
    const earlierEdits = this._lineUpEdits(request, completed);

    const succeed: OnSuccess = (data, response) => {
      // Comes before the callback, so that a callback that throws cannot leave later requests
      // waiting forever.
      complete();
      success(data, response);
    };
    const fail = (failure: Failure) => {
      if (this._isTokenRefused(failure) && !request.bTokenReset) {
        // Of several requests that were refused together, only the first has a new token fetched.
        const known = this.oServiceData.securityToken;
        // Suppose A and B were both refused with "t1". A still finds "t1" stored and clears it. If
        // B then finds "t2", it takes that over; if it finds no token but a pending promise, it
        // waits for the fetch already under way.
        if (known === request.headers["x-csrf-token"] || !this.pSecurityToken) this.resetSecurityToken();
        else if (known) this.pSecurityToken = Promise.resolve(known);
        // Limits the repetition to one: a second refusal goes to the error handler instead of
        // looping.
        request.bTokenReset = true;
        send();
      } else {
        complete();
        error(failure);
      }
    };
    const send = async () => {
      if (earlierEdits.length) await Promise.all(earlierEdits);
      await this._attachSecurityToken(request);
      // Read after the waits, because the answer that brought the token may also have brought a
      // new session id.
      if (this.sSessionContextId) request.headers["vek-contextid"] = this.sSessionContextId;
      this._fireSent(request);
      running = this._request(request, succeed, fail, handler, undefined, this.getServiceMetadata());
      // An abort may come while the request is still waiting and `running` is not set. It is
      // remembered and carried out as soon as there is something to abort.
      if (isAborted) running.abort();
    };

    // Each request starts when its predecessor has completed and becomes the predecessor of the
    // next. As the promise does not reject, a failure does not break the chain.
    if (this.bSequentializeRequests) {
      this.pSequentialRequestCompleted.then(send);
      this.pSequentialRequestCompleted = completed;
    } else {
      send();
    }
    return {
      completed,
      abort() {
        isAborted = true;
        running?.abort();
      },
    };
  },

  // The query is cut off first, so "/$batch?a=1" is still recognized as a batch.
  _getODataHandler: (url: string): PayloadHandler =>
    url.split("?")[0].endsWith("/$batch") ? OData.batchHandler : OData.defaultHandler,

  _request(
    this: ODataModel,
    request: Request,
    success: OnSuccess = OData.defaultSuccess,
    error: OnFailure = OData.defaultError,
    handler?: PayloadHandler,
    client?: HttpClient,
    metadata?: ServiceMetadata,
  ): Handle {
    // After the model is destroyed nothing is sent and neither callback is called.
    if (this.bDestroyed) return { abort() {} };
    let running: Handle | undefined;
    const handle: PendingHandle = { abort: () => running?.abort() };
    const ending =
      <Arguments extends unknown[]>(callback: (...args: Arguments) => void) =>
      (...args: Arguments) => {
        this.aPendingRequestHandles = this.aPendingRequestHandles.filter((other) => other !== handle);
        if (!handle.bSuppressErrorHandlerCall) callback(...args);
      };
    // The handle must be listed before the request starts, or one that ends at once would be added
    // after its removal and stay. Synchronous requests are over when the call returns, so they are
    // not listed.
    if (request.async !== false) this.aPendingRequestHandles.push(handle);
    running = OData.request(request, ending(success), ending(error), handler, client, metadata);
    return handle;
  },
};

/** A callback that throws must not keep the other callers of the same request from their outcomes. */
function isolate(tellCaller: () => void): void {
  try {
    tellCaller();
  } catch (error) {
    reportError(error);
  }
}

/**
 * Just a 200 promises a body; a 204 without data is a valid answer.
 */
const isEmptyResult = (data: Value, { statusCode }: Response) => data === undefined && Number(statusCode) === 200;

/** A request that the `$batch` has no answer for has failed. */
function matchAnswers(elements: Travelling[], answers: BatchAnswer[]): [Entry, Answer][] {
  return elements.flatMap((element, position) => {
    const answer: Value = answers[position];
    return [element].flat().map((entry, index): [Entry, Answer] => {
      const isForAll = !Array.isArray(element) || (answer && failures.isFailure(answer));
      return [entry, (isForAll ? answer : answer?.__changeResponses?.[index]) ?? { message: NO_RESULT }];
    });
  });
}

function failEntries(model: ODataModel, entries: Entry[], failure: Failure): void {
  for (const { request, fnError } of entries.flatMap((entry) => entry.parts)) {
    // A request that its caller had already aborted is reported as aborted, even if the shared
    // request failed for another reason.
    const isAborted = failure.message === failures.ABORTED || request._aborted;
    isolate(() => model[isAborted ? "_processAborted" : "_processError"](request, failure, fnError));
  }
  // No data has changed, but data states have, and some callers wait for the next check.
  model.checkUpdate(false, true, {});
}

export default sending;
