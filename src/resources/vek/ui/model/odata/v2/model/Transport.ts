import sentChanges from "../../../sentChanges";
import failures from "../../client/failures";
import headerOf from "../../client/headerOf";
import OData, { type OnFailure } from "../../client/OData";
import type { Failure, Handle, HttpClient, PayloadHandler } from "../../client/records";
import type { ServiceMetadata } from "../../metadata/schema";
import Helper from "./Helper";
import type { OnSuccess, Request } from "./records";
import requestEvents from "./requestEvents";

export interface PendingHandle extends Handle {
  bSuppressErrorHandlerCall?: boolean;
  /** It carries changes, or some wait for it. */
  isForSave?: boolean;
}

/** The HTTP requests that are under way or wait for their turn. */
export default class Transport extends Helper {
  handles: PendingHandle[] = [];
  /** Where requests go one at a time: the end of the last one. */
  lineEnded: Promise<void> = Promise.resolve();
  private hasEnded = false;
  private readonly formerApps = sentChanges.endOfFormerApps();

  /** Waits for the request's turn and for the token, and sends once more if the token proves stale. */
  _submitRequest(request: Request, success: OnSuccess, error: OnFailure): Handle {
    const { endpoint, model, sending, token, unanswered } = this.helpers;
    if (this.hasEnded) return { abort() {} };
    const handler = model._getODataHandler(request.requestUri);
    let running: Handle | undefined;
    let isAborted = false;
    const tellFailure = (failure: Failure) => {
      error(failure);
      sending.pump();
    };

    const send = async (): Promise<void> => {
      if (this.formerApps && !isForSave(request)) await this.formerApps;
      await token.attachTo(request);
      // The answer would be for nobody.
      if (model.bDestroyed && !isForSave(request)) return tellFailure({ message: failures.ABORTED });
      endpoint.addSessionId(request);
      requestEvents.fireSent(model, request);
      await new Promise<void>((end) => {
        const succeed: OnSuccess = (data, response) => {
          end();
          // Before its parts are: one that a gateway refuses each time would be asked for without end.
          unanswered.noteAnswer();
          success(data, response);
          // What waits for the answer leaves once all have heard of it.
          sending.pump();
          endpoint._setSessionContextIdHeader(headerOf("vek-contextid", response.headers));
        };
        const fail = (failure: Failure) => {
          const isStale = token.isRefusedBy(failure) && !request.bTokenReset;
          if (isStale) token.discardTokenOf(request);
          request.bTokenReset ||= isStale;
          end(isStale ? send() : undefined);
          if (!isStale) tellFailure(failure);
        };
        running = model._request(request, succeed, fail, handler, undefined, model.getServiceMetadata());
        if (isAborted) running.abort();
      });
    };

    const completed = model.bSequentializeRequests ? this.lineEnded.then(send) : send();
    if (model.bSequentializeRequests) this.lineEnded = completed;
    if (isForSave(request)) sentChanges.follow(completed, model);
    return {
      completed,
      abort() {
        isAborted = true;
        running?.abort();
      },
    };
  }

  _getODataHandler(url: string): PayloadHandler {
    return url.split("?")[0].endsWith("/$batch") ? OData.batchHandler : OData.defaultHandler;
  }

  /** Sends the request at once, as it is. */
  _request(
    request: Request,
    success: OnSuccess = OData.defaultSuccess,
    error: OnFailure = OData.defaultError,
    handler?: PayloadHandler,
    client?: HttpClient,
    metadata?: ServiceMetadata,
  ): Handle {
    if (this.hasEnded) return { abort() {} };
    let sent: Handle | undefined;
    const handle: PendingHandle = { abort: () => sent?.abort(), isForSave: isForSave(request) };
    const ending =
      <Arguments extends unknown[]>(callback: (...args: Arguments) => void) =>
      (...args: Arguments) => {
        this.handles = this.handles.filter((other) => other !== handle);
        if (!handle.bSuppressErrorHandlerCall) callback(...args);
      };
    if (request.async !== false) this.handles.push(handle);
    sent = OData.request(request, ending(success), ending(error), handler, client, metadata);
    return handle;
  }

  abortReads(): void {
    for (const handle of this.handles) if (!handle.isForSave) handle.abort();
  }

  /** Aborts all requests without telling their callers. */
  destroy(): void {
    this.hasEnded = true;
    for (const handle of this.handles.splice(0)) {
      handle.bSuppressErrorHandlerCall = true;
      handle.abort();
    }
  }
}

function isForSave({ method, data, _isForSave }: Request): boolean {
  const parts: (Request & { __changeRequests?: Request[] })[] | undefined = data?.__batchRequests;
  if (parts) return parts.some((part) => part.__changeRequests || isForSave(part));
  return Boolean(_isForSave) || method !== "GET";
}
