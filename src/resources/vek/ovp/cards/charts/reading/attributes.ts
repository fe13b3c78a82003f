/*
 * Small readers that take roles, paths and data points out of chart attributes. They answer
 * undefined where a part is missing, so callers can chain them without checks.
 */
import type { EntityType } from "vek/ui/model/odata/metadata/schema";
import type { Expression } from "../../annotations/vocabulary";
import type { Attribute, DataPoint } from "../types";

/** Reads the dimension and measure attributes of a chart annotation. */
const attributes = {
  /** "Column" of "UI.ChartType/Column". */
  memberOf: (value: Expression | undefined): string | undefined => value?.EnumMember?.split("/")[1],

  roleOf: (attribute: Attribute): string | undefined => attributes.memberOf(attribute.Role),

  // If an attribute has both, the dimension wins over the measure.
  pathOf: (attribute: Attribute | undefined): string | undefined =>
    (attribute?.Dimension ?? attribute?.Measure)?.PropertyPath,

  dataPointOf: (attribute: Attribute | undefined, entityType: EntityType): DataPoint | undefined =>
    entityType[attribute?.DataPoint?.AnnotationPath?.slice(1) ?? ""],

  forecastPathOf: (attribute: Attribute | undefined, entityType: EntityType): string | undefined =>
    attributes.dataPointOf(attribute, entityType)?.ForecastValue?.PropertyPath,
};

export default attributes;
