import type { Values } from "../../../types";
import failures from "../../client/failures";
import type { Answer, RequestError } from "../../client/records";
import type ODataModel from "../ODataModel";
import type { Request, Travelling } from "./records";

/** Tells the listeners of each caller's request, and of each `$batch`, when it leaves and when it ends. */
const requestEvents = {
  /** Once for a request, however often it is sent. */
  fireSent(model: ODataModel, request: Request): void {
    const { eventInfo } = request;
    delete request.eventInfo;
    if (!eventInfo || model.bDestroyed) return;
    for (const element of eventInfo.requests.flat()) {
      for (const _caller of "parts" in element ? element.parts : [element]) {
        model.fireRequestSent(requestEvents.infoOf(element.request));
      }
    }
    if (eventInfo.batch) {
      model.fireBatchRequestSent(requestEvents.infoOf(request, undefined, eventInfo.requests as Travelling[]));
    }
  },

  fireCompleted(model: ODataModel, info: Values, isBatch?: boolean): void {
    if (isBatch) model.fireBatchRequestCompleted(info);
    else model.fireRequestCompleted(info);
  },

  /** A `$batch` has no id of its own and goes by that of its last request. */
  infoOf(request: Request, answer?: Answer | RequestError, elements?: Travelling[]): Values {
    const entries = elements?.flat();
    const requests = entries?.map(({ request: part, response }) =>
      describe(part, response && part._aborted ? failures.abortError() : response),
    );
    return {
      ...describe(request, answer),
      async: request.async,
      ...(requests && { requests }),
      ID: request.requestID ?? entries?.at(-1)?.request.requestID,
    };
  },
};

function describe({ requestUri: url, method, headers }: Request, answer?: Answer | RequestError): Values {
  const sent = { url, method, headers };
  if (!answer) return sent;
  if ("message" in answer) {
    const response = "response" in answer || "request" in answer ? failures.toError(answer) : answer;
    return { ...sent, response, success: false };
  }
  const { statusCode, statusText, body: responseText } = answer;
  return { ...sent, response: { headers: answer.headers, statusCode, statusText, responseText }, success: true };
}

export default requestEvents;
