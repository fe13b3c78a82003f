/** Gives an object a member that is made when it is first asked for. It can be replaced like any other. */
function defineLazily<Owner extends object>(target: Owner, name: string, make: (owner: Owner) => unknown): void {
  function set(this: Owner, value: unknown) {
    Object.defineProperty(this, name, { value, writable: true, configurable: true, enumerable: true });
  }
  function get(this: Owner) {
    const value = make(this);
    set.call(this, value);
    return value;
  }
  Object.defineProperty(target, name, { get, set, configurable: true, enumerable: true });
}

export default defineLazily;
