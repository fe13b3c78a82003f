interface Constructible {
  _construct(...args: never[]): void;
}

/**
 * Lets a plain constructor function derive from a native class with `Base.apply(this, arguments)`, which the language
 * refuses. The class's constructor must leave all its work to `_construct`.
 */
export default function callable<Class extends { prototype: Constructible }>(nativeClass: Class): Class {
  const wrapped = new Proxy(nativeClass, {
    apply: (_class, object, args) => Reflect.apply(nativeClass.prototype._construct, object, args),
  });
  Object.defineProperty(nativeClass.prototype, "constructor", { value: wrapped });
  return wrapped;
}
