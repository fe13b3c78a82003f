import log from "vek.util.log";
import type { Value } from "../../types";
import type { ServiceMetadata } from "../metadata/schema";
import batchHandler from "./batchHandler";
import failures from "./failures";
import httpClient from "./httpClient";
import payloadHandler from "./payloadHandler";
import type { Failure, Handle, HttpClient, ODataRequest, ODataResponse, PayloadHandler } from "./records";

export type OnSuccess = (data: Value, response: ODataResponse) => void;
export type OnFailure = (failure: Failure) => void;

/** The OData V2 client: has a handler write the payload, an HTTP client send it, and the handler read the answer. */
const OData = {
  /** Plugins wrap this and applications replace it, through the global `OData`. */
  defaultHttpClient: httpClient,
  defaultHandler: payloadHandler,
  batchHandler,

  defaultSuccess(_data: Value, response: ODataResponse): void {
    log.debug(`OData request answered: ${response.requestUri}`);
  },

  defaultError(failure: Failure): void {
    log.error(`OData request failed: ${failures.toText(failure)}`);
  },

  request(
    request: ODataRequest,
    success?: OnSuccess | null,
    error?: OnFailure | null,
    handler?: PayloadHandler | null,
    client?: HttpClient | null,
    metadata?: ServiceMetadata,
  ): Handle {
    const format = handler ?? OData.defaultHandler;
    // An HTTP client of the application's may report an abort after the end, or twice.
    let isOver = false;
    const fail = (failure: Failure) => {
      if (isOver) return;
      isOver = true;
      (error ?? OData.defaultError)(failure);
    };
    const read = (response: ODataResponse) => {
      if (isOver) return;
      try {
        Object.assign(response, { data: format.read(response, metadata), async: request.async !== false });
      } catch (refusal) {
        return fail({ message: (refusal as Error).message, request, response });
      }
      isOver = true;
      (success ?? OData.defaultSuccess)(response.data, response);
    };

    let written: ODataRequest;
    try {
      written = { ...request, ...format.write(request, metadata) };
    } catch (refusal) {
      fail({ message: (refusal as Error).message, request });
      return { abort() {} };
    }
    return (client ?? OData.defaultHttpClient).request(written, read, fail);
  },
};

Reflect.set(globalThis, "OData", OData);

export default OData;
