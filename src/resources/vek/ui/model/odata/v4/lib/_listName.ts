import type { Value } from "../../../types";

/** By which a record holds a list. Two forms may show the same order, each with other items or in another order. */
export default function listName(path: string, options?: Value): string {
  const { $filter = "", $orderby = "" } = options ?? {};
  return $filter || $orderby ? `${path}?${encodeURIComponent(`${$filter};${$orderby}`)}` : path;
}
