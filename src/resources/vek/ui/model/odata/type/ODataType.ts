import defineClass, { type Declared } from "vek/ui/base/defineClass";
import SimpleType from "../../SimpleType";
import conversion from "../../type/conversion";
import type { Value, Values } from "../../types";

interface ODataType extends Declared<typeof ODataType> {
  /** Made on first use, and again after the language changed. */ oFormat?: object;
}

/** The root of the OData types, whose format options and constraints are fixed when they are made. */
const ODataType = defineClass("vek.ui.model.odata.type.ODataType").extends(
  SimpleType,
  { abstract: true },
  {
    constructor: function (this: ODataType, _formatOptions?: Values | null, _constraints?: Values | null) {},

    getName(): string {
      return this.getMetadata().getName();
    },

    getInterface<This>(this: This): This {
      return this;
    },

    setConstraints(_constraints: Values): void {},

    setFormatOptions(_formatOptions: Values): void {},

    _handleLocalizationChange(): void {
      this.oFormat = undefined;
    },

    _configure(formatOptions?: Values | null, constraints?: Values | null): void {
      this.oFormatOptions = formatOptions ?? {};
      this.oConstraints = constraints ?? {};
    },

    /** Metadata and views give flags as texts. */
    _isNullable(): boolean {
      return String(this.oConstraints.nullable) !== "false";
    },

    /** Whether there is a value to check; refuses its absence where one is needed. */
    _hasValue(value: Value): boolean {
      if (value == null && !this._isNullable()) conversion.refuseValue("TYPE_VALUE_REQUIRED");
      return value != null;
    },
  },
);

declare global {
  interface VekTypes {
    "vek.ui.model.odata.type.ODataType": ODataType;
  }
}

export default ODataType;
