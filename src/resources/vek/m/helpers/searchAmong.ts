import type Binding from "vek/ui/model/Binding";
import Filter from "vek/ui/model/Filter";
import ParseException from "vek/ui/model/ParseException";
import searchFilter from "./searchFilter";

/** The filter for entries that show the text at any of these paths, or its words at several: "Ada Lovelace". */
export default function searchAmong(binding: Binding, paths: readonly string[], text: string): Filter {
  const words = paths.length > 1 ? text.trim().split(/\s+/) : [];
  const whole = searchAt(binding, paths, text);
  if (words.length < 2) return whole;
  const each = words.map((word) => searchAt(binding, paths, word));
  return new Filter([whole, new Filter(each, true)], false);
}

function searchAt(binding: Binding, paths: readonly string[], text: string): Filter {
  const filters = paths.map((path) => {
    try {
      return searchFilter(binding, path, text);
    } catch (refusal) {
      if (!(refusal instanceof ParseException)) throw refusal;
      // No value of that type reads so: nothing is to be found there.
      return new Filter([new Filter(path, "EQ", null), new Filter(path, "NE", null)], true);
    }
  });
  return new Filter(filters, false);
}
