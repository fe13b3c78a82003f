/*
 * Sets the contract for sources of suggestions: `suggest` takes a text and a callback for the
 * results. The version here only logs a warning and never calls back, so a subclass such as
 * OpenSearchProvider has to override it.
 */
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import log from "vek.util.log";
import Element from "../Element";

/**
 * The searched text comes back with its suggestions, so that a receiver can tell which request an
 * answer belongs to.
 */
export type SuggestCallback = (value: string, suggestions: string[]) => void;

interface SearchProvider extends Declared<typeof SearchProvider> {}

/** Base class of the sources of suggestions for a search field. */
const SearchProvider = defineClass("vek.ui.core.search.SearchProvider").extends(
  Element,
  { library: "vek.ui.core", properties: { icon: { type: "string", group: "Misc", defaultValue: null } } },
  {
    suggest(_value: string, _callback: SuggestCallback): void {
      log.warning(
        "vek.ui.core.search.SearchProvider is the abstract base class for all SearchProviders. Do not create instances of this class, but use a concrete sub class instead.",
      );
    },
  },
);

declare global {
  interface VekTypes {
    "vek.ui.core.search.SearchProvider": SearchProvider;
  }
}

export default SearchProvider;
