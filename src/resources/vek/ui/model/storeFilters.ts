import Filter from "./Filter";
import FilterType from "./FilterType";
import toList from "./toList";
import type { Filters } from "./types";

interface Filtered {
  aFilters: Filter[];
  aApplicationFilters: Filter[];
}

/** Replaces a client binding's filters of one type; without a type, all of them. Gives the union. */
export default function storeFilters(binding: Filtered, filters: Filters, type?: string): Filter[] {
  if (type === FilterType.Application) {
    binding.aApplicationFilters = toList(filters, Filter);
  } else {
    binding.aFilters = toList(filters, Filter);
    if (type !== FilterType.Control) binding.aApplicationFilters = [];
  }
  return [...binding.aFilters, ...binding.aApplicationFilters];
}
