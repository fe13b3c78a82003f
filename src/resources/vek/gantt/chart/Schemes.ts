import byKey from "../config/byKey";
import type ChartScheme from "../config/ChartScheme";
import type ObjectType from "../config/ObjectType";
import type ShapeConfig from "../config/Shape";
import type { RowInfo, RowObject } from "../drawingRecords";
import type GanttChartBase from "../GanttChartBase";
import library from "../library";

const { config } = library;

/** Which shapes a row shows and how tall it is, by a chart's object types, chart schemes and mode as they are now. */
export default class Schemes {
  private readonly schemes: Map<string, ChartScheme>;
  private readonly types: Map<string, ObjectType>;
  private readonly shapes: Map<string, ShapeConfig>;
  private readonly mode: string;

  constructor(chart: GanttChartBase) {
    this.schemes = byKey([config.DEFAULT_CHART_SCHEME], chart.getChartSchemes());
    this.types = byKey([config.DEFAULT_OBJECT_TYPE], chart.getObjectTypes());
    this.shapes = byKey(chart.getShapes());
    this.mode = chart.getMode();
  }

  mainOf(row: RowObject): { chartScheme: string; rowSpan: number } {
    const chartScheme = this.typeOf(row)?.getMainChartSchemeKey() ?? config.DEFAULT_CHART_SCHEME_KEY;
    return { chartScheme, rowSpan: row.type ? Math.max(this.schemes.get(chartScheme)?.getRowSpan() ?? 1, 1) : 1 };
  }

  canExpand(row: RowObject, key: string): boolean {
    return !!this.typeOf(row)?.getExpandedChartSchemeKeys().includes(key) && !!this.expansion(key);
  }

  /** The scheme with the names of the data that it draws; nothing if it would show nothing. */
  expansion(key: string): { scheme: ChartScheme; dataNames: string[] } | undefined {
    const scheme = this.schemes.get(key);
    if (!scheme || scheme.getRowSpan() < 1) return undefined;
    const shapes = (scheme.getShapeKeys() as string[]).flatMap((shapeKey) => this.shapes.get(shapeKey) ?? []);
    const names = shapes
      .filter((shape) => this.isInMode(shape, scheme))
      .flatMap((shape) => shape.getShapeDataName() ?? []);
    return names.length > 0 ? { scheme, dataNames: [...new Set(names)] } : undefined;
  }

  /** The default scheme shows every shape. */
  shows(row: RowInfo, shape: ShapeConfig): boolean {
    const key = row.chartScheme;
    const scheme = this.schemes.get(key);
    if (!scheme || (key !== config.DEFAULT_CHART_SCHEME_KEY && !scheme.getShapeKeys().includes(shape.getKey() ?? "")))
      return false;
    return this.isInMode(shape, scheme);
  }

  isInMode(shape: ShapeConfig, scheme?: ChartScheme): boolean {
    const own = scheme?.getModeKey();
    const mode = own && own !== config.DEFAULT_MODE_KEY ? own : this.mode;
    const modes = shape.getModeKeys();
    return mode === config.DEFAULT_MODE_KEY || modes.length === 0 || modes.includes(mode);
  }

  /** By the key of each scheme that has a background: its style class, if it names one. */
  backgroundClasses(): Record<string, string | undefined> {
    const schemes = [...this.schemes].filter(([, scheme]) => scheme.getHaveBackground());
    return Object.fromEntries(schemes.map(([key, scheme]) => [key, scheme.getBackgroundClass()]));
  }

  private typeOf(row: RowObject): ObjectType | undefined {
    return this.types.get(row.type);
  }
}
