import { expect, test } from "vitest";
import { hoverForPointers } from "../../../tools/hover.js";

test.each([
  [".a:hover{b:c}.d{e:f}", "@media (hover:hover){.a:hover{b:c}}.d{e:f}"],
  [".a:is(.b,.c):hover,.d{e:f}", "@media (hover:hover){.a:is(.b,.c):hover{e:f}}.d{e:f}"],
  [".a{b:c;&:hover{d:e}}", ".a{b:c;@media (hover:hover){&:hover{d:e}}}"],
  [".a:not(:hover,.b),.c:is(:hover,:has(.d:hover)){e:f}", ".a:not(:hover,.b),.c:is(:hover,:has(.d:hover)){e:f}"],
])("what a finger has touched doesn't stay in the look of %s", (css, expected) => {
  expect(hoverForPointers(css)).toBe(expected);
});
