import { expect, test } from "vitest";
import latinDigits from "../../../../../../src/resources/vek/ui/core/format/latinDigits";

test("the digits of every script that the browser writes numbers in are read, and nothing else", () => {
  const scripts = Intl.supportedValuesOf("numberingSystem").filter((system) => system !== "hanidec");
  const written = scripts.map((system) =>
    new Intl.NumberFormat(`en-u-nu-${system}`, { useGrouping: false }).format(1_234_567_890),
  );
  expect(scripts.filter((_, index) => latinDigits(written[index]) !== "1234567890")).toEqual([]);
  expect(latinDigits("۱۴۰۵/۰۲/۱۳ ½ m² Ⅳ")).toBe("1405/02/13 ½ m² Ⅳ");
});
