import bindingFaults from "vek/ui/base/bindingFaults";
import bindingInfo, { type BindingPart, type StoredBindingInfo } from "vek/ui/base/bindingInfo";
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import Element from "vek/ui/core/Element";
import type Context from "vek/ui/model/Context";

interface Definition extends Declared<typeof Definition> {}

type Reader = (context: Context) => unknown;

const OF_RECORDS = ["value", "displayValue"];

/** Base class of what a dataset reads from each of its records. */
const Definition = defineClass("vek.viz.pelto.data.Definition").extends(
  Element,
  {
    abstract: true,
    library: "vek.viz",
    properties: {
      /** By which feeds, rules and selections know it; without one, by its name. */
      identity: { type: "string" },
      /** As the user reads it. */
      name: { type: "string" },
      /** A binding that is relative to the record. */
      value: { type: "any" },
    },
  },
  {
    _getKey(): string {
      return this.getIdentity() || this.getName();
    },

    /** A binding to the records never runs by itself: it is a pattern, and its formatter gets records only. */
    _bindProperty(name: string, info: StoredBindingInfo): void {
      if (OF_RECORDS.includes(name)) this.invalidate();
      else Element.prototype._bindProperty.call(this, name, info);
    },

    /** A misspelt path leaves the chart empty. */
    _checkPath(contexts: Context[], model?: string): void {
      const { path, model: own } = this.getBindingInfo("value")?.parts?.[0] ?? {};
      if (!path || own !== model || !contexts.length) return;
      const isUnknown = contexts.every((context) => context.getProperty(path) === undefined);
      if (isUnknown) bindingFaults.tell(this, "value", `No record has "${path}"`);
    },

    /**
     * The function that gives the property's value for a record.
     * @param model The name of the model that the records are in.
     * @param wanted "text" has the binding's types format the value; "stored" passes over its formatters too.
     */
    _createReader(name: string, model: string | undefined, wanted: "text" | "value" | "stored"): Reader {
      const info = this.getBindingInfo(name);
      if (!info?.parts) return () => this.getProperty(name);
      const typeOf = (part: BindingPart) =>
        wanted === "text" && !info.useRawValues ? bindingInfo.createType(part, this.getId()) : undefined;
      const parts = info.parts.map((part): Reader => {
        const { path = "", formatter } = part;
        const other = part.model === model ? undefined : this.getModel(part.model);
        const read: Reader = other
          ? () => other.getProperty(path, this.getBindingContext(part.model))
          : (context) => context.getProperty(path);
        const type = typeOf(part);
        const typed: Reader = type ? (context) => type.formatValue(read(context), "string") : read;
        return formatter && wanted !== "stored" ? (context) => formatter.call(this, typed(context)) : typed;
      });
      const { formatter } = info;
      if (wanted === "stored" || (parts.length === 1 && !formatter)) return parts[0];
      const wholeType = parts.length > 1 ? typeOf(info) : undefined;
      return (context) => {
        const values = parts.map((read) => read(context));
        if (formatter) return formatter.apply(this, values);
        return wholeType ? wholeType.formatValue(values, "string") : values.join(" ");
      };
    },
  },
);

declare global {
  interface VekTypes {
    "vek.viz.pelto.data.Definition": Definition;
  }
}

export default Definition;
