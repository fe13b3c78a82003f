/*
 * Asks a web service for suggestions and hands them to the caller's callback. `suggest` fills the
 * search text into the configured address, sends the request and reads the answer as XML or JSON,
 * as `suggestType` says. The callback runs later, and only when the request succeeds.
 */
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import jQuery from "vek/ui/thirdparty/jquery";
import encoder from "vek.util.encoder";
import log from "vek.util.log";
import SearchProvider, { type SuggestCallback } from "./SearchProvider";

interface OpenSearchProvider extends Declared<typeof OpenSearchProvider> {}

/** Gets suggestions from a service that speaks OpenSearch. */
const OpenSearchProvider = defineClass("vek.ui.core.search.OpenSearchProvider").extends(
  SearchProvider,
  {
    library: "vek.ui.core",
    properties: {
      /** "{searchTerms}" in it stands for the search text. */
      suggestUrl: { type: "vek.ui.core.URI", group: "Misc", defaultValue: null },
      /** "xml"; anything else means JSON. */
      suggestType: { type: "string", group: "Misc", defaultValue: "json" },
    },
  },
  {
    suggest(value: string, callback: SuggestCallback): void {
      // Without an address the method ends here, and the callback is not called. The text is
      // encoded so that a character such as "&" in it does not start another URL parameter.
      const url = this.getSuggestUrl()?.replace("{searchTerms}", encoder.encodeURL(value));
      if (!url) return;
      const isXml = this.getSuggestType().toLowerCase() === "xml";
      jQuery.ajax({
        url,
        dataType: isXml ? "xml" : "json",
        // A JSON answer is an array with the search text first and the list of suggestions second:
        // from `["vi", ["Vienna", "Vietnam"]]` the callback gets `["Vienna", "Vietnam"]`.
        success: (answer) => callback(value, isXml ? textsOf(answer) : answer[1]),
        error: (request, status) =>
          log.fatal(`The following problem occurred: ${status}`, `${request.responseText},${request.status}`),
      });
    },
  },
);

const textsOf = (answer: Document) => [...answer.querySelectorAll("Text")].map((text) => text.textContent ?? "");

declare global {
  interface VekTypes {
    "vek.ui.core.search.OpenSearchProvider": OpenSearchProvider;
  }
}

export default OpenSearchProvider;
