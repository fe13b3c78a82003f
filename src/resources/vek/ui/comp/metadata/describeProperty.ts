/*
 * Boils the raw metadata of one property, attributes and annotations alike, down to a flat
 * description with a ready type object. The Edm type picks the kind and the type class from a
 * table, attributes become the constraints of a new instance, and annotations become flags and
 * paths. Nothing is kept between calls, so each call makes its own type object.
 */
import type { Property } from "vek/ui/model/odata/metadata/schema";
import BooleanType from "vek/ui/model/odata/type/Boolean";
import Byte from "vek/ui/model/odata/type/Byte";
import DateTime from "vek/ui/model/odata/type/DateTime";
import DateTimeOffset from "vek/ui/model/odata/type/DateTimeOffset";
import Decimal from "vek/ui/model/odata/type/Decimal";
import Double from "vek/ui/model/odata/type/Double";
import Guid from "vek/ui/model/odata/type/Guid";
import Int16 from "vek/ui/model/odata/type/Int16";
import Int32 from "vek/ui/model/odata/type/Int32";
import Int64 from "vek/ui/model/odata/type/Int64";
import SByte from "vek/ui/model/odata/type/SByte";
import Single from "vek/ui/model/odata/type/Single";
import StringType from "vek/ui/model/odata/type/String";
import Time from "vek/ui/model/odata/type/Time";
import type SimpleType from "vek/ui/model/SimpleType";
import type { Values } from "vek/ui/model/types";
import isSet from "./isSet";
import valueListOf, { type ValueList } from "./valueListOf";

export type Kind = "text" | "number" | "boolean" | "date" | "dateTime" | "time";

/** What the metadata and the annotations say about one property or parameter. */
export interface Description {
  name: string;
  label: string;
  edmType: string;
  kind: Kind;
  type: SimpleType;
  /**
   * Zero stands for no limit: a missing length or one such as "Max" parses to NaN, and the type
   * then gets no such constraint.
   */
  maxLength: number;
  isMandatory: boolean;
  /**
   * For an Edm.String with nullable "false" this is false, although its type is built to accept
   * null.
   */
  isNullable: boolean;
  isReadOnly: boolean;
  /** Only a new record takes a value. */
  isFixed: boolean;
  /**
   * Stays false where a path decides, even though the annotation is there; hiddenPath then holds
   * that path.
   */
  isHidden: boolean;
  /** Where each record says so by itself. */
  controlPath?: string;
  hiddenPath?: string;
  isMultiLine: boolean;
  unitPath?: string;
  valueList?: ValueList;
}

type TypeClass = new (formatOptions: Values | null, constraints: Values) => SimpleType;

const COMMON = "com.vek.vocabularies.Common.v1";
const MEASURES = "Org.OData.Measures.V1";
/**
 * A type without an entry, Edm.String among them, is handled as text.
 */
const TYPES: Record<string, [Kind, TypeClass] | undefined> = {
  "Edm.Boolean": ["boolean", BooleanType],
  "Edm.Byte": ["number", Byte],
  "Edm.DateTime": ["dateTime", DateTime],
  "Edm.DateTimeOffset": ["dateTime", DateTimeOffset],
  "Edm.Decimal": ["number", Decimal],
  "Edm.Double": ["number", Double],
  "Edm.Guid": ["text", Guid],
  "Edm.Int16": ["number", Int16],
  "Edm.Int32": ["number", Int32],
  "Edm.Int64": ["number", Int64],
  "Edm.SByte": ["number", SByte],
  "Edm.Single": ["number", Single],
  "Edm.Time": ["time", Time],
};

export default function describeProperty(property: Property): Description {
  const [kind, Type] = TYPES[property.type] ?? ["text", StringType];
  // An Edm.DateTimeOffset with the same display format stays a "dateTime".
  const isDay = property.type === "Edm.DateTime" && property["vek:display-format"] === "Date";
  const maxLength = Number.parseInt(property.maxLength, 10) || 0;
  // The empty default lets the endsWith tests below run when there is no annotation.
  const { EnumMember: control = "", Path: controlPath } = property[`${COMMON}.FieldControl`] ?? {};
  const hidden = property["com.vek.vocabularies.UI.v1.Hidden"];
  // Spreading 0 or false adds no key. An Edm.Decimal with precision "10" and no scale gives {
  // precision: 10, scale: "variable", nullable: true }, while scale "0" is a non-empty text and so
  // gives 0.
  const constraints = {
    ...(maxLength && { maxLength }),
    ...(property.type === "Edm.Decimal" && {
      precision: property.precision && Number(property.precision),
      scale: property.scale ? Number(property.scale) : "variable",
    }),
    ...(isDay && { displayFormat: "Date" }),
    // An empty text is a value; other types have none for an empty field.
    nullable: property.type === "Edm.String" || property.nullable !== "false",
  };
  // With updatable "false" and creatable "true", isFixed is true and isReadOnly false, unless an
  // annotation closes the field; without creatable, both are true. For unitPath a currency goes
  // before a unit, and both before the plain attribute.
  return {
    name: property.name,
    label: property[`${COMMON}.Label`]?.String ?? property["vek:label"] ?? property.name,
    edmType: property.type,
    kind: isDay ? "date" : kind,
    type: new Type(null, constraints),
    maxLength,
    isMandatory: control.endsWith("/Mandatory"),
    isNullable: property.nullable !== "false",
    isReadOnly:
      control.endsWith("/ReadOnly") ||
      isSet(property["Org.OData.Core.V1.Computed"]) ||
      (property["vek:updatable"] === "false" && property["vek:creatable"] !== "true"),
    isFixed: isSet(property["Org.OData.Core.V1.Immutable"]) || property["vek:updatable"] === "false",
    isHidden: isSet(hidden) && !hidden?.Path,
    controlPath,
    hiddenPath: hidden?.Path,
    isMultiLine: isSet(property["com.vek.vocabularies.UI.v1.MultiLineText"]),
    unitPath: (property[`${MEASURES}.ISOCurrency`] ?? property[`${MEASURES}.Unit`])?.Path ?? property["vek:unit"],
    valueList: valueListOf(property),
  };
}
