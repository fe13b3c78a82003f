import isolate from "vek/ui/util/isolate";
import type { ChangedKeys } from "../../../Model";
import type { Value } from "../../../types";
import failures from "../../client/failures";
import type { Answer, BatchAnswer, Failure, Handle } from "../../client/records";
import toFailure from "../../toFailure";
import readingBinding from "../readingBinding";
import Helper from "./Helper";
import type { Callbacks } from "./joinAnswers";
import Omissions from "./Omissions";
import type { OnError, OnSuccess, QueuedRequest, Request, Response, SharedHandle, Travelling } from "./records";
import requestEvents from "./requestEvents";

const NO_RESULT = "Response did not contain a valid OData result";
const NO_BATCH_RESULT = "Response did not contain a valid OData batch result";

/** Sends requests, alone or as a `$batch`, and sees to it that each caller hears of exactly one outcome. */
export default class Delivery extends Helper {
  /**
   * @param callbacks For the `$batch`, or for each request that goes alone.
   * @returns Nothing if all who have asked for them have given up.
   */
  send(elements: Travelling[], callbacks: Callbacks = {}): Handle[] {
    return this.model.bUseBatch
      ? this.sendTogether(elements, callbacks)
      : elements.flat().flatMap((entry) => this.sendAlone(entry, callbacks));
  }

  private sendTogether(elements: Travelling[], { success, error }: Callbacks): Handle[] {
    const shared = this.createSharedHandle();
    const travelling = elements.flatMap((element): Travelling[] => {
      const entries = [element].flat().filter((entry) => this.board(entry, shared));
      return Array.isArray(element) && entries.length ? [entries] : entries;
    });
    if (!travelling.length) return [];
    for (const element of travelling) if (Array.isArray(element)) nameEach(element.map((entry) => entry.request));
    const request = this.endpoint._createBatchRequest(
      travelling.map((element) =>
        Array.isArray(element) ? { __changeRequests: element.map((entry) => entry.request) } : element.request,
      ),
    );
    shared.oRequestHandle = this.model._submitBatchRequest(request, travelling, success, error);
    return [shared.oRequestHandle];
  }

  private sendAlone(entry: QueuedRequest, { success, error }: Callbacks): Handle[] {
    const shared = this.createSharedHandle();
    if (!this.board(entry, shared)) return [];
    const handle: Handle = this.model._submitSingleRequest(entry);
    shared.oRequestHandle = handle;
    handle.completed?.then(() => {
      const { response: answer } = entry;
      if (!answer) return;
      if (failures.isFailure(answer)) error?.(failures.toError(answer));
      else success?.({ __batchResponses: [answer] }, answer);
    });
    return [handle];
  }

  private createSharedHandle(): SharedHandle {
    return {
      journey: this.helpers.chronicle.depart(),
      iRelevantRequests: 0,
      abort() {
        if (--this.iRelevantRequests === 0) this.oRequestHandle?.abort();
      },
    };
  }

  /** Readies an entry for sending; false if all its callers have given up. */
  private board(entry: QueuedRequest, shared: SharedHandle): boolean {
    const { request, parts } = entry;
    entry.parts = parts.filter((caller) => !caller.request._aborted);
    const { journey } = shared;
    request._journey = journey;
    for (const type of Object.keys(request.entityTypes ?? {})) this.helpers.chronicle.noteCreation(type, journey);
    for (const caller of entry.parts) Object.assign(caller.request, { _handle: shared, _journey: journey });
    shared.iRelevantRequests += entry.parts.length;
    for (const caller of parts) {
      if (!entry.parts.includes(caller)) this.model._processAborted(request, null, caller.fnError);
    }
    if (!entry.parts.length) return false;

    const { __metadata: { created = undefined, ...__metadata } = {} } = request.data ?? {};
    // An application may create a copy of a draft.
    if (created) request.data = { ...request.data, __metadata };
    this.helpers.laundering.follow(request, "increase");
    return true;
  }

  // What comes back

  _submitSingleRequest(entry: QueuedRequest): Handle {
    const { request, parts } = entry;
    const { chronicle, model, outcomes, sending } = this.helpers;
    const [read, changed, types]: ChangedKeys[] = [{}, {}, {}];

    const deliver: OnSuccess = (data, response) => {
      for (const { request: own, fnSuccess, fnError } of parts) {
        isolate(() => (own._aborted ? outcomes.aborted(own, response, fnError) : fnSuccess?.(data, response)));
      }
      if (request.requestUri.includes("$count")) return;
      const update = () => this.tellOfAnswer(request, { ...read, ...changed });
      const { bRefreshAfterChange: isAll } = model;
      if (request.method === "GET") update();
      else model._catchUp(changed, types, update, isAll ? undefined : request._journey);
    };
    const fail = (failure: Failure) => this.failAll([entry], failure);
    const succeed: OnSuccess = (data, response) => {
      if (isEmptyResult(data, response) && !Omissions.isBare(request, response))
        return fail({ message: NO_RESULT, response });
      entry.response = response;
      sending.take([entry]);
      chronicle.arrive(request._journey, request.method !== "GET");
      if (outcomes.succeeded(request, response, deliver, read, changed, types)) return;
      entry.response = { message: NO_RESULT, response };
      for (const { fnError } of parts) fnError?.(failures.toError(entry.response));
      this.doubt([entry]);
    };

    request.eventInfo = { requests: parts, batch: false };
    return model._submitRequest(request, succeed, fail);
  }

  /** After a burst of changes each has an answer, and hardly any binding reads the entity that it is about. */
  private tellOfAnswer(request: Request, changedKeys: ChangedKeys): void {
    if (request.method === "GET" || isAction(request)) this.model.checkUpdate(false, false, changedKeys);
    else this.model._checkReaders([readingBinding, ...Object.keys(changedKeys)], changedKeys);
  }

  _submitBatchRequest(request: Request, elements: Travelling[], success?: OnSuccess, error?: OnError): Handle {
    const { chronicle, model, outcomes, sending } = this.helpers;
    const fail = (failure: Failure) => {
      this.failAll(elements.flat(), { ...failure, isOfBatch: true });
      outcomes[isAbort(failure) ? "aborted" : "failed"](request, failure, error, true, elements);
    };
    const succeed: OnSuccess = (data, response) => {
      // Services answer by 200 or 202. Without a body nobody knows what they have carried out.
      if (data === undefined) return fail({ message: NO_BATCH_RESULT, response });
      const [read, changed, types]: ChangedKeys[] = [{}, {}, {}];
      const answers: BatchAnswer[] = data.__batchResponses;
      const answered = matchAnswers(elements, answers);
      const changes = answered.filter(([{ request: own }]) => own.method !== "GET");
      const stored = changes.find(([, answer]) => !failures.isFailure(answer))?.[0].request;
      for (const [entry, answer] of answered) entry.response = answer;
      sending.take(elements);
      // What is read behind changes knows of them, and of their refusal.
      chronicle.arrive(answered[0]?.[0].request._journey, changes.length > 0);
      for (const [entry, answer] of answered) this.tell(entry, answer, [read, changed, types]);
      markFailures(elements, answers);
      data.__batchResponses = answers.filter((_, position) => hasEnded(elements[position]));
      const update = () => model.checkUpdate(false, false, { ...read, ...changed });
      model._catchUp(changed, types, update, stored?._journey);
      outcomes.succeeded(request, response, success, read, changed, types, true, elements);
    };

    request.eventInfo = { requests: elements, batch: true };
    return model._submitRequest(request, succeed, fail);
  }

  private failAll(entries: QueuedRequest[], failure: Failure): void {
    for (const entry of entries) entry.response = failure;
    this.helpers.sending.take(entries);
    for (const entry of entries) this.tell(entry, failure);
    // No data has changed, but data states have, and some callers wait for the next check.
    this.model.checkUpdate(false, true, {});
    if (!isAbort(failure) && toFailure(failures.toError(failure)).kind === "silence") this.doubt(entries);
  }

  /** The changes may have been carried out, and what was to be read behind them has failed with them. */
  private doubt(entries: QueuedRequest[]): void {
    const all = entries.filter(({ request }) => request.method !== "GET");
    const [changed, types]: ChangedKeys[] = [{}, {}];
    this.model._collectChangedEntities({ changes: { all } }, changed, types);
    this.model._catchUp(changed, types, () => {});
  }

  /** @param notes What was read, changed and created. */
  private tell(entry: QueuedRequest, answer: Answer, [read, changed, types]: ChangedKeys[] = []): void {
    const { outcomes } = this.helpers;
    // As if it had not left: whoever has asked for it hears of its next end alone.
    if (!entry.response) entry.request._journey = undefined;
    for (const { request, fnSuccess, fnError } of entry.parts)
      isolate(() => {
        if (!entry.response) requestEvents.fireCompleted(this.model, requestEvents.infoOf(request, answer));
        else if (request._aborted || isAbort(answer)) outcomes.aborted(request, answer, fnError);
        else if (failures.isFailure(answer)) outcomes.failed(request, answer, fnError);
        else if (!outcomes.succeeded(request, answer, fnSuccess, read, changed, types)) {
          entry.response = { message: NO_RESULT, response: answer };
          fnError?.(failures.toError(entry.response));
        }
      });
  }
}

/** A creation names the type of which it makes an entity, and what only travels as a POST its own method. */
const isAction = ({ entityTypes, headers, method }: Request) =>
  method === "POST" && !entityTypes && !headers["x-http-method"];

const isAbort = (answer: Answer) => failures.isFailure(answer) && answer.message === failures.ABORTED;

const isEmptyResult = (data: Value, { statusCode }: Response) => data === undefined && Number(statusCode) === 200;

const hasEnded = (element?: Travelling) => [element ?? []].flat().every(({ response }) => response);

/** Whoever has submitted the `$batch` looks here for what has failed, also for want of a full answer. */
function markFailures(elements: Travelling[], answers: BatchAnswer[]): void {
  for (const [position, element] of elements.entries()) {
    const failure = [element]
      .flat()
      .flatMap(({ response }) => response ?? [])
      .find(failures.isFailure);
    if (failure) answers[position] = { ...answers[position], message: failure.message };
  }
}

/** A request that the `$batch` has no answer for has failed. */
function matchAnswers(elements: Travelling[], answers: BatchAnswer[]): [QueuedRequest, Answer][] {
  return elements.flatMap((element, position) => {
    const answer: Value = answers[position];
    return [element].flat().map((entry, index): [QueuedRequest, Answer] => {
      const isForAll = !Array.isArray(element) || (answer && failures.isFailure(answer));
      return [entry, (isForAll ? answer : answer?.__changeResponses?.[index]) ?? { message: NO_RESULT }];
    });
  });
}

/**
 * The requests of a change set have names: by these the service tells which one it has refused, and what is created below a
 * new entity, such as an order's first item, tells where it belongs.
 */
function nameEach(requests: Request[]): void {
  for (const request of requests)
    Object.assign(request, { contentId: undefined, referringUri: undefined, _changeSet: undefined });
  if (requests.length < 2) return;
  for (const [index, request] of requests.entries()) {
    request._changeSet = requests;
    request.contentId = String(index + 1);
    if (!request.key || request.method !== "POST") continue;
    const start = `${request.key}/`;
    for (const below of requests.slice(index + 1)) {
      if (below.requestUri.startsWith(start))
        below.referringUri = `$${request.contentId}/${below.requestUri.slice(start.length)}`;
    }
  }
}
