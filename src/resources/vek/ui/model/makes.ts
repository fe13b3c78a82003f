import type Model from "./Model";

/**
 * The method by which a model makes its bindings: `bindList: makes(() => JSONListBinding)`. The class is asked for only then:
 * the logon page's first screens bind no lists, and do without such modules.
 */
export default function makes<Binding, Arguments extends unknown[]>(
  classOf: () => new (model: Model, ...args: Arguments) => Binding,
) {
  return function (this: Model, ...args: Arguments): Binding {
    const Class = classOf();
    return new Class(this, ...args);
  };
}
