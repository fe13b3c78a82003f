import type Binding from "vek/ui/model/Binding";
import Filter, { type ShownValue } from "vek/ui/model/Filter";
import ParseException from "vek/ui/model/ParseException";
import searchFilter from "./searchFilter";

/**
 * The filter for entries that show the text at any of these paths, or its words at several: "Ada Lovelace".
 * @param shown What people see of an entry's values. A service can't be asked for it.
 */
export default function searchAmong(
  binding: Binding,
  paths: readonly string[],
  text: string,
  shown?: ShownValue,
): Filter {
  const words = paths.length > 1 ? text.trim().split(/\s+/) : [];
  const whole = searchAt(binding, paths, text, shown);
  if (words.length < 2) return whole;
  const each = words.map((word) => searchAt(binding, paths, word, shown));
  return new Filter([whole, new Filter(each, true)], false);
}

function searchAt(binding: Binding, paths: readonly string[], text: string, shown?: ShownValue): Filter {
  const filters = paths.map((path) => {
    try {
      return searchFilter(binding, path, text, shown);
    } catch (refusal) {
      if (!(refusal instanceof ParseException)) throw refusal;
      // No value of that type reads so: nothing is to be found there.
      return new Filter([new Filter(path, "EQ", null), new Filter(path, "NE", null)], true);
    }
  });
  return new Filter(filters, false);
}
