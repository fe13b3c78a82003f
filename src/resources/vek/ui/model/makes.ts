import type Model from "./Model";

/** The method by which a model makes its bindings: `bindList: makes(JSONListBinding)`. */
export default function makes<Binding, Arguments extends unknown[]>(
  Class: new (model: Model, ...args: Arguments) => Binding,
) {
  return function (this: Model, ...args: Arguments): Binding {
    return new Class(this, ...args);
  };
}
