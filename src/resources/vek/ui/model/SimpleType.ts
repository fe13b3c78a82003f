import defineClass, { type Declared } from "vek/ui/base/defineClass";
import Type from "./Type";
import findUnknownConstraint from "./type/findUnknownConstraint";
import findUnknownOption from "./type/findUnknownOption";
import type { Value, Values } from "./types";

interface SimpleType extends Declared<typeof SimpleType> {
  oFormatOptions: Values;
  oConstraints: Values;
  /** Gives the model value in the form of the property's type; throws a `FormatException`. */
  formatValue(value: Value, internalType?: string): Value;
  /** Gives the model value for what the property holds; throws a `ParseException`. */
  parseValue(
    value: Value,
    internalType?: string,
    currentValues?: Value[],
    /** Of a composite binding's parts. */
    partTypes?: (SimpleType | null | undefined)[],
  ): Value;
  /** Throws a `ValidateException` when the model value breaks a constraint. */
  validateValue(value: Value): void;
  _handleLocalizationChange?(): void;
}

/** A type that formats, parses and validates one value. */
const SimpleType = defineClass("vek.ui.model.SimpleType").extends(
  Type,
  {
    abstract: true,
    publicMethods: ["setConstraints", "setFormatOptions", "formatValue", "parseValue", "validateValue"],
  },
  {
    constructor: function (this: SimpleType, formatOptions?: Values | null, constraints?: Values | null) {
      Type.call(this);
      this.setFormatOptions(formatOptions ?? {});
      this.setConstraints(constraints ?? {});
      this.sName = "SimpleType";
    },

    setFormatOptions(formatOptions: Values): void {
      this.oFormatOptions = formatOptions;
    },

    setConstraints(constraints: Values): void {
      this.oConstraints = constraints;
    },

    /** What keeps the given constraints and format options from having an effect. */
    _findFault(constraints?: Values, formatOptions?: Values): string | undefined {
      const name = this.getMetadata().getName();
      const constraint = findUnknownConstraint(name, constraints ?? {});
      if (constraint) return `${name} has no constraint "${constraint}"`;
      const option = findUnknownOption(name, formatOptions ?? {});
      return option && `${name} has no format option "${option}"`;
    },
  },
);

declare global {
  interface VekTypes {
    "vek.ui.model.SimpleType": SimpleType;
  }
}

export default SimpleType;
