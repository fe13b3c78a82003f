import isSet from "vek/ui/comp/metadata/isSet";
import { expect, test } from "vitest";

test.each([
  [undefined, false],
  [{}, true],
  [{ Bool: "true" }, true],
  [{ Bool: "X" }, true],
  [{ Bool: "False" }, false],
  [{ Bool: "" }, false],
  [{ Bool: " " }, false],
])("an action with the annotation %o is critical: %s", (tag, expected) => {
  expect(isSet(tag)).toBe(expected);
});
