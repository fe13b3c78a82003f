import conversion from "../../type/conversion";
import headerOf from "./headerOf";
import type { BatchAnswer, Failure, ODataResponse, RequestError } from "./records";

/** The ways in which a request fails. */
const failures = {
  ABORTED: "Request aborted",
  REFUSED: "HTTP request failed",

  isFailure: (answer: BatchAnswer): answer is Failure => "message" in answer,

  isSuccess: ({ statusCode }: ODataResponse): boolean => Number(statusCode) >= 200 && Number(statusCode) < 300,

  /** Whether a sign-on page, or whoever else lets nobody in without a session, has answered in the service's place. */
  isWithoutSession({ statusCode, headers, isPart }: Partial<ODataResponse>): boolean {
    const isPage = Number(statusCode) === 200 && headerOf("Content-Type", headers)?.includes("html");
    return !isPart && (Number(statusCode) === 401 || !!isPage);
  },

  /** For the log: without the status, an ended session and a server that is down look the same. */
  toText({ message, response }: Failure): string {
    return response ? `${message}: ${response.statusCode} ${response.statusText}` : message;
  },

  toError({ message, response, isOfBatch }: Failure): RequestError {
    if (!response) return { message };
    const { statusCode, statusText, headers, body } = response;
    const isWithoutSession = failures.isWithoutSession(response);
    return {
      ...{ message, statusCode, statusText, headers, responseText: body },
      ...(isOfBatch && { isOfBatch }),
      ...(isWithoutSession && { isWithoutSession }),
    };
  },

  /** As a service would refuse what replaces something unseen. */
  conflictError(text?: string): RequestError {
    const message = text || conversion.text("MODEL_CHANGED_BY_OTHERS");
    return {
      ...{ message, statusCode: 412, statusText: "Precondition Failed" },
      headers: { "Content-Type": "application/json" },
      responseText: JSON.stringify({ error: { code: "", message: { value: message } } }),
    };
  },

  abortError: (): RequestError => ({
    message: failures.ABORTED,
    statusCode: 0,
    statusText: "abort",
    headers: {},
    responseText: "",
  }),
};

export default failures;
