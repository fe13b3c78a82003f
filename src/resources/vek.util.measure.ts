import interactions from "vek/ui/util/interactions";

export interface Measurement {
  id: string;
  info: string;
  categories: string[];
  start: number;
  /** 0 while it runs. */
  end: number;
  /** In milliseconds; of an averaged measurement, the mean of its runs. */
  duration: number;
  /** How many runs have ended. */
  count: number;
}

type Categories = string | string[];

const measurements = new Map<string, Measurement>();
let isActive = /[?&]vek-ui-measure=(true|x)/i.test(globalThis.location?.search ?? "");

/** Named timings. They are taken only while switched on, by `setActive` or the URL parameter vek-ui-measure. */
const measure = {
  getActive: (): boolean => isActive,

  setActive(active: boolean): void {
    isActive = active;
  },

  start(id: string, info = "", categories: Categories = "javascript"): Measurement | undefined {
    if (!isActive) return undefined;
    const list = typeof categories === "string" ? categories.split(",") : categories;
    measurements.set(id, { id, info, categories: list, start: performance.now(), end: 0, duration: 0, count: 0 });
    return measurements.get(id);
  },

  /** Starts one more run of a measurement. */
  average(id: string, info?: string, categories?: Categories): Measurement | undefined {
    const known = measurements.get(id);
    if (!isActive || !known) return measure.start(id, info, categories);
    return Object.assign(known, { start: performance.now(), end: 0 });
  },

  end(id: string): Measurement | undefined {
    const measurement = measurements.get(id);
    if (!measurement || measurement.end) return measurement;
    measurement.end = performance.now();
    measurement.duration += (measurement.end - measurement.start - measurement.duration) / ++measurement.count;
    return measurement;
  },

  getMeasurement: (id: string): Measurement | undefined => measurements.get(id),

  getAllMeasurements: (): Measurement[] => [...measurements.values()],

  clear: (): void => measurements.clear(),

  ...interactions,
};

declare global {
  interface VekUtil {
    measure: typeof measure;
  }
}

vek.util.measure = measure;

export default measure;
