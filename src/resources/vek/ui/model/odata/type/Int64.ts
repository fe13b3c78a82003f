/*
 * Gives Int the 64-bit signed range and switches the inherited parsing and checking to texts.
 */
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import Int from "./Int";
import type { NumberForm } from "./NumberBase";

/**
 * These bounds are texts because a number would round 9223372036854775807 up to
 * 9223372036854775808.
 */
const RANGE = { minimum: "-9223372036854775808", maximum: "9223372036854775807" };

interface Int64 extends Declared<typeof Int64> {}

/** Edm.Int64, held as a text. */
const Int64 = defineClass("vek.ui.model.odata.type.Int64").extends(
  Int,
  {},
  {
    getRange: () => RANGE,

    _describe: (): NumberForm => ({ kind: "integer", isText: true }),
  },
);

declare global {
  interface VekTypes {
    "vek.ui.model.odata.type.Int64": Int64;
  }
}

export default Int64;
