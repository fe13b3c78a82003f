import readBlock from "vek/rules/ui/table/readBlock";
import { expect, test } from "vitest";

test.each([
  [
    "1\t2\r\n3\t\r\n",
    "",
    [
      ["1", "2"],
      ["3", ""],
    ],
  ],
  ['"a ""b""\nc"\t\'d\'', "", [['a "b"\nc', "'d'"]]],
  ["1\n2\n", "<table><tr><td>1</td></tr></table>", [["1"], ["2"]]],
  ["price > 1\nand sold", "<pre>price</pre>", undefined],
  ["1\n", "<table><tr><td>1</td></tr></table>", [["1"]]],
])("cells of %j", (plain, html, expected) => {
  expect(readBlock({ getData: (type) => (type === "text/html" ? html : plain) })).toEqual(expected);
});
