import type ListItemBase from "../ListItemBase";
import type Table from "../Table";

/** The table that holds a row. A list with columns has become one, and lists need not load the class to ask. */
export default function tableOf(row: ListItemBase): Table | undefined {
  const list = row.getList();
  return list && "getColSpan" in list ? (list as Table) : undefined;
}
