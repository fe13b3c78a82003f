/*
 * Narrows Double to fewer digits by adding a precision to the format options; a precision in the
 * user's own format options replaces it.
 */
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import Double from "./Double";
import type { NumberForm } from "./NumberBase";

interface Single extends Declared<typeof Single> {}

/** Edm.Single, of which seven digits are significant. */
const Single = defineClass("vek.ui.model.odata.type.Single").extends(
  Double,
  {},
  {
    _describe: (): NumberForm => ({ kind: "float", options: { precision: 7 } }),
  },
);

declare global {
  interface VekTypes {
    "vek.ui.model.odata.type.Single": Single;
  }
}

export default Single;
