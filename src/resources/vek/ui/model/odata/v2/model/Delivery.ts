import isolate from "vek/ui/util/isolate";
import type { ChangedKeys } from "../../../Model";
import type { Value } from "../../../types";
import failures from "../../client/failures";
import headerOf from "../../client/headerOf";
import type { Answer, BatchAnswer, Failure, Handle } from "../../client/records";
import type ODataModel from "../ODataModel";
import readingBinding from "../readingBinding";
import type Chronicle from "./Chronicle";
import type Endpoint from "./Endpoint";
import isAction from "./isAction";
import Omissions from "./Omissions";
import type Outcomes from "./Outcomes";
import type { OnError, OnSuccess, QueuedRequest, Request, Response, Travelling } from "./records";
import type Sending from "./Sending";

const NO_RESULT = "Response did not contain a valid OData result";
const NO_BATCH_RESULT = "Response did not contain a valid OData batch result";

/** Sends requests, alone or as a `$batch`, and sees to it that each caller hears of exactly one outcome. */
export default class Delivery {
  constructor(
    private readonly model: ODataModel,
    private readonly endpoint: Endpoint,
    private readonly outcomes: Outcomes,
    private readonly chronicle: Chronicle,
    private readonly sending: Sending,
  ) {}

  alone(entry: QueuedRequest): Handle {
    const { request, parts } = entry;
    const [read, changed, types]: ChangedKeys[] = [{}, {}, {}];

    const deliver: OnSuccess = (data, response) => {
      for (const { request: own, fnSuccess, fnError } of parts) {
        isolate(() => (own._aborted ? this.outcomes.aborted(own, response, fnError) : fnSuccess?.(data, response)));
      }
      if (request.requestUri.includes("$count")) return;
      const update = () => this.tellOfAnswer(request, { ...read, ...changed });
      if (!this.model.bRefreshAfterChange) {
        this.model._catchUp(changed, {}, update, request._journey);
        return;
      }
      update();
      if (request.method !== "GET") this.model._refresh(false, undefined, changed, types);
    };
    const fail = (failure: Failure) => {
      this.failAll([entry], failure);
      this.sending.pump();
    };
    const succeed: OnSuccess = (data, response) => {
      if (isEmptyResult(data, response) && !Omissions.isBare(request, response))
        return fail({ message: NO_RESULT, response });
      entry.response = response;
      this.sending.take([entry]);
      if (request.method !== "GET") this.chronicle.confirm(request._journey);
      if (!this.outcomes.succeeded(request, response, deliver, read, changed, types)) {
        entry.response = { message: NO_RESULT, response };
        for (const { fnError } of parts) fnError?.(failures.toError(entry.response));
      }
      this.sending.pump();
      this.endpoint.takeSessionId(headerOf("vek-contextid", response.headers));
    };

    request.eventInfo = { requests: parts, batch: false };
    return this.model._submitRequest(request, succeed, fail);
  }

  /** After a burst of changes each has an answer, and hardly any binding reads the entity that it is about. */
  private tellOfAnswer(request: Request, changedKeys: ChangedKeys): void {
    if (request.method === "GET" || isAction(request)) this.model.checkUpdate(false, false, changedKeys);
    else this.model._checkReaders([readingBinding, ...Object.keys(changedKeys)], changedKeys);
  }

  asBatch(request: Request, elements: Travelling[], success?: OnSuccess, error?: OnError): Handle {
    const fail = (failure: Failure) => {
      this.failAll(elements.flat(), { ...failure, isOfBatch: true });
      if (failure.message === failures.ABORTED) this.outcomes.aborted(request, failure, error, true, elements);
      else this.outcomes.failed(request, failure, error, true, elements);
      this.sending.pump();
    };
    const succeed: OnSuccess = (data, response) => {
      // Services answer by 200 or 202. Without a body nobody knows what they have carried out.
      if (data === undefined) return fail({ message: NO_BATCH_RESULT, response });
      const [read, changed, types]: ChangedKeys[] = [{}, {}, {}];
      const answers: BatchAnswer[] = data.__batchResponses;
      const answered = matchAnswers(elements, answers);
      const isStored = ([{ request: own }, answer]: [QueuedRequest, Answer]) =>
        own.method !== "GET" && !failures.isFailure(answer);
      const stored = answered.find(isStored)?.[0].request;
      const change = answered.find(([{ request: own }]) => own.method !== "GET")?.[0].request;
      for (const [entry, answer] of answered) entry.response = answer;
      this.sending.take(elements);
      // What is read behind changes knows of them, and of their refusal.
      this.chronicle.confirm(change?._journey);
      for (const [entry, answer] of answered) {
        for (const { request: own, fnSuccess, fnError } of entry.parts) {
          isolate(() => {
            if (own._aborted) this.outcomes.aborted(own, answer, fnError);
            else if (failures.isFailure(answer)) this.outcomes.failed(own, answer, fnError);
            else if (!this.outcomes.succeeded(own, answer, fnSuccess, read, changed, types)) {
              entry.response = { message: NO_RESULT, response: answer };
              fnError?.(failures.toError(entry.response));
            }
          });
        }
      }
      markFailures(elements, answers);
      const update = () => this.model.checkUpdate(false, false, { ...read, ...changed });
      this.model._catchUp(changed, types, update, stored?._journey);
      this.outcomes.succeeded(request, response, success, read, changed, types, true, elements);
      this.sending.pump();
      this.endpoint.takeSessionId(headerOf("vek-contextid", response.headers));
    };

    request.eventInfo = { requests: elements, batch: true };
    return this.model._submitRequest(request, succeed, fail);
  }

  private failAll(entries: QueuedRequest[], failure: Failure): void {
    for (const entry of entries) entry.response = failure;
    this.sending.take(entries);
    for (const { request, fnError } of entries.flatMap((entry) => entry.parts)) {
      const isAborted = failure.message === failures.ABORTED || request._aborted;
      isolate(() => this.outcomes[isAborted ? "aborted" : "failed"](request, failure, fnError));
    }
    // No data has changed, but data states have, and some callers wait for the next check.
    this.model.checkUpdate(false, true, {});
  }
}

const isEmptyResult = (data: Value, { statusCode }: Response) => data === undefined && Number(statusCode) === 200;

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
