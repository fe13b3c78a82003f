import pageWindow from "vek/chart/control/pageWindow";
import { expect, test } from "vitest";

test.each([
  [2750, 0, { page: 0, start: 0, length: 500, offset: 0 }],
  [2750, 0.5, { page: 2, start: 500, length: 1000, offset: 0.75 }],
  [2750, 1, { page: 4, start: 1500, length: 1250, offset: 1 }],
  [1001, 0.9, { page: 1, start: 0, length: 1001, offset: expect.closeTo(400.9 / 501) }],
  [1500, 0.33333333333333326, { page: 1, start: 0, length: 1000, offset: expect.closeTo(0) }],
])("of %i records, the window at %f", (total, position, expected) => {
  expect(pageWindow(total, position)).toEqual(expected);
});
