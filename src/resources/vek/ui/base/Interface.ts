type Methods = Record<string, (...args: unknown[]) => unknown>;

/** A facade that shows only the named methods of an object. */
export default class Interface {
  constructor(target: object, methodNames: readonly string[]) {
    const methods = target as Methods;
    for (const name of methodNames) {
      if (typeof methods[name] === "function") (this as object as Methods)[name] = (...args) => methods[name](...args);
    }
  }
}
