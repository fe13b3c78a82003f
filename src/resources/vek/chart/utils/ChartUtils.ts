import type Element from "vek/ui/core/Element";
import type VizFrame from "vek/viz/pelto/controls/VizFrame";
import script from "vek.util.script";
import ChartType from "../ChartType";

/** What an element tells its chart. */
export interface Change {
  source: Element;
  property: string;
  oldValue: unknown;
  newValue: unknown;
}

interface Hosting {
  validate?(value: unknown): boolean;
  convert?(value: never): unknown;
}

const chartTypes: string[] = Object.values(ChartType);
/** These make sense only of all records at once. */
const WHOLE = ["pie", "donut", "scatter", "bubble", "heatmap", "waterfall", "horizontal_waterfall"];

const frameOf = (control: Element) => control.getAggregation("_vizFrame") as VizFrame | null;

const ChartUtils = {
  CONFIG: {
    chartTypes,
    pagingChartTypes: chartTypes.filter((type) => !WHOLE.includes(type)),
    timeChartTypes: [
      "timeseries_line",
      "timeseries_column",
      "timeseries_bubble",
      "timeseries_scatter",
      "timeseries_combination",
      "dual_timeseries_combination",
    ],
  },

  /** A setter that tells the element's chart of a new value. */
  makeNotifyParentProperty<Value = string>(property: string) {
    return function <This>(this: This, value?: Value | null, suppressInvalidate?: boolean): This {
      const source = this as Element;
      const oldValue = Object.hasOwn(source.mProperties, property) ? source.mProperties[property] : undefined;
      const newValue = source.validateProperty(property, value);
      if (script.equal(oldValue, newValue)) return this;
      source.setProperty(property, newValue, suppressInvalidate);
      const chart = source.getParent() as { _invalidateBy?(change: Change): void } | null;
      if (!suppressInvalidate) chart?._invalidateBy?.({ source, property, oldValue, newValue });
      return this;
    };
  },

  /** The same for the property `role`, which takes only the given values. */
  makeRoleSetter(kind: string, roles: string[]) {
    const notify = ChartUtils.makeNotifyParentProperty("role");
    return function <This>(this: This, role?: string | null, suppressInvalidate?: boolean): This {
      // No value, as from a binding without a record, stands for the default.
      if (role != null && !roles.includes(role)) throw new Error(`Invalide ${kind} role: ${role}`);
      notify.call(this, role, suppressInvalidate);
      return this;
    };
  },

  /** A setter for a property of the chart that is also a viz property of its frame. */
  hostVizPropertySetter(property: string, key: string, { validate, convert }: Hosting = {}) {
    return function <This>(this: This, given?: string | null): This {
      const control = this as Element;
      const valid = control.validateProperty(property, given);
      const value = convert ? convert(valid as never) : valid;
      if (validate && !validate.call(control, value)) return this;
      control.setProperty(property, value);
      frameOf(control)?.setVizProperties({ [key]: value });
      return this;
    };
  },

  hostVizPropertyGetter(property: string, key: string) {
    return function (this: unknown): string {
      const frame = frameOf(this as Element);
      if (!frame) return (this as Element).getProperty(property);
      const step = (holder: unknown, name: string) => (holder as Record<string, unknown> | undefined)?.[name];
      return key.split(".").reduce(step, frame.getVizProperties()) as string;
    };
  },
};

export default ChartUtils;
