import TableContent from "vek/rules/ui/table/TableContent";
import { expect, test } from "vitest";

/** Headers, then rows: "a b | 1 2 | 3 4". A "-" is an empty cell, and "a:=" a condition with its operator. */
function read(text: string) {
  const [heads, ...rows] = text.split("|").map((part) => part.trim().split(" "));
  return new TableContent(
    heads.map((head) => ({ name: head.split(":")[0], operator: head.split(":")[1] ?? "" })),
    rows.map((cells) => cells.map((cell) => (cell === "-" ? "" : cell))),
  );
}

test.each([
  ["a row comes first", "a b | 1 2 | 3 4", "a b | x x | 1 2 | 3 4", [2, 3], [1, 2]],
  ["a row goes", "a | 1 | 2 | 3", "a | 1 | 3", [1, 0, 2], [1]],
  ["a row is edited, and another goes", "a b | 1 2 | 3 4 | 5 6 | 7 8", "a b | 1 2 | 3 x | 5 6", [1, 2, 3, 0], [1, 2]],
  ["a row goes, and another comes there", "a b | 1 2 | 3 4 | 5 6", "a b | 1 2 | 7 8 | 5 6", [1, 0, 3], [1, 2]],
  ["one goes, and another comes beside it", "a b | 1 2 | 3 4 | 5 6", "a b | 7 8 | 1 x | 5 6", [2, 0, 3], [1, 2]],
  [
    "a filled row goes, an empty one comes",
    "a b c d | 1 - - 2 | 3 - - 4",
    "a b c d | - - - - | 3 - - 4",
    [0, 2],
    [1, 2],
  ],
  ["a new row gets its first text", "a b c | - - - | 1 2 3", "a b c | x - - | 1 2 3", [1, 2], [1, 2]],
  ["among equal rows one comes", "a | 1 | 1 | 2", "a | 1 | 1 | 1 | 2", [0, 0, 4], [1]],
  ["equal rows stay, and another comes", "a | 1 | 1 | 2", "a | 1 | 1 | 3 | 2", [1, 2, 4], [1]],
  ["a column comes, and a row", "a b | 1 2 | 3 4", "a c b | x x x | 1 x 2 | 3 x 4", [2, 3], [1, 3]],
  ["a header is edited, a column goes", "a b c | 1 2 3", "x c | 1 3", [1], [0, 0, 2]],
  ["an operator is edited", "a:= b | - 2 | 3 4", "a:!= b | - 2 | 3 4", [1, 2], [1, 2]],
  ["a condition is edited", "a:= b | 1 2 | 3 4", "x:= b | 1 2 | 3 4", [1, 2], [1, 2]],
  ["a condition makes way for another", "a:= b | - 2 | - 4", "x:= b | - 2 | - 4", [1, 2], [0, 2]],
])("where rows and columns are after %s", (_, before, after, rows, columns) => {
  const { row, column } = read(before).follow(read(after));
  expect([rows.map((_, at) => row(at + 1)), columns.map((_, at) => column(at + 1))]).toEqual([rows, columns]);
});
