import Configuration from "vek/ui/core/Configuration";
import OData from "../client/OData";
import type { ODataRequest, ODataResponse } from "../client/records";

export type LoadSettings = Pick<ODataRequest, "user" | "password" | "withCredentials" | "mimeType"> & {
  headers?: ODataRequest["headers"];
};

/** Fetches an XML document as text, with the HTTP client that data travels with. Rejected with the failure record. */
export default function loadDocument(url: string, settings: LoadSettings): Promise<ODataResponse> {
  const language = Configuration.current.getLanguageTag();
  const headers = { Accept: "application/xml", "Accept-Language": language, ...settings.headers };
  return new Promise((resolve, reject) => {
    OData.defaultHttpClient.request({ ...settings, requestUri: url, method: "GET", headers }, resolve, reject);
  });
}
