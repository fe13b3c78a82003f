/*
 * Shows identifiers unchanged, and brings typed ones into the grouped upper-case form before
 * validateValue checks them. Parsing does not refuse malformed input itself; that is left to the
 * check.
 */
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import conversion from "../../type/conversion";
import type { Value, Values } from "../../types";
import ODataType from "./ODataType";

interface Guid extends Declared<typeof Guid> {}

/** Edm.Guid. */
const Guid = defineClass("vek.ui.model.odata.type.Guid").extends(
  ODataType,
  {},
  {
    constructor: function (this: Guid, formatOptions?: Values | null, constraints?: Values | null) {
      ODataType.call(this);
      this._configure(formatOptions, constraints);
    },

    formatValue(value: Value, internalType?: string): Value {
      if (value == null) return null;
      return conversion.format(this, internalType, { any: () => value, string: () => value });
    },

    parseValue(value: Value, internalType?: string): Value {
      // An empty text means no value, so whether it is accepted depends on `nullable`.
      if (!value) return null;
      return conversion.parse(this, internalType, {
        // "00112233445566778899aabbccddeeff" becomes "00112233-4455-6677-8899-AABBCCDDEEFF". The
        // last group takes whatever remains, so surplus characters are kept and fail the check; a
        // text too short to be grouped stays without hyphens and fails too.
        string: () =>
          value
            .replace(/[\s-]/g, "")
            .toUpperCase()
            .replace(/^(.{8})(.{4})(.{4})(.{4})(.+)$/, "$1-$2-$3-$4-$5"),
      });
    },

    validateValue(value: Value): void {
      if (this._hasValue(value) && !/^[\da-f]{8}(-[\da-f]{4}){3}-[\da-f]{12}$/i.test(value))
        conversion.refuseValue("TYPE_GUID_INVALID");
    },
  },
);

declare global {
  interface VekTypes {
    "vek.ui.model.odata.type.Guid": Guid;
  }
}

export default Guid;
