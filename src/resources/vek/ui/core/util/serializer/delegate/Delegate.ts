/*
 * Defines a base whose five hooks each return an empty string, so a hook that a format doesn't
 * override adds no text. A subclass replaces only those that its format needs and must return a
 * string from them. The hooks keep no state, and all their input comes as arguments.
 */
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import EventProvider from "vek/ui/base/EventProvider";

interface Delegate extends Declared<typeof Delegate> {}

/** Gives a serializer the text around each control and aggregation. Each format is a subclass. */
const Delegate = defineClass("vek.ui.core.util.serializer.delegate.Delegate").extends(
  EventProvider,
  { library: "vek.ui.core" },
  {
    start: (_control: object, _aggregation?: string, _isDefault?: boolean): string => "",
    middle: (_control: object, _aggregation?: string, _isDefault?: boolean): string => "",
    end: (_control: object, _aggregation?: string, _isDefault?: boolean): string => "",
    startAggregation: (_control: object, _aggregation?: string): string => "",
    endAggregation: (_control: object, _aggregation?: string): string => "",
  },
);

declare global {
  interface VekTypes {
    "vek.ui.core.util.serializer.delegate.Delegate": Delegate;
  }
}

export default Delegate;
