// Types only: the chart annotation, and the entries of config.json.
import type { EntityType, Property } from "vek/ui/model/odata/metadata/schema";
import type { Expression, Field } from "../annotations/vocabulary";

export type Kind = "dimension" | "measure";

/** A dimension or a measure of a chart, with its role. */
export interface Attribute {
  Dimension?: Expression;
  Measure?: Expression;
  Role?: Expression;
  DataPoint?: Expression;
}

export interface Chart {
  ChartType?: Expression;
  DimensionAttributes?: Attribute[];
  MeasureAttributes?: Attribute[];
}

export interface ValueFormat {
  NumberOfFractionalDigits?: Expression;
  ScaleFactor?: Expression;
}

export interface DataPoint extends Field {
  ValueFormat?: ValueFormat;
  NumberFormat?: ValueFormat;
  ForecastValue?: Expression;
}

export type PropertyMap = Record<string, Property | undefined>;

/** What a chart is built from. */
export interface Source {
  entityType: EntityType;
  properties: PropertyMap;
  dimensions: Attribute[];
  measures: Attribute[];
}

export interface Bounds {
  min?: number;
  max?: number;
}

/** A viz property. Without a value of its own, it takes that of the entry before it. */
export interface Setting extends Bounds {
  path?: string;
  value?: unknown;
  /** "count", in a feed: the number of its names, kept within the bounds. */
  method?: string;
}

export interface FeedDefinition extends Bounds {
  uid: string;
  type?: string;
  /** Roles by precedence, with "|" between them. */
  role?: string;
  vizProperties?: Setting[];
}

export interface Section {
  type: string;
  dimensions: Bounds & { defaultRole?: string };
  measures: Bounds & { defaultRole?: string };
  properties?: { semanticColor?: boolean; semanticPattern?: boolean; hideLabel?: boolean };
  feeds: FeedDefinition[];
  vizProperties?: Setting[];
}

export interface ChartTypeEntry {
  /** The name of the entry that stands for this one. */
  reference?: string;
  default?: Section;
  /** For a chart whose only dimension is a date. */
  time?: Section;
}
