import type { ODataResponse } from "./records";

/** For those who wait for the answer to a change that has been carried out without one. */
const noContent: ODataResponse = { statusCode: 204, statusText: "No Content", headers: {} };

export default noContent;
