/**
 * Gives a class fields that are read from its collaborators, next to `forwardsTo` for their methods:
 * `defineGetters(Wheel.prototype, { _bIsDrag: (wheel) => wheel._oDrag.isDrag })`.
 */
export default function defineGetters<Owner extends object>(
  prototype: Owner,
  readers: Record<string, (owner: Owner) => unknown>,
): void {
  for (const [name, read] of Object.entries(readers)) {
    Object.defineProperty(prototype, name, {
      configurable: true,
      get(this: Owner) {
        return read(this);
      },
    });
  }
}
