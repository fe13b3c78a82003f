import "./library";
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import ManagedObject from "vek/ui/base/ManagedObject";

interface BindingSpy extends Declared<typeof BindingSpy> {}

/** Turns the changes of a bound value into events. */
const BindingSpy = defineClass("vek.rules.ui.BindingSpy").extends(
  ManagedObject,
  {
    library: "vek.rules.ui",
    properties: { propertyToSpy: { type: "any", group: "Misc", bindable: "bindable" } },
    events: { change: { parameters: { value: { type: "any" } } } },
  },
  {
    setPropertyToSpy(value?: unknown) {
      this.setProperty("propertyToSpy", value, true);
      if (value !== null) this.fireChange({ value });
      return this;
    },
  },
);

declare global {
  interface VekTypes {
    "vek.rules.ui.BindingSpy": BindingSpy;
  }
}

export default BindingSpy;
