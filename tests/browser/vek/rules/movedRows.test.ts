import TableContent from "vek/rules/ui/table/TableContent";
import { expect, test } from "vitest";

const table = (...rows: string[]) =>
  new TableContent(
    ["weight", "urgent", "carrier", "insured"].map((name) => ({ name, operator: "" })),
    rows.map((row) => row.split(",")),
  );

test.each([
  ["a new row that others have filled, below another new one", ["5,,,"], ["7,,,", "5,true,'Van',"], [2]],
  ["a blank row that has been filled, by its neighbours", ["9,1,1,1", ",,,"], [",,,", "9,1,1,2", ",3,,"], [2, 3]],
  ["a blank row above which one has gone", ["7,,,", ",,,"], [",,,"], [0, 1]],
  ["no row that others have put in the place of one", ["9,1,1,1", "5,,,"], ["9,1,1,1", "7,,,"], [1, 0]],
])("Edits find %s.", (_what, before, after, places) => {
  const { row } = table(...before).follow(table(...after));
  expect(before.map((_, at) => row(at + 1))).toEqual(places);
});
