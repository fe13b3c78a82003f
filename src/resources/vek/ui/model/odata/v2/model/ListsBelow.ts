import type ODataListBinding from "../ODataListBinding";
import type ODataModel from "../ODataModel";
import type Chronicle from "./Chronicle";

/**
 * The lists of what belongs to an entity, such as an order's items. Somebody else who changes an item also changes the order's
 * total, and the next read of all orders would show that above the items of before.
 */
export default class ListsBelow {
  /** The keys of entities that have just come with another ETag than they had. */
  private readonly changed = new Set<string>();

  constructor(
    private readonly model: ODataModel,
    private readonly chronicle: Chronicle,
  ) {}

  /** Somebody else has changed the entity. What belongs to it is read again once all of the answer has been taken. */
  noteChange(key: string): void {
    if (!this.changed.size) {
      this.model.callAfterUpdate(() => {
        const keys = new Set(this.changed);
        this.changed.clear();
        this.renew(keys);
      });
    }
    this.changed.add(key);
  }

  /**
   * Has those lists read again that were read before their entity.
   * @param isOld All lists were read too long ago.
   * @param spared The links that are being read with the entity.
   */
  renew(keys: ReadonlySet<string>, isOld = false, spared: readonly string[] = []): void {
    for (const binding of [...this.model.aBindings]) {
      const [, key = "", link, ...below] = binding.isRelative() ? (binding._getResolvedPath()?.split("/") ?? []) : [];
      if (!keys.has(key) || !link || below.length || spared.includes(link)) continue;
      if (isOld || this.chronicle.isBehind(binding, key, link)) (binding as Partial<ODataListBinding>)._renew?.();
    }
  }
}
