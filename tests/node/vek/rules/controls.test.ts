import { expect, test, vi } from "vitest";
import places from "../../../../src/resources/vek/rules/ui/editor/places";
import validationStatus from "../../../../src/resources/vek/rules/ui/table/validationStatus";
import Utils from "../../../../src/resources/vek/rules/ui/Utils";

test.each([
  ["age > 1 or agge > agge", 11, "agge"],
  ["a =  'it is", 3, "'it is"],
  ["a >= 1", 2, ">="],
  ["a > ", 3, undefined],
  ["a >", -1, undefined],
])("the error in %j at %i is about %j", (text, position, word) => {
  const range = places.ofError(text, position, []);
  expect(range && text.slice(range.from, range.to)).toBe(word);
});

test.each([
  ["Age > 1 or Ages < Age", 0, 0, [0, 18]],
  ["Age > 1 or Ages < Age", 21, 19, [0, 18]],
  ["Age > 1 or Ages < Age", 0, 5, []],
  ["Age > 1", 4, 4, []],
])("in %j the word between %i and %i stands at %j", (text, anchor, head, starts) => {
  expect(places.ofWord(text, { anchor, head }).map(({ from }) => from)).toEqual(starts);
});

test.each([
  ["1 < ag", "Age of the Customer", "e of the Customer", 2],
  ["1 < 2", "and", " and", 0],
  ["a is  gre", "is greater than", "ater than", 0],
])("behind %j the suggestion %j has begun", (typed, text, completion, length) => {
  expect(places.begunOf({ text, completion }, typed)).toBe(length);
});

test("Messages are sorted by their places.", () => {
  const message = (description: string, additionalInfo?: object) => ({ description, additionalInfo });
  const cell = { type: "cell", rowId: 2, colId: 3 };
  const messages = [
    ...["a", "b"].flatMap((text) => [message(text, cell), message(text, { type: "ruleResult" })]),
    message("c", { type: "column" }),
    message("d", { type: "executionContext" }),
    message("e"),
  ];
  expect(validationStatus.of({ details: [{}, { messages }] } as never)).toEqual({
    "RowId=2,ColId=3": "b",
    genericError: ["a", "b"],
    errorInColumnHeader: true,
  });
});

test("Escapes are decoded, and what only looks like one stays.", () => {
  expect(Utils.parseUTFToString("\\u00e9\\U00E9%20%u00e9 \\u12 50%")).toBe("éé é \\u12 50%");
});

test.each([
  ["Mozilla/5.0 (compatible; MSIE 10.0; Trident/6.0)", 10],
  ["Mozilla/5.0 (Trident/7.0; rv:11.0)", 11],
  ["Mozilla/5.0 (X11; rv:140.0) Firefox/140.0", false],
])("the version in %s", (userAgent, version) => {
  vi.stubGlobal("navigator", { userAgent });
  expect(Utils.msieversion()).toBe(version);
  vi.unstubAllGlobals();
});
